import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { aCustomer, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useInvoice, useOpenLedger, useUnpaidInvoices } from '@/store/views/invoices'
import { useDebtors } from '@/store/views/parties'
import { creditOf } from './credit'
import { deleteEntry } from './deleteEntry'
import { addAdjustment } from './entries'

const TODAY = isoDay()

beforeEach(() => openTestBusiness({ customers: [aCustomer()] }))

/** On account, due so many days from now. */
function sell(unitPrice: number, dueIn: number) {
  const items = [anInvoiceLine({ unitPrice })]
  const dueDate = addDays(TODAY, dueIn)
  return saveInvoice(anInvoiceInput({ items, date: addDays(TODAY, dueIn - 30), dueDate }))
}

const stateOf = (id: string) => {
  const { due, uncovered, overdue } = useInvoice.read(id)?.invoice ?? {}
  return { due, uncovered, overdue }
}

const SETTLED = { due: 0, uncovered: 0, overdue: false }

it('asks a workshop for nothing that was taken off against what the shop owes it', async () => {
  const first = await sell(627_808, -20)
  const second = await sell(800_000, -10)
  const offset = await addAdjustment('customer', 'customer-1', -560_000)
  expect(stateOf(first)).toEqual({ due: 67_808, uncovered: 67_808, overdue: true })

  await payCustomerAccount('customer-1', 800_000)
  await addAdjustment('customer', 'customer-1', -67_808)
  expect([first, second].map(stateOf)).toEqual([SETTLED, SETTLED])
  expect([useDebtors.read(), useUnpaidInvoices.read(TODAY)]).toEqual([[], []])

  const later = await sell(210_000, 20)
  expect(useDebtors.read()).toMatchObject([{ remaining: 210_000, invoiceCount: 1, overdue: false }])
  await payCustomerAccount('customer-1', 210_000)
  expect(getData().payments?.filter(({ invoiceId }) => invoiceId === later)).toMatchObject([
    { amount: 210_000, remainingAtIssue: 0 },
  ])
  expect(useDebtors.read()).toEqual([])

  // He owes it again as soon as it is not taken off any more.
  await deleteEntry(offset ?? '')
  expect(useDebtors.read()).toMatchObject([{ remaining: 560_000, overdue: true }])
})

it('calls nobody late for what the goods that he brought back are worth, and lets him spend it', async () => {
  const unpaid = await sell(40_000, -2)
  const paid = await sell(90_000, 20)
  await addPayment(paid, 90_000)
  const customer = { customerId: 'customer-1', customerName: 'سالم' }
  await createCustomerReturn(customer, { allocations: [{ invoiceId: paid, lineIndex: 0, qty: 1 }] })
  expect(creditOf('customer-1')).toBe(90_000)
  expect(stateOf(unpaid)).toEqual({ due: 40_000, uncovered: 0, overdue: false })
  expect(useUnpaidInvoices.read(TODAY)).toEqual([])
  expect(useOpenLedger.read()?.length).toBe(2)
})
