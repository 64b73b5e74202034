/*
 * Runs applyCustomerImport on a business with one customer, whose opening balance is dated
 * 2024-01-01. The tests check how rows are matched to stored customers and to each other, what is
 * kept for an undo, and that a closed day stops the whole sheet. Both the counts that are returned
 * and the records in the books are compared.
 */
import { setOpeningBalance } from '@/books/parties/entries'
import type { CustomerImportRow } from '@/core/imports/plannedRows'
import { newImportMark } from '@/core/records/marks'
import { aCustomer, aPartyEntry } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { applyCustomerImport } from './importParties'

const opening = aPartyEntry({ kind: 'opening', amount: 5_000, date: '2024-01-01', note: 'من الدفتر' })

const mark = newImportMark('زبائن')

beforeEach(() =>
  openTestBusiness({ customers: [aCustomer({ phone: '0911234567', city: 'سبها' })], entries: [opening] }),
)

// The first row has the stored phone in its international form, the second only a name, with
// another last letter than the first row's. Both must end at the same customer.
it('merges rows into a stored customer, and remembers the balance from before the run', async () => {
  const rows: CustomerImportRow[] = [
    { outcome: 'update', name: ' سالم علي ', phone: '+218911234567', opening: 7_000 },
    { outcome: 'update', name: 'سالم على', group: 'ج'.repeat(50), opening: 8_000 },
  ]

  expect(await applyCustomerImport(rows, undefined, { mark })).toEqual({ added: 0, updated: 2 })
  // The later row wins where both give a value. The city stays, as no row names one, and a group
  // of 50 letters is cut to 40.
  expect(getData().customers).toMatchObject([
    { name: 'سالم على', phone: '+218911234567', city: 'سبها', group: 'ج'.repeat(40) },
  ])
  // He was there before the run, so he must not bear its mark as if the run had made him.
  expect(storedRow('customers', 'customer-1')).not.toHaveProperty('imported')
  // The entry keeps its id and its day. What it remembers is the 5,000 from before the run, not
  // the 7,000 that the first row gave in between.
  expect(getData().entries).toMatchObject([
    {
      id: opening.id,
      amount: 8_000,
      date: '2024-01-01',
      imported: { ...mark, prior: { amount: 5_000, date: '2024-01-01', note: 'من الدفتر' } },
    },
  ])
})

// Khaled's rows share a phone, written with and without its leading zero. Mona's second row brings
// the phone that her first one lacked, so the third, with a different phone, is somebody else.
it('adds a customer once however often the sheet names him, and his namesake beside him, with nothing to put back on an undo', async () => {
  const rows: CustomerImportRow[] = [
    { outcome: 'add', name: 'خالد', phone: '0921111111', opening: 1_000 },
    { outcome: 'update', name: 'خالد عمر', phone: '921111111', opening: 2_000 },
    { outcome: 'add', name: 'منى', opening: 0 },
    { outcome: 'update', name: 'منى', phone: '0922222222' },
    { outcome: 'add', name: 'منى', phone: '0933333333' },
    { outcome: 'skip', name: 'هدى', opening: 3_000 },
  ]

  // Rows are counted, not people: three of them made a customer, and two changed one that the same
  // run had made.
  expect(await applyCustomerImport(rows, undefined, { mark })).toEqual({ added: 3, updated: 2 })
  const added = getData().customers?.filter(({ imported }) => imported?.batch === mark.batch)
  expect(added?.map(({ name, phone }) => `${name} ${phone}`).sort()).toEqual([
    'خالد عمر 921111111',
    'منى 0922222222',
    'منى 0933333333',
  ])
  // Khaled's two balances end as one entry of 2,000, and Mona's 0 makes none. The mark has no
  // prior, as there was no balance before, and the day is today because no openingDate was given.
  expect(getData().entries?.filter(({ id }) => id !== opening.id)).toEqual([
    expect.objectContaining({ amount: 2_000, date: isoDay(), imported: mark }),
  ])
})

// The balance is set to 0 before each of the two writes it, so both start without one. The same id
// from both means that two phones would write one entry, where different ids would count the
// balance twice.
it('writes the balance that a form on another phone may write meanwhile, and no second one', async () => {
  const type = (amount: number) => setOpeningBalance('customer', 'customer-1', amount)
  await type(0)
  await applyCustomerImport([{ outcome: 'update', name: 'سالم', existingId: 'customer-1', opening: 7_000 }])
  const imported = getData().entries
  await type(0)
  await type(7_000)
  expect(getData().entries?.map(({ id }) => id)).toEqual(imported?.map(({ id }) => id))
})

// Each row makes a customer and a balance, so 450 rows are 900 writes. With the pair from the
// start there are 451 of each.
it('writes more rows than one batch holds', async () => {
  const rows = Array.from(
    { length: 450 },
    (_, index) => ({ outcome: 'add', name: `زبون ${index}`, opening: 1_000 }) as const,
  )
  const progress = jest.fn()
  await applyCustomerImport(rows, progress)

  expect([getData().customers?.length, getData().entries?.length]).toEqual([451, 451])
  // One call for each row, counting on across the batches.
  expect(progress.mock.calls).toEqual(rows.map((_, index) => [index + 1, 450]))
})

// In the second case the new day is open, but the balance it would replace lies in January, which
// is closed.
it.each([
  { day: 'the new balances', openingDate: '2024-01-15', existingId: undefined },
  { day: 'a balance that it would replace', openingDate: '2024-06-01', existingId: 'customer-1' },
])('writes nothing where the day of $day is closed', async ({ openingDate, existingId }) => {
  await seed({ settings: { booksClosedThrough: '2024-01-31' } })
  const before = getData()
  const rows: CustomerImportRow[] = [
    { outcome: 'add', name: 'منى' },
    { outcome: 'update', name: 'خالد', existingId, opening: 1_000 },
  ]

  await expect(applyCustomerImport(rows, undefined, { openingDate })).rejects.toThrow('الدفاتر مقفلة')
  // The very same snapshot, so not even Mona was added, whose row has no balance at all.
  expect(getData()).toBe(before)
})
