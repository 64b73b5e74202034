/*
 * Runs applyInvoiceImport on groups built by aGroup and reads the outcome from the books:
 * invoices, payments, customers and stock. Each test starts from the same small business, with one
 * product in stock and one customer who has money to his credit. The tests cover single sales
 * first, then failures, long runs, runs that are repeated, and buyers who come back in the same
 * sheet.
 */
import type { InvoiceImportGroup } from '@/core/imports/plannedRows'
import { aCustomer, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { targetsByFilter } from '@/core/trash/choosingTargets'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { applyInvoiceImport } from './importInvoices'

function aGroup(fields: Partial<InvoiceImportGroup> = {}): InvoiceImportGroup {
  // Two at 5,000 make the group's total of 10,000. A test that changes one should keep the other
  // in step.
  const items = [{ name: 'سكر', qty: 2, unitPrice: 5_000, matchedProductId: 'sugar' }]
  return {
    outcome: 'add',
    ref: '7',
    date: '2024-05-07',
    customerName: 'سالم',
    items,
    total: 10_000,
    ...fields,
  }
}

// The credit of 50,000 is more than a whole sale, so if the import drew on it, the unpaid sale
// below would show a payment.
beforeEach(() =>
  openTestBusiness({
    catalog: [aProduct({ id: 'sugar', trackStock: true, stock: 5_000 })],
    customers: [aCustomer()],
    entries: [aPartyEntry({ kind: 'credit', amount: -50_000 })],
  }),
)

// Of the 12,000 that were paid too much, only the total of 10,000 is booked. The stock falls by
// the 2 sold, from 5,000 to 4,998, only where adjustStock is set.
it.each([
  {
    sale: 'paid in part',
    paid: 4_000,
    adjustStock: true,
    paymentType: 'credit',
    payments: [4_000],
    stock: 4_998,
  },
  {
    sale: 'overpaid',
    paid: 12_000,
    adjustStock: false,
    paymentType: 'cash',
    payments: [10_000],
    stock: 5_000,
  },
  {
    sale: 'unpaid, leaving his credit alone',
    adjustStock: false,
    paymentType: 'credit',
    payments: [],
    stock: 5_000,
  },
])('imports a sale $sale', async ({ paid, adjustStock, paymentType, payments, stock }) => {
  await applyInvoiceImport([aGroup({ paid, matchedCustomerId: 'customer-1', notes: 'من الدفتر ' })], {
    adjustStock,
  })

  expect(getData().invoices).toMatchObject([{ paymentType, total: 10_000, notes: '[استيراد #7] من الدفتر' }])
  expect(getData().payments?.map(({ amount }) => amount)).toEqual(payments)
  expect(storedRow('catalog', 'sugar')?.stock).toBe(stock)
})

// The first two are spelt loosely, one without its tanween and one with another last letter, and
// still have to find their method.
it.each([
  { written: 'نقدا', method: 'cash' },
  { written: 'تحويل مصرفى', method: 'bank' },
  { written: 'card', method: 'card' },
  { written: 'حوالة', method: 'cash' },
])('books money that was paid by "$written" as $method', async ({ written, method }) => {
  await applyInvoiceImport([aGroup({ paid: 4_000, method: written })], { adjustStock: false })
  expect(getData().payments).toMatchObject([{ method }])
})

it('lists what fails with its reason, and saves the rest', async () => {
  await seed({ settings: { booksClosedThrough: '2024-01-31' } })
  const progress = jest.fn()
  // Sale A lies on the last closed day itself, which counts as closed.
  const groups = [aGroup({ ref: 'A', date: '2024-01-31' }), aGroup({ outcome: 'skip' }), aGroup()]

  expect(await applyInvoiceImport(groups, { adjustStock: false }, progress)).toEqual({
    added: 1,
    skipped: 1,
    failed: [{ ref: 'A', reason: expect.stringContaining('الدفاتر مقفلة') }],
  })
  // The skipped group is left out of the total, while the failed one counts as done. So the
  // progress reaches 2 of 2 although one sale was saved.
  expect(progress.mock.calls).toEqual([
    [1, 2],
    [2, 2],
  ])
  expect(targetsByFilter(getData(), { imported: true })).toHaveLength(1)
})

it.each([
  { who: 'the owner', lead: '' },
  { who: 'a member', lead: 'ب-' },
])('numbers a thousand sales of $who without a gap or a double', async ({ lead }) => {
  // The owner's lead is empty, so he stays signed in. The manager has a series of his own, which
  // stands before each number.
  if (lead) await continueAs('manager', { series: 'ب' })
  const serials = Array.from({ length: 1_000 }, (_, index) => index + 1)
  // The remainder by 50 gives 50 names, each of which comes back 20 times, so most of the sales
  // belong to a customer whom the run itself has made.
  const groups = serials.map((serial) =>
    aGroup({ ref: `${serial}`, customerName: `زبون ${serial % 50}`, paid: 4_000 }),
  )

  await applyInvoiceImport(groups, { adjustStock: true })

  const { invoices, payments, customers } = getData()
  // The marker in the notes ties each invoice to its line in the sheet, in whatever order the
  // books list them.
  const numberByNotes = new Map(invoices?.map(({ notes, number }) => [notes, number]))
  expect(serials.map((serial) => numberByNotes.get(`[استيراد #${serial}]`))).toEqual(
    serials.map((serial) => `${lead}${serial}`),
  )
  // The 50 buyers and the customer from the start make 51. Every sale was paid in part, hence as
  // many payments as invoices.
  expect([invoices?.length, payments?.length, customers?.length]).toEqual([1_000, 1_000, 51])
  // A thousand sales of 2 take 2,000 from the 5,000.
  expect(storedRow('catalog', 'sugar')?.stock).toBe(3_000)
})

it('writes no sale twice when a plan is run again, as after a stop', async () => {
  // The second reference is an Arabic digit, so the last run also shows that such a reference is
  // found again.
  const sales = [aGroup(), aGroup({ ref: '٨', customerName: 'منى' })]
  expect(await applyInvoiceImport(sales.slice(0, 1), { adjustStock: false })).toMatchObject({ added: 1 })
  expect(await applyInvoiceImport(sales, { adjustStock: false })).toEqual({
    added: 1,
    skipped: 1,
    failed: [],
  })
  expect(await applyInvoiceImport(sales, { adjustStock: false })).toMatchObject({ added: 0, skipped: 2 })
  expect(getData().invoices).toHaveLength(2)
})

// Taken for two people, the buyer would have his debts split over two accounts.
it('makes one customer of a buyer whose phone stands on some of his sales alone', async () => {
  const buys = { customerName: 'علي', total: 10_000 }
  const groups = [aGroup({ ...buys, ref: '1', customerPhone: '0912345678' }), aGroup({ ...buys, ref: '2' })]
  await applyInvoiceImport(groups, { adjustStock: false })
  expect(getData().customers?.filter(({ name }) => name === 'علي')).toHaveLength(1)
  // One customer in the list is not enough: both invoices have to point to him.
  expect(new Set(getData().invoices?.map(({ customerId }) => customerId)).size).toBe(1)
})
