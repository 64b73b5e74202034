/*
 * These tests check the exchange difference that paying a supplier in dollars leaves in the books.
 * Each one seeds purchases with a dollar debt booked at some rate, runs payments through the save,
 * delete and restore calls or through `rederiveForeignSettlements`, then reads the store back with
 * `differences` and `stillOwed`. Dollar amounts are in thousandths, so 1_000_000 is a thousand
 * dollars, and an amount times its rate gives the home value. The outer `beforeEach` opens a
 * business that owes a thousand dollars at 5; a nested one builds on that or opens another.
 */
import { together } from '@/books/frame/together'
import type { Expense } from '@/core/expenses/expense'
import { anExpense } from '@/core/money/testing/fixtures'
import { foreignPayables } from '@/core/parties/foreignPayables'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteExpense, restoreExpense } from './deleteExpense'
import { rederiveForeignSettlements } from './foreignSettlements'
import { saveExpense } from './saveExpense'

const thousandDollarsAt = (rate: number) =>
  aPurchase({ currency: 'USD', rate, owedForeign: 1_000_000, goodsTotal: 1_000_000 * rate })

/**
 * `fields` is spread last and `amount` is worked out before it, so a case that overrides `rate`
 * has to pass the matching `amount` too.
 */
const dollars = (amountForeign: number, rate: number, fields: Partial<Expense> = {}) =>
  anExpense({
    supplierId: 'supplier',
    currency: 'USD',
    rate,
    amountForeign,
    amount: amountForeign * rate,
    ...fields,
  })

/**
 * Keyed by the payment that each entry is tied to. A payment without an entry has no key, which is
 * how a difference of zero shows here.
 */
const differences = () => Object.fromEntries(getData().entries?.map((row) => [row.batchId, row.amount]) ?? [])

/**
 * Undefined once the supplier has nothing open in either direction. Money paid ahead shows as a
 * negative `owed`.
 */
const stillOwed = () =>
  foreignPayables(getData().purchases, getData().entries, getData().expenses).get('supplier')

beforeEach(() => openTestBusiness({ purchases: [thousandDollarsAt(5)] }))

describe('paying a supplier in his currency', () => {
  // A thousand dollars paid at 6 cost 6_000_000 against a debt booked at 5_000_000, hence
  // 1_000_000. The second save has the same expense id, so it replaces the payment: 400_000 at 4
  // costs 1_600_000 against 2_000_000, a gain of 400_000, and 600_000 stays owed at 5.
  it('books what the payment cost beyond the debt, in one entry that edits rewrite', async () => {
    await saveExpense(dollars(1_000_000, 6))
    const [entry] = getData().entries ?? []
    expect(entry).toMatchObject({ kind: 'fx', partyId: 'supplier', amount: 1_000_000, batchId: 'expense-1' })
    expect(stillOwed()).toBeUndefined()

    await saveExpense(dollars(400_000, 4, { date: '2024-06-01' }))
    expect(getData().entries).toMatchObject([{ id: entry?.id, amount: -400_000, date: '2024-06-01' }])
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: 600_000, booked: 3_000_000 }])
  })

  // Two of these stop being foreign payments of a supplier, and the one at 5 still is one but
  // differs by zero. In each case the entry of the first save must be deleted, not kept with an
  // amount of 0.
  it.each([
    { edit: 'in the home currency', expense: anExpense({ supplierId: 'supplier' }) },
    { edit: 'at the booked rate', expense: dollars(400_000, 5) },
    { edit: 'off the account', expense: dollars(400_000, 6, { supplierId: undefined }) },
  ])('leaves no entry once it is $edit', async ({ expense }) => {
    await saveExpense(dollars(400_000, 6))
    await saveExpense(expense)
    expect(getData().entries).toEqual([])
  })

  it('takes the entry along when it is deleted, and back when it is restored', async () => {
    const payment = dollars(400_000, 6)
    await saveExpense(payment)
    await deleteExpense(payment.id)
    expect(differences()).toEqual({})
    await restoreExpense(payment)
    expect(differences()).toEqual({ 'expense-1': 400_000 })
  })
})

describe('one of several payments', () => {
  const first = dollars(400_000, 6, { id: 'first', date: '2024-05-10' })
  const second = dollars(500_000, 9, { id: 'second', date: '2024-06-10' })
  // When `second` is paid, 600_000 is left of May at 5 and 1_000_000 has come in June at 8:
  // 1_600_000 dollars booked at 11_000_000. Its share of that is 3_437_500, and it cost 4_500_000,
  // so the difference is 1_062_500.
  const before = { first: 400_000, second: 500_000 * 9 - (500_000 * 11_000) / 1_600 }

  beforeEach(async () => {
    const may = { ...thousandDollarsAt(5), id: 'may', date: '2024-05-01' }
    await openTestBusiness({ purchases: [may] })
    await saveExpense(first)
    await seed({ purchases: [may, { ...thousandDollarsAt(8), id: 'june', date: '2024-06-01' }] })
    await saveExpense(second)
    expect(differences()).toEqual(before)
  })

  // The note is not among the fields that settle a payment, so that edit returns before touching
  // the entry. The new rate does settle again, against May alone: 400_000 * (7 - 5). Averaging in
  // the June purchase would make the booked rate 6.5 and the difference 200_000.
  it.each([
    { edit: 'its note', fields: { note: 'حوالة' }, difference: 400_000 },
    { edit: 'its rate', fields: { rate: 7, amount: 400_000 * 7 }, difference: 800_000 },
  ])('is settled against the debt of its day when an edit changes $edit', async ({ fields, difference }) => {
    await saveExpense({ ...first, ...fields })
    expect(differences()).toEqual({ ...before, first: difference })
  })

  it('comes back with the difference that it had', async () => {
    const deleted = await deleteExpense('first')
    await restoreExpense(deleted ?? first)
    expect(differences()).toEqual(before)
  })

  // `late` leaves 800_000 owed, so it takes only its own 300_000 * (7 - 5). `last` clears the
  // account and must absorb the rest: 14_600_000 was paid for a debt of 13_000_000, and the other
  // entries already hold 2_062_500, which leaves -462_500 for it. `toMatchObject` lets that extra
  // key through.
  it('leaves the others alone when it is typed late, and still clears the debt', async () => {
    await saveExpense(dollars(300_000, 7, { id: 'late', date: '2024-05-05' }))
    expect(differences()).toEqual({ ...before, late: 600_000 })
    await saveExpense(dollars(800_000, 7, { id: 'last', date: '2024-05-06' }))
    expect(differences()).toMatchObject({ ...before, late: 600_000 })
    expect(stillOwed()).toBeUndefined()
  })

  // With no debt at all `ahead` has no difference until the June bill is there to meet: 1_000_000
  // * (6 - 5). The July payment finds nothing owed and gets no entry. On restoring, payments are
  // taken by date, so `ahead` meets the bill before July does.
  it('meets the later bill again when it was paid ahead, whatever else was paid ahead since', async () => {
    await openTestBusiness({})
    await saveExpense(dollars(1_000_000, 6, { id: 'ahead', date: '2024-05-10' }))
    await seed({ purchases: [{ ...thousandDollarsAt(5), date: '2024-06-01' }] })
    await together((writes) => rederiveForeignSettlements(writes, 'supplier', getData().purchases))
    await saveExpense(dollars(500_000, 7, { id: 'july', date: '2024-07-01' }))
    expect(differences()).toEqual({ ahead: 1_000_000 })

    const deleted = await deleteExpense('ahead')
    await restoreExpense(deleted ?? first)
    expect(differences()).toEqual({ ahead: 1_000_000 })
  })
})

describe('rederiveForeignSettlements', () => {
  // Together they pay 200 dollars more than is owed, so their order decides who meets the debt.
  beforeEach(async () => {
    await saveExpense(dollars(600_000, 7, { id: 'june', date: '2024-06-01' }))
    // Typed after June but dated before it. June already holds 1_200_000 for its full 600_000
    // dollars, though by date only 400_000 were left for it, so this one is booked at 600_000 -
    // 400_000 = 200_000.
    await saveExpense(dollars(600_000, 6, { id: 'may', date: '2024-05-10' }))
  })

  // May meets 600_000 of the debt at 4, and June the 400_000 that are left. The other 200_000 of
  // June are an advance at its own rate and make no difference.
  it('settles by day, each payment against what the earlier ones left', async () => {
    await together((writes) => rederiveForeignSettlements(writes, 'supplier', [thousandDollarsAt(4)]))
    expect(differences()).toEqual({ may: 600_000 * 2, june: 400_000 * 3 })
  })

  // On 10 May the purchase of 1 May covers the payment, so the July rate does not reach it. In
  // June nothing is owed any more, so that payment counts as paid ahead and meets the July
  // purchase at 8.
  it('leaves what a payment cost as it was when more is bought later, unless it was paid ahead', async () => {
    const may = { ...thousandDollarsAt(5), owedForeign: 600_000, goodsTotal: 600_000 * 5, date: '2024-05-01' }
    const july = { ...thousandDollarsAt(8), id: 'july', date: '2024-07-01' }
    await together((writes) => rederiveForeignSettlements(writes, 'supplier', [may, july]))
    expect(differences()).toEqual({ may: 600_000, june: 600_000 * (7 - 8) })
  })

  it('writes nothing where nothing has changed', async () => {
    // The setup leaves 200_000 and 1_200_000, while settling by day gives 600_000 and 800_000.
    // This first pass makes that change, so that the second has nothing to do.
    await together((writes) => rederiveForeignSettlements(writes, 'supplier', getData().purchases))
    const settled = getData().entries
    await together((writes) => rederiveForeignSettlements(writes, 'supplier', getData().purchases))
    // `toBe` compares the array itself: rewriting the entries with equal values would fail here.
    expect(getData().entries).toBe(settled)
  })

  it('leaves the closed period as it is, and the later payment makes up for it', async () => {
    const { may } = differences()
    await seed({ settings: { booksClosedThrough: '2024-05-31' }, purchases: [thousandDollarsAt(4)] })
    await together((writes) => rederiveForeignSettlements(writes, 'supplier', getData().purchases))
    expect(differences().may).toBe(may)
    // May keeps its 200_000, although at 4 it would be 1_200_000. June books 2_200_000 instead, so
    // the 200 dollars paid ahead still stand at June's own rate of 7.
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: -200_000, booked: -200_000 * 7 }])
  })
})
