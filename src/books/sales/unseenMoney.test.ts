import { clearReceivedCheque } from '@/books/expenses/clearCheque'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { aCheque } from '@/core/money/testing/fixtures'
import { accountBalanceOf } from '@/core/parties/remaining'
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { payCustomerAccount } from './collect'
import { deleteInvoice } from './deleteInvoice'
import { hasUnseenMoney, settleUnseenMoney } from './unseenMoney'

const [customer, sale] = [aCustomer(), anInvoice({ total: 10_000 })]

const held = (account: string) => balancesOf(journalOfLedger(getData())).get(account) ?? 0

beforeEach(() => openTestBusiness({ customers: [customer], invoices: [sale] }))

it('keeps as credit what another phone took for a sale that was deleted, and gives back the credit it spent', async () => {
  const spent = { amount: 1_000, batchId: 'spent' }
  await payCustomerAccount(customer.id, 2_000)
  await seed({ entries: [aPartyEntry({ id: 'advance', amount: -1_000 })] })
  await deleteInvoice(sale.id)
  expect(hasUnseenMoney(getData())).toBe(false)

  await seed({
    payments: [
      aPayment({ id: 'late', invoiceId: sale.id, amount: 4_000 }),
      aPayment({ id: 'from-credit', invoiceId: sale.id, fromBalance: true, ...spent }),
    ],
    entries: [aPartyEntry({ id: 'taken-off', ...spent })],
  })
  await settleUnseenMoney()
  expect(getData()).toMatchObject({ payments: [], entries: [{ id: 'advance' }, { id: 'late' }] })
  expect(held('cash')).toBe(5_000)
  expect(accountBalanceOf(getData(), customer.id)).toBe(-5_000)
  expect(hasUnseenMoney(getData())).toBe(false)
})

it('counts a cheque once that two phones cleared, one of which knew of no debt', async () => {
  const cheque = aCheque({ id: 'cheque', date: '2024-05-09' })
  await seed({ cheques: [cheque] })
  const tender = { partyId: customer.id, amount: 10_000, method: 'bank' }
  const { payments, groupId } = await clearReceivedCheque(cheque, tender)
  const other = { method: 'bank', groupId, createdAt: '2024-05-09T10:00:00.000Z' }
  await seed({ entries: [aPartyEntry({ id: 'other', partyId: customer.id, amount: -10_000, ...other })] })
  expect(held('bank')).toBe(20_000)

  await settleUnseenMoney()
  expect(getData()).toMatchObject({ payments, entries: [], cheques: [{ status: 'cleared' }] })
  expect(hasUnseenMoney(getData())).toBe(false)
})
