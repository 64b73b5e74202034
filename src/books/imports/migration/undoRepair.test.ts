/*
 * Takes repairs of old sales back, whole, cut off midway or after other changes, and checks that
 * nobody's debt moves. A helper opens a business with three imported invoices, repairs it and
 * returns the figures from before along with the repair. Those figures add up invoices and prior
 * sales alike, so they can be compared at any stage. `together` is a mock around the real
 * function, through which a test lets batches fail; the mock is shared, so it is set back before
 * each test.
 */
import { together } from '@/books/frame/together'
import { setOpeningBalance } from '@/books/parties/entries'
import { itemsOfGroup } from '@/books/trash/itemsOfGroup'
import { purgeTrash } from '@/books/trash/purgeTrash'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { customerBalances } from '@/core/imports/migration/repairPlan'
import { IMPORTED_PREFIX } from '@/core/records/marks'
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { capabilitiesFor } from '@/core/team/capabilities'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { currentMigration } from './moveRecord'
import { runRepair } from './repair'
import { undoRepair } from './undoRepair'

jest.mock('@/books/frame/together', () => {
  const real = jest.requireActual('@/books/frame/together')
  return { ...real, together: jest.fn(real.together) }
})
const batches = jest.mocked(together)
const { together: reallyTogether } = jest.requireActual('@/books/frame/together')

/** From then on nothing is written any more, as when the app was closed. */
function cutOffAfter(count: number): void {
  // The count starts at zero here, so the batches of the repair don't use it up. The mock records
  // a call before running it: with `count` 1 the first batch sees length 1 and is written, the
  // second sees 2 and is rejected.
  batches.mockClear()
  batches.mockImplementation((fill) =>
    batches.mock.calls.length > count ? Promise.reject(new Error('closed')) : reallyTogether(fill),
  )
}

const goOn = () => batches.mockImplementation(reallyTogether)
beforeEach(goOn)

const OWNER = capabilitiesFor('owner')

const flat = (id: string, total: number, date: string, customerId: string) =>
  anInvoice({ id, number: id, total, subtotal: total, date, customerId, notes: `${IMPORTED_PREFIX}${id}] ` })

async function repaired() {
  // `a` and `b` share a day and a customer while `c` has neither, so a returning invoice must
  // leave the others' share in the totals. `customer-1` owes 3,000 + (20,000 − 8,000) + 5,000 =
  // 20,000, and 32,000 was sold.
  await openTestBusiness({
    customers: [aCustomer(), aCustomer({ id: 'mona', name: 'منى' })],
    entries: [aPartyEntry({ kind: 'opening', amount: 3_000, date: '2024-01-01' })],
    invoices: [
      flat('a', 20_000, '2023-06-01', 'customer-1'),
      flat('b', 5_000, '2023-06-01', 'customer-1'),
      flat('c', 7_000, '2023-06-02', 'mona'),
    ],
    payments: [aPayment({ invoiceId: 'a', amount: 8_000, date: '2023-06-01' })],
  })
  const before = figures()
  await runRepair({ startDate: '2024-01-01', mode: 'flat' }, OWNER)
  const repair = currentMigration()?.repairs?.[0]
  if (!repair) throw new Error('no repair')
  return { before, repair }
}

/** What everybody owes, and what was sold, whichever records tell it. */
function figures() {
  const { invoices = [], priorSales = [], settings = {} } = getData()
  expectBooksToAgree(getData(), settings)
  const sold = [...invoices.map(({ total }) => total), ...priorSales.map(({ sales }) => sales)]
  return { owed: new Map(customerBalances(getData())), sold: sold.reduce((sum, sales) => sum + sales, 0) }
}

it('leaves everybody owing the same wherever it is cut off, and goes on from there', async () => {
  const { before, repair } = await repaired()
  // Each pair is how many batches may pass and how many invoices are back afterwards. The last
  // round finds the repair gone from the settings, so it expects no items in the bin and must
  // change nothing.
  for (const [writes, back] of [
    [0, 0],
    [1, 1],
    [1, 2],
    [9, 3],
    [9, 3],
  ] as const) {
    cutOffAfter(writes)
    await undoRepair(repair, OWNER)
    await writesAnswered()
    expect(getData().invoices).toHaveLength(back)
    expect(figures()).toEqual(before)
  }
  expect(getData()).toMatchObject({ priorSales: [], entries: [{ amount: 3_000 }] })
  expect(currentMigration()).toMatchObject({ repairs: [], done: { priorSales: '' } })
})

it('leaves no credit behind where one receipt had paid for other sales too', async () => {
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [flat('a', 20_000, '2023-06-01', 'customer-1'), anInvoice({ id: 'new', number: 'new' })],
    payments: ['a', 'new'].map((id) =>
      aPayment({ id, invoiceId: id, amount: 8_000, date: '2023-06-01', groupId: 'receipt' }),
    ),
  })
  const before = figures()
  await runRepair({ startDate: '2024-01-01', mode: 'flat' }, OWNER)
  expect(getData().invoices).toHaveLength(1)
  expect(figures()).toEqual(before)
})

it('counts an invoice that could not return as still converted', async () => {
  const { before, repair } = await repaired()
  // Only the next batch fails; the two after it go through. The count in the settings falls from 3
  // to 1, and because of the refusal the undo of the import records is skipped.
  batches.mockRejectedValueOnce(new Error('busy'))
  const { invoices } = await undoRepair(repair, OWNER)
  expect([invoices.done.length, invoices.refused.length]).toEqual([2, 1])
  expect(figures()).toEqual(before)
  expect(currentMigration()?.repairs).toMatchObject([{ invoices: 1 }])
})

it('loses no debt when the trash was emptied after it was cut off', async () => {
  const { before, repair } = await repaired()
  cutOffAfter(1)
  await undoRepair(repair, OWNER)
  goOn()
  await purgeTrash(await itemsOfGroup(repair.trashGroup), OWNER)
  // One invoice is back, so two are still counted while the bin holds none: 0 < 2 is refused
  // before anything is written.
  await expect(undoRepair(repair, OWNER)).rejects.toThrow('سلة المحذوفات')
  expect(figures()).toEqual(before)
})

it('lets none of its invoices out of the trash alone: it would be owed twice', async () => {
  const { before, repair } = await repaired()
  // `undoRepair` hands over a third argument that takes each debt out of the opening balance;
  // without it the restore must refuse all three.
  const { done, refused } = await restoreTrash(await itemsOfGroup(repair.trashGroup), OWNER)
  expect([done, refused.length]).toEqual([[], 3])
  expect(refused[0]?.message).toContain('التراجع عن التصحيح')
  expect(figures()).toEqual(before)
})

it('keeps what everybody owes when two repairs are taken back in either order, or a balance was typed since', async () => {
  for (const order of [
    [0, 1],
    [1, 0],
  ]) {
    const { before } = await repaired()
    await seed({ invoices: [flat('d', 4_000, '2023-07-01', 'customer-1')] })
    await runRepair({ startDate: '2024-01-01', mode: 'flat' }, OWNER)
    const repairs = currentMigration()?.repairs ?? []
    expect(repairs).toHaveLength(2)
    for (const at of order) {
      if (repairs[at]) await undoRepair(repairs[at], OWNER)
      // Whichever goes first, `customer-1` owes 20,000 + 4,000 after each step.
      expect(figures().owed.get('customer-1')).toBe((before.owed.get('customer-1') ?? 0) + 4_000)
    }
    expect(getData().entries).toMatchObject([{ amount: 3_000, date: '2024-01-01' }])
    expect(getData().entries?.[0]).not.toHaveProperty('imported')
  }

  const { repair } = await repaired()
  await setOpeningBalance('customer', 'customer-1', 30_000)
  await undoRepair(repair, OWNER)
  // The typed 30,000 includes the debts of the converted invoices: 12,000 for `a` and 5,000 for
  // `b` come off as they return, leaving 13,000 + 17,000.
  expect(figures().owed.get('customer-1')).toBe(30_000)
})
