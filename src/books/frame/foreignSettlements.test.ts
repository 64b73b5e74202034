/*
 * Runs the real save, delete and restore operations on a test business and checks the exchange
 * differences that they leave on a supplier's account. The books are the shared state: operations
 * write to them, and the helpers `differences` and `stillOwed` read them back afterwards. One
 * supplier with one bill in dollars is the start before each test, and tests that need another
 * start open the business again. Most cases have figures worked out by hand; the random histories
 * are compared with a second reckoning that works by an average rate instead of stored entries.
 */
import fc from 'fast-check'

import { deleteExpense, restoreExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { deleteEntry, restoreEntry } from '@/books/parties/deleteEntry'
import {
  addAdjustment,
  addCredit,
  addExchangeDifferences,
  addSupplierBill,
  putUnseenDifferences,
  setOpeningBalance,
} from '@/books/parties/entries'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import type { Expense } from '@/core/expenses/expense'
import { anExpense } from '@/core/money/testing/fixtures'
import { supplierBalancesOf } from '@/core/parties/balances'
import { foreignPayables, fxResidues } from '@/core/parties/foreignPayables'
import { openBillsOf } from '@/core/parties/openBills'
import type { Purchase } from '@/core/purchases/purchase'
import { aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'

/**
 * A bill of 1,000 dollars in thousandths, with its home total derived from the rate: 5,000,000 at
 * a rate of 5. The fields come last, so they can override any figure. Without an id of its own, a
 * second one replaces the bill of the start.
 */
const thousandDollarsAt = (rate: number, fields: Partial<Purchase> = {}) =>
  aPurchase({ currency: 'USD', rate, owedForeign: 1_000_000, goodsTotal: 1_000_000 * rate, ...fields })

/**
 * The home amount is computed before `fields` is spread. Whoever overrides `amountForeign` or
 * `rate` through `fields` has to pass the matching `amount` too, or the two disagree.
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
 * Keyed by the document that an entry is tied to. Two entries for one document would show as one
 * here, so tests that care about their number look at the entries themselves.
 */
const differences = () =>
  Object.fromEntries(
    getData().entries?.flatMap(({ kind, batchId, amount }) => (kind === 'fx' ? [[batchId, amount]] : [])) ??
      [],
  )

/**
 * Undefined once nothing is open in a foreign currency. A negative `owed` is money paid ahead, and
 * `booked` is the same position in home money.
 */
const stillOwed = () =>
  foreignPayables(getData().purchases, getData().entries, getData().expenses).get('supplier')

beforeEach(() =>
  openTestBusiness({ suppliers: [aSupplier({ id: 'supplier' })], purchases: [thousandDollarsAt(5)] }),
)

describe('paying a supplier in his currency', () => {
  // The debt stands at 5, so paying 1,000,000 at 6 costs 1,000,000 * (6 - 5) more. The edit to
  // 400,000 at 4 turns that into 400,000 * (4 - 5) = -400,000 under the same entry id, and leaves
  // 600,000 * 5 = 3,000,000 owed.
  it('books what the payment cost beyond the debt, in one entry that edits rewrite', async () => {
    await saveExpense(dollars(1_000_000, 6))
    const [entry] = getData().entries ?? []
    expect(entry).toMatchObject({ kind: 'fx', partyId: 'supplier', amount: 1_000_000, batchId: 'expense-1' })
    expect(stillOwed()).toBeUndefined()

    await saveExpense(dollars(400_000, 4, { date: '2024-06-01' }))
    expect(getData().entries).toMatchObject([{ id: entry?.id, amount: -400_000, date: '2024-06-01' }])
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: 600_000, booked: 3_000_000 }])
  })

  // The first save books 400,000. After the edit no difference is due, and the entry has to be
  // deleted, not kept with an amount of zero: the list must be empty.
  it.each([
    { edit: 'in the home currency', expense: anExpense({ supplierId: 'supplier' }) },
    { edit: 'at the booked rate', expense: dollars(400_000, 5) },
    { edit: 'off the account', expense: dollars(400_000, 6, { supplierId: undefined }) },
  ])('leaves no entry once it is $edit', async ({ expense }) => {
    await saveExpense(dollars(400_000, 6))
    await saveExpense(expense)
    expect(getData().entries).toEqual([])
  })

  // The other supplier's debt stands at 4, so the same payment now costs 400,000 * (6 - 4) =
  // 800,000. Both accounts are settled together, and the match on a one-element list also proves
  // that nothing stays behind with the first supplier.
  it('takes the entry along to another supplier', async () => {
    await savePurchase(thousandDollarsAt(4, { id: 'other', supplierId: 'other' }))
    await saveExpense(dollars(400_000, 6))
    await saveExpense(dollars(400_000, 6, { supplierId: 'other' }))
    expect(getData().entries).toMatchObject([{ partyId: 'other', amount: 800_000 }])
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

describe('whatever changes on his account', () => {
  // The first payment uses up the whole debt at 5 and makes 1,000,000 * (6 - 5). The second finds
  // nothing owed, so it stands as money paid ahead at 7 and has no entry yet.
  const first = dollars(1_000_000, 6, { id: 'first', date: '2024-06-01' })
  const second = dollars(1_000_000, 7, { id: 'second', date: '2024-06-02' })
  const paidOnce = { first: 1_000_000 }

  // The second was paid by mistake, or ahead.
  beforeEach(async () => {
    await saveExpense(first)
    await saveExpense(second)
    // Checked before every case, as each `undo` below is measured against this same state.
    expect(differences()).toEqual(paidOnce)
  })

  const debt = { currency: 'USD', rate: 4, amountForeign: 1_000_000 }
  const sendBill = () =>
    addSupplierBill('supplier', 4_000_000, '2024-07-01', undefined, {}, debt, { givenId: 'bill' })
  // Dated the day before the first payment, and worth the whole 5,000,000 of the bill. Nothing is
  // left for either payment to pay off, so both count as paid ahead and the differences vanish.
  const sendBack = () =>
    savePurchaseReturn({
      id: 'return',
      supplierId: 'supplier',
      date: '2024-05-31',
      items: [{ name: 'أرز', qty: 1, unitCost: 5_000_000 }],
    })

  it.each([
    {
      what: 'another payment that is deleted',
      // With the first gone, the second meets the debt: 1,000,000 * (7 - 5) = 2,000,000.
      change: () => deleteExpense('first'),
      settled: { second: 2_000_000 },
      undo: () => restoreExpense(first),
    },
    {
      what: 'another payment that moves behind it',
      // The date alone decides who meets the debt. On 3 June the first comes after the second, so
      // it is now the one paid ahead.
      change: () => saveExpense({ ...first, date: '2024-06-03' }),
      settled: { second: 2_000_000 },
      undo: () => saveExpense(first),
    },
    {
      what: 'another payment of another amount',
      // The first pays 400,000 * (6 - 5). The second meets the 600,000 that remain, at 7 against
      // 5, and its other 400,000 stay paid ahead.
      change: () => saveExpense({ ...first, amountForeign: 400_000, amount: 400_000 * 6 }),
      settled: { first: 400_000, second: 600_000 * 2 },
      undo: () => saveExpense(first),
    },
    {
      what: 'a bill for goods',
      // The new bill is paid by the money that was ahead at 7, so the difference of 1,000,000 * (7
      // - 4) is tied to the bill and not to the second payment. The two cases below come to the
      // same figure by other kinds of debt.
      change: () => savePurchase(thousandDollarsAt(4, { id: 'july', date: '2024-07-01' })),
      settled: { first: 1_000_000, july: 3_000_000 },
      undo: () => deletePurchase('july'),
    },
    {
      what: 'a bill by its amount',
      change: sendBill,
      settled: { first: 1_000_000, bill: 3_000_000 },
      undo: () => deleteEntry('bill'),
    },
    {
      what: 'a balance from before',
      change: () => setOpeningBalance('supplier', 'supplier', 4_000_000, '2024-07-01', undefined, debt),
      settled: { first: 1_000_000, 'supplier-supplier-opening': 3_000_000 },
      // An opening balance of zero takes the balance away again, and its difference with it.
      undo: () => setOpeningBalance('supplier', 'supplier', 0),
    },
    {
      what: 'goods that are sent back',
      change: sendBack,
      settled: {},
      undo: () => deletePurchaseReturn('return'),
    },
  ])('settles what it touches anew: $what', async ({ change, settled, undo }) => {
    await change()
    expect(differences()).toEqual(settled)
    await undo()
    expect(differences()).toEqual(paidOnce)
  })

  it('does so for an entry that comes back from the trash', async () => {
    await sendBill()
    const bill = await deleteEntry('bill')
    if (bill) await restoreEntry(bill)
    expect(differences()).toEqual({ first: 1_000_000, bill: 3_000_000 })
  })

  // `toBe` compares the list itself. Entries rewritten with equal values would pass `toEqual` but
  // fail here. A note is not among the fields that touch a debt, so the account isn't settled
  // again.
  it('writes nothing where the debt is what it was', async () => {
    const settled = getData().entries
    await saveExpense({ ...first, note: 'حوالة' })
    expect(getData().entries).toBe(settled)
  })
})

describe('several payments', () => {
  // The later payment is typed first, and the last save puts the bill's rate at 4. May pays
  // 600,000 at 6 against 4; June finds 400,000 left, at 7 against 4, and its other 200,000 are
  // paid ahead.
  it('meet the debt by day, each what the earlier ones left', async () => {
    await saveExpense(dollars(600_000, 7, { id: 'june', date: '2024-06-01' }))
    await saveExpense(dollars(600_000, 6, { id: 'may', date: '2024-05-10' }))
    await savePurchase(thousandDollarsAt(4))
    expect(differences()).toEqual({ may: 600_000 * 2, june: 400_000 * 3 })
  })

  // May settles the first bill and keeps its 1,000,000. June's 500,000 are ahead at 7 until the
  // July bill at 8 uses them, which gives the bill -500,000.
  it('cost what they did when more is bought later. What was paid ahead makes its difference on the bill', async () => {
    await saveExpense(dollars(1_000_000, 6, { id: 'may' }))
    await saveExpense(dollars(500_000, 7, { id: 'june', date: '2024-06-01' }))
    await savePurchase(thousandDollarsAt(8, { id: 'july', date: '2024-07-01' }))
    expect(differences()).toEqual({ may: 1_000_000, july: 500_000 * (7 - 8) })
  })

  // May's entry of 600,000 was made against a rate of 5 and is locked when the bill changes to 4.
  // That leaves 400,000 dollars booked at 4,000,000 - 3,600,000 + 600,000 = 1,000,000. June pays
  // them at 8 for 3,200,000, so its entry absorbs the 2,200,000 between, and only its surplus of
  // 200,000 at 8 remains.
  it('stay as they are in the closed period, and the later one makes up for it', async () => {
    const june = dollars(600_000, 7, { id: 'june', date: '2024-06-01' })
    await saveExpense(dollars(600_000, 6, { id: 'may', date: '2024-05-10' }))
    await saveExpense(june)
    const { may } = differences()
    await seed({ settings: { booksClosedThrough: '2024-05-31' }, purchases: [thousandDollarsAt(4)] })
    await saveExpense({ ...june, rate: 8, amount: 600_000 * 8 })
    expect(differences().may).toBe(may)
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: -200_000, booked: -200_000 * 8 }])
  })
})

// The 400,000 paid at 4 meet a bill at 5, hence -400,000. With that entry the June bill has
// 5,000,000 - 1,600,000 - 400,000 = 3,000,000 left, which is 600,000 at its own 5. The July bill
// stays whole.
it('leaves the rest of a bill at its own rate where a part of it was paid ahead at another', async () => {
  await openTestBusiness({ suppliers: [aSupplier({ id: 'supplier' })] })
  await saveExpense(dollars(400_000, 4, { date: '2024-05-01' }))
  await savePurchase(thousandDollarsAt(5, { id: 'june', date: '2024-06-01' }))
  await savePurchase(thousandDollarsAt(5, { id: 'july', date: '2024-07-01' }))
  expect(differences()).toEqual({ june: -400_000 })
  const open = openBillsOf('supplier', getData())
  expect([open.get('june')?.home, open.get('july')?.home]).toEqual([3_000_000, 5_000_000])
})

// The total of -2,000,000 is right already, 1,000,000 * (7 - 9), so nothing is owed before or
// after. Only the document and the day change, from the payment to the bill that used it.
it('moves the difference of money paid ahead to its bill, where it was booked on the payment', async () => {
  const ahead = dollars(1_000_000, 7, { date: '2024-01-28' })
  const stored = { party: 'supplier', partyId: 'supplier', kind: 'fx', currency: 'USD' } as const
  const entry = { ...stored, id: 'old', batchId: ahead.id, amount: -2_000_000, date: ahead.date }
  await openTestBusiness({
    suppliers: [aSupplier({ id: 'supplier' })],
    purchases: [thousandDollarsAt(9, { date: '2024-02-03' })],
    expenses: [ahead],
    entries: [entry],
  })
  expect(stillOwed()).toBeUndefined()
  await putUnseenDifferences()
  expect(getData().entries).toMatchObject([{ batchId: 'purchase', amount: -2_000_000, date: '2024-02-03' }])
  expect(stillOwed()).toBeUndefined()
})

// The corrected opening balance stands at 6 and he gave the money back at 7, so the difference is
// 1,000,000 * (6 - 7). The stored -2,000,000 has to be replaced, or the account would not close:
// -6,000,000 + 7,000,000 - 1,000,000 = 0.
it('settles money that he gave back as another phone corrected what he was paid ahead', async () => {
  const ahead = { party: 'supplier', partyId: 'supplier', currency: 'USD' } as const
  await openTestBusiness({
    suppliers: [aSupplier({ id: 'supplier' })],
    entries: [
      aPartyEntry({ ...ahead, id: 'old', kind: 'opening', amount: -6_000_000, amountForeign: -1_000_000 }),
      aPartyEntry({ ...ahead, id: 'back', amount: 7_000_000, amountForeign: 1_000_000, date: '2024-06-01' }),
      // As the phone settled it that still knew the old rate.
      aPartyEntry({
        ...ahead,
        id: 'fx',
        kind: 'fx',
        amount: -2_000_000,
        batchId: 'back',
        date: '2024-06-01',
      }),
    ],
  })
  await putUnseenDifferences()
  expect([differences(), stillOwed()]).toEqual([{ back: -1_000_000 }, undefined])
})

describe('dinars beside them', () => {
  const dinars = (amount: number, fields: Partial<Expense>) =>
    anExpense({ supplierId: 'supplier', amount, ...fields })

  // Dinars pay off dollars at the rate at which the debt stands: 500,000 / 5 = 100,000. Of the
  // next 1,000,000 dollars, 900,000 settle at 6 against 5, and 100,000 stay ahead at 6.
  it('leave the rest of the debt, and what his currency pays beyond that is paid ahead', async () => {
    await saveExpense(dinars(500_000, { id: 'may', date: '2024-05-10' }))
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: 900_000, booked: 4_500_000, estimated: true }])

    await saveExpense(dollars(1_000_000, 6, { id: 'june', date: '2024-06-01' }))
    expect(differences()).toEqual({ june: 900_000 })
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: -100_000, booked: -600_000, estimated: true }])
  })

  // The dinars equal the debt of that day, so they are used up before June. Spread over both bills
  // instead, they would lower the June debt and change its rate.
  it('pay off what was owed then, and nothing of a later bill', async () => {
    await saveExpense(dinars(5_000_000, { id: 'may', date: '2024-05-10' }))
    await savePurchase(thousandDollarsAt(8, { id: 'june', date: '2024-06-01' }))
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: 1_000_000, booked: 8_000_000 }])
    await saveExpense(dollars(1_000_000, 8, { date: '2024-06-02' }))
    expect([differences(), stillOwed()]).toEqual([{}, undefined])
  })

  // The dollars are worth 5,000,000 and the dinar bill takes 3,000,000 of them, or 600,000
  // dollars, whether it comes before or after. The second dinar bill takes the other 2,000,000, so
  // the June bill finds nothing paid ahead.
  it.each([
    { owed: 'before', billed: '2024-05-01' },
    { owed: 'after', billed: '2024-05-20' },
  ] as const)('are paid off by dollars beyond his debt in dollars, when owed $owed', async ({ billed }) => {
    await openTestBusiness({ suppliers: [aSupplier({ id: 'supplier' })] })
    await addSupplierBill('supplier', 3_000_000, billed)
    await saveExpense(dollars(1_000_000, 5, { date: '2024-05-10' }))
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: -400_000, booked: -2_000_000, estimated: true }])

    await addSupplierBill('supplier', 2_000_000, '2024-05-30')
    await savePurchase(thousandDollarsAt(8, { id: 'june', date: '2024-06-01' }))
    expect(differences()).toEqual({})
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: 1_000_000, booked: 8_000_000 }])
  })
})

describe('a history of one account', () => {
  const aRecord = fc.record({
    does: fc.constantFrom('bill', 'pay', 'pay', 'send back', 'give back'),
    isInDollars: fc.boolean(),
    // In thousandths of either currency.
    amount: fc.constantFrom(100_000, 170_000, 333_330, 1_000_000),
    rate: fc.integer({ min: 4, max: 9 }),
    typed: fc.nat(),
  })
  type Typed = typeof aRecord extends fc.Arbitrary<infer Drawn> ? Drawn : never

  /** By the rate at which his dollars stand, which the books don't keep. */
  function reckoned(history: readonly Typed[]) {
    // `dollars` and `dinars` are positive when owed to him and negative when paid ahead.
    // `standsAt` is the average rate of the open dollars, and means nothing while there are none.
    let [dollars, standsAt, dinars] = [0, 0, 0]
    const losses = history.map(({ does, isInDollars, amount, rate }) => {
      const sign = does === 'bill' || does === 'give back' ? 1 : -1
      let loss = 0
      if (isInDollars && does !== 'send back') {
        const settled = dollars * sign < 0 ? Math.min(Math.abs(dollars), amount) : 0
        // The sign makes one formula serve both sides. Paying at 6 what stands at 5 gives (5 - 6)
        // * -1 = 1 per dollar; a bill at 4 that uses money ahead at 7 gives 7 - 4 = 3.
        loss = settled * (standsAt - rate) * sign
        const [left, added] = [Math.abs(dollars) - settled, amount - settled]
        // Dollars on the same side are averaged: equal amounts at 4 and 6 stand at 5. When a
        // record goes past zero, `left` is 0 and the rest takes the new rate. The check avoids a
        // division by zero when both sides cancel out.
        if (left + added > 0) standsAt = (left * standsAt + added * rate) / (left + added)
        dollars += sign * amount
      } else dinars += sign * amount * rate
      // Opposite signs cancel at the standing rate, after every record. With 1,000,000 dollars at
      // 5 and -500,000 dinars, `paid` is 100,000, which leaves 900,000 dollars and no dinars.
      if (dinars * dollars < 0) {
        const paid = Math.sign(dollars) * Math.min(Math.abs(dollars), Math.abs(dinars) / standsAt)
        dollars -= paid
        dinars += paid * standsAt
      }
      return loss
    })
    return { dollars, value: dollars * standsAt, balance: dollars * standsAt + dinars, losses }
  }

  // One day for each place in the history, so the order by date is the order that `reckoned` walks
  // through, however the records are typed.
  const dayOf = (at: number) => `2024-06-${String(at + 1).padStart(2, '0')}` as const

  // The id is the place in the history, by which the differences are looked up later. Goods sent
  // back are saved without a currency, which is why `reckoned` counts them as dinars even when
  // dollars were drawn.
  function save({ does, isInDollars, amount, rate }: Typed, at: number) {
    const [id, date] = [`${at}`, dayOf(at)]
    if (does === 'send back') return addAdjustment('supplier', 'supplier', -amount * rate, date, '', id)
    const foreign = isInDollars ? { currency: 'USD', rate, amountForeign: amount } : undefined
    if (does === 'bill')
      return addSupplierBill('supplier', amount * rate, date, '', {}, foreign, { givenId: id })
    if (does === 'give back')
      return addCredit('supplier', 'supplier', amount * rate, date, '', { id, ...foreign })
    return saveExpense(anExpense({ id, date, supplierId: 'supplier', amount: amount * rate, ...foreign }))
  }

  it('comes to what was owed on each day, in whatever order it is typed', () =>
    fc.assert(
      fc.asyncProperty(fc.array(aRecord, { maxLength: 9 }), async (history) => {
        // The hook before each test runs once for the whole property, so every drawn history has
        // to open empty books itself.
        await openTestBusiness({ suppliers: [aSupplier({ id: 'supplier' })] })
        const places = history.map((record, at) => ({ record, at }))
        // Saves in the drawn order of typing while ids and dates keep their place. The sort works
        // on the copy made above, so `history` stays in order for the reckoning.
        for (const { record, at } of places.sort((a, b) => a.record.typed - b.record.typed))
          await save(record, at)

        const expected = reckoned(history)
        const [position = { owed: 0, booked: 0 }] = stillOwed() ?? []
        const { purchases, entries, expenses } = getData()
        const balance = supplierBalancesOf(entries, expenses, purchases).get('supplier') ?? 0
        // Compared by position with the list built below: dollars, their value, the balance, then
        // one difference per record. Both lists have to keep the same order.
        const found = [
          position.owed,
          position.booked,
          balance,
          ...history.map((_, at) => differences()[at] ?? 0),
        ]
        const { dollars, value, losses } = expected
        // The cents to which dinars pay off dollars.
        const off = [dollars, value, expected.balance, ...losses].map(
          (figure, at) => figure - (found[at] ?? 0),
        )
        expect(Math.max(...off.map(Math.abs))).toBeLessThan(100)
        expect(Math.sign(position.owed)).toBe(Math.sign(position.booked))
      }),
      { numRuns: 100 },
    ))
})

// The seeded bill arrives without being settled, so 1,000,000 * (6 - 5) is left over. Booking that
// by hand is refused, yet the same call writes the entry tied to the payment, and the account
// closes.
it('adds the difference of a payment whose bill comes in from another phone, in place of a second one by hand', async () => {
  await openTestBusiness({ suppliers: [aSupplier({ id: 'supplier' })] })
  await saveExpense(dollars(1_000_000, 6))
  await seed({ purchases: [thousandDollarsAt(5)] })
  const leftOver = fxResidues(stillOwed())
  expect(leftOver).toEqual([{ currency: 'USD', amount: 1_000_000 }])
  await expect(addExchangeDifferences('supplier', leftOver)).rejects.toThrow('تلقائيًا')
  expect([differences(), stillOwed()]).toEqual([{ 'expense-1': 1_000_000 }, undefined])
})
