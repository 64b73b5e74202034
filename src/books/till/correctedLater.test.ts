/** What is corrected after its shift has matched, and its money moved in a later one: neither lost nor earned. */
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { saveTransfer } from '@/books/money/transfers'
import { savePurchase } from '@/books/purchases/savePurchase'
import { addPayment } from '@/books/sales/collect'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { nextMoment } from '@/books/testing/nextMoment'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { aShift } from '@/core/money/testing/fixtures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { mayHaveShared } from '@/core/till/standIns'
import { addDays, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { keptJournal } from '@/store/views/kept/journal'
import {
  useCountedTwice,
  useDrawer,
  useDrawersOffered,
  useFoundInDrawer,
  useStandIns,
} from '@/store/views/staff'
import { closeShift, correctShift, openShift } from './shifts'

let owner: string

beforeEach(async () => {
  const { shop } = await openTestBusiness({
    catalog: [aProduct({ id: 'product', stock: 0, costPrice: 0 })],
    suppliers: [aSupplier({ id: 'supplier' })],
  })
  owner = shop
})

/**
 * Saving under the same id corrects the sale instead of adding another: `sell(5)` and then
 * `sell(3)` take roses from 300 to 180, so 120 are to go back. Pass another id for a separate
 * sale.
 */
const sell = (bouquets: number, id = 'roses') => {
  const paid = bouquets * 60
  const items = [anInvoiceLine({ productId: undefined, qty: bouquets, unitPrice: 60 })]
  return saveInvoice(anInvoiceInput({ id, items, initialPaid: paid, paidInAll: paid }))
}

/**
 * The id is fixed, so a second call corrects the first bill. Paid is always the whole total, which
 * makes the difference between two calls cash that moves.
 */
const buy = (total: number) => {
  const items = [aPurchaseItem({ productId: 'product', qty: 1, unitCost: total, landedUnitCost: total })]
  const bill = aPurchase({ id: 'bill', date: isoDay(), method: 'cash', items, total, paid: total })
  return savePurchase({ ...bill, createdAt: undefined, serial: undefined })
}

/**
 * The total stays the same, but the money now stands in the books as written in the later shift.
 * Deletion and payment have to cancel out in the drawer, or that shift would seem to have gained
 * or lost the amount.
 */
const payAnew = async () => {
  const [payment] = getData().payments ?? []
  await deletePayment(payment?.id ?? '')
  await addPayment('roses', payment?.amount ?? 0)
}

/** One shift from its float to its count. Gives what he reads there, and its id. */
async function shift(float: number, work: () => unknown, counted: number) {
  // The waits here and before the count keep the opening, the work and the reading at distinct
  // moments, so that it is clear what falls within this shift.
  await nextMoment()
  const id = await openShift({ by: owner, float })
  await work()
  await nextMoment()
  // Read after the work and while the shift is still open, because the expected amount must
  // already contain what the work has moved.
  const open = storedRow('shifts', id)
  const expected = open && useDrawer.read(open)?.expected
  if (!open || expected === undefined) throw new Error('no drawer')
  // What is found can differ from the plain difference, since corrections of earlier shifts are
  // taken into account. Closing with `counted - found` as the expected amount stores just this
  // result: 275 counted and -5 found give 280.
  const found = useFoundInDrawer.read(open, counted - expected, owner)
  await closeShift(id, counted, counted - found)
  return { id, found }
}

/** What the journal finds in each drawer, and what it has in cash beyond the first float. */
function books() {
  // Each call also proves that the kept journal equals one computed afresh from the whole ledger,
  // so every correction in these tests checks the incremental update too.
  const journal = keptJournal(getData())
  expect(journal).toEqual(journalOfLedger(getData()))
  // Keyed by shift, which relies on one journal entry for each. A shift without an entry had no
  // difference and reads as 0.
  const found = new Map(
    journal
      .filter(({ source }) => source === 'shift')
      .map((entry) => [entry.sourceId, balancesOf([entry]).get('cash') ?? 0]),
  )
  // Floats are not income, so a drawer that began with 100 and ends with 280 shows 180 here.
  return { cash: balancesOf(journal).get('cash') ?? 0, found: (id: string) => found.get(id) ?? 0 }
}

// The first day always sells 5 bouquets for 300 on a float of 100 and matches at 400. A sale
// lowered to 3 returns 120, hence 280; one raised to 6 brings 60, hence 460. `own` is what the
// owner gave back from his pocket, which leaves the drawer at 400.
it.each([
  { what: 'a lowered sale is given back', correct: () => sell(3), counted: 280, found: 0 },
  { what: 'that is done, and 5 are lost', correct: () => sell(3), counted: 275, found: -5 },
  { what: 'the owner gives it back himself', correct: () => sell(3), counted: 400, found: 0, own: 120 },
  { what: 'he does, and 5 are lost', correct: () => sell(3), counted: 395, found: -5, own: 120 },
  { what: 'a raised sale is paid', correct: () => sell(6), counted: 460, found: 0 },
  { what: 'a payment is typed anew', correct: payAnew, counted: 400, found: 0 },
  {
    what: 'a sale is typed anew',
    // Deleting takes 300 out and the new invoice brings 300 in, under another id. The drawer stays
    // at 400 although no single invoice shows both halves.
    async correct() {
      await deleteInvoice('roses')
      await sell(5, 'anew')
    },
    counted: 400,
    found: 0,
  },
])('finds $found on the next day when $what', async ({ correct, counted, found, own = 0 }) => {
  const first = await shift(100, () => sell(5), 400)
  const next = await shift(400, correct, counted)
  expect([first.found, next.found]).toEqual([0, found])
  // What was read at the till before closing and what the journal says afterwards must agree, and
  // the first day must still match after the correction.
  expect([first, next].map(({ id }) => books().found(id))).toEqual([0, found])
  // Money from the owner's own pocket does not stay in the books as cash: 400 - 100 - 120 leaves
  // 180, which is the price of the 3 bouquets.
  expect(books().cash).toBe(counted - 100 - own)
})

// Typing the 40 anew cancels out, so the second shift should hold its float of 160. The 10 missing
// from it are a real loss and must not be swallowed by the correction: -40 spent and -10 lost make
// -50.
it('still misses what is lost on the day on which an expense is typed anew', async () => {
  const spend = (id: string) => saveExpense({ id, date: isoDay(), amount: 40, method: 'cash' })
  await shift(200, () => spend('typed'), 160)
  const spendAnew = async () => {
    await deleteExpense('typed')
    await spend('anew')
  }
  const { id, found } = await shift(160, spendAnew, 150)
  expect([found, books().found(id), books().cash]).toEqual([-10, -10, -50])
})

// The bill falls from 200 to 150, so 50 come back into a drawer of 100. They are a smaller cost
// and no surplus, and cash ends at -150.
it('earns nothing when a supplier gives back what a purchase was too high', async () => {
  await shift(300, () => buy(200), 100)
  const next = await shift(100, () => buy(150), 150)
  expect([next.found, books().found(next.id), books().cash]).toEqual([0, 0, -150])
})

// The same sale of 600 is lowered twice, by 120 and then by 60, in two different shifts. The
// second correction must explain only its own 60 and leave the 120 with the day on which they went
// out.
it('leaves a day that matched as it was when more of the same shift is corrected, and explains that too', async () => {
  await shift(0, () => sell(10), 600)
  const days = [await shift(600, () => sell(8), 480), await shift(480, () => sell(7), 420)]
  expect(days.map(({ found }) => found)).toEqual([0, 0])
  expect(days.map(({ id }) => books().found(id))).toEqual([0, 0])
  expect(books().cash).toBe(420)
})

it('explains what is given back out of the drawer though he once paid more himself', async () => {
  await shift(0, () => sell(10, 'tulips'), 600)
  await shift(600, () => sell(5), 900)
  // Tulips fall by 180 while the count stays at 900, so he paid this himself. The next shift
  // lowers roses by 120 and does hold 120 less; the earlier payment must not be set against it.
  await shift(900, () => sell(7, 'tulips'), 900)
  expect(await shift(900, () => sell(3), 780)).toMatchObject({ found: 0 })
})

it('misses nothing any more once the sale is lowered that was given back on a day which closed short', async () => {
  await shift(100, () => sell(5), 400)
  const short = await shift(400, () => undefined, 280)
  // At first the 120 count as a loss: 300 sold less 120. Lowering the sale afterwards turns the
  // same 120 into money given back, so the shortage goes while cash stays at 180.
  expect([short.found, books().found(short.id), books().cash]).toEqual([-120, -120, 180])
  await sell(3)
  expect([books().found(short.id), books().cash]).toEqual([0, 180])
})

it.each([
  { what: 'without a shift', standIn: () => sell(5) },
  { what: 'with a shift of his own', standIn: () => shift(100, () => sell(5), 400) },
])('counts what somebody else has sold out of the same drawer $what', async ({ standIn }) => {
  // The drawer belongs to the cashier, but the owner sells from it. Only `sharedWith` brings his
  // 300 into the expected amount, making it 400; a count of 395 is then 5 short whether or not he
  // ran a shift of his own.
  const id = await openShift({ by: 'cashier', float: 100 })
  await nextMoment()
  await standIn()
  const open = storedRow('shifts', id) ?? aShift()
  expect(useStandIns.read(open)).toMatchObject([{ uid: owner, takings: 300 }])
  const sharedWith = [owner]
  // Spreading an absent result gives an empty object, so the expected amount falls back to 0 and
  // the assertions fail instead of the destructuring.
  const { expected = 0 } = { ...useDrawer.read({ ...open, sharedWith }) }
  await closeShift(id, 395, expected, { sharedWith })
  expect([expected, books().found(id), books().cash]).toEqual([400, -5, 295])
})

it.each([
  { bouquets: 5, isAsked: [true, true] },
  // A cashier could take it for her own shortage.
  { bouquets: 0, isAsked: [false, true] },
])(
  'finds nothing again that somebody has missed by his own count, who sold $bouquets out of the same drawer',
  async ({ bouquets, isAsked }) => {
    const id = await openShift({ by: 'cashier', float: 100 })
    await nextMoment()
    // Both shifts count the same notes, and 10 are missing: 390 after 5 bouquets, 90 after none.
    // The owner's shift takes the -10, so the cashier's must show 0 or the loss would be booked
    // twice.
    const counted = 90 + bouquets * 60
    const standIn = await shift(100, () => bouquets && sell(bouquets), counted)
    const open = storedRow('shifts', id) ?? aShift()
    const [offered] = useStandIns.read(open)
    if (!offered) throw new Error('nobody else')
    expect(offered).toMatchObject({ uid: owner, takings: bouquets * 60, variance: -10 })
    // The last argument says whether the one asked may lower what is expected. With no takings to
    // explain a surplus, naming the owner could only excuse a shortage, so the question is left
    // out when it is false.
    expect([false, true].map((mayLower) => mayHaveShared(offered, counted - 100, mayLower))).toEqual(isAsked)

    const sharedWith = [owner]
    const { expected = 0 } = { ...useDrawer.read({ ...open, sharedWith }) }
    await closeShift(id, counted, expected, { sharedWith })
    expect([standIn.id, id].map((each) => books().found(each))).toEqual([-10, 0])
    expect(books().cash).toBe(counted - 100)
  },
)

it('counts in one drawer what somebody has sold at noon, and in another what he sold in the evening', async () => {
  const [noon, evening] = [
    await openShift({ by: 'anna', float: 100 }),
    await openShift({ by: 'basim', float: 100 }),
  ]
  await nextMoment()
  await sell(5)
  await nextMoment()
  const sharedWith = [owner]
  // This count settles the first 300 at noon. The evening drawer was open then too, but naming the
  // same person there must add only his later 60: 160 expected, not 460.
  await closeShift(noon, 400, 400, { sharedWith })
  await nextMoment()
  const open = storedRow('shifts', evening) ?? aShift()
  // As long as nobody says that both have counted the same drawer.
  expect(useStandIns.read(open)).toMatchObject([{ uid: 'anna', takings: 300 }])
  await sell(1, 'tulips')
  expect(useStandIns.read(open)).toMatchObject([{ uid: 'anna' }, { uid: owner, takings: 60 }])
  const { expected = 0 } = { ...useDrawer.read({ ...open, sharedWith }) }
  await closeShift(evening, 160, expected, { sharedWith })
  expect([noon, evening].map((id) => books().found(id))).toEqual([0, 0])
  expect([expected, books().cash]).toEqual([160, 360])
})

it.each([
  { what: 'him', names: ['owner'] },
  { what: 'him and that count', names: ['owner', 'basim'] },
])(
  'misses 10 once where a count at noon forgot who had sold, and that of the evening names $what',
  async ({ names }) => {
    const evening = await openShift({ by: 'anna', float: 100 })
    await nextMoment()
    const noon = await openShift({ by: 'basim', float: 100 })
    await nextMoment()
    await sell(5)
    await nextMoment()
    // Closed against the float alone and without naming anybody, so noon shows a surplus of 300.
    // The evening must still miss just 10, even when it names the noon count besides the owner.
    await closeShift(noon, 400, 100)
    await nextMoment()
    const sharedWith = names.map((name) => (name === 'owner' ? owner : name))
    const { expected = 0 } = {
      ...useDrawer.read({ ...(storedRow('shifts', evening) ?? aShift()), sharedWith }),
    }
    await closeShift(evening, 390, expected, { sharedWith })
    expect([noon, evening].map((id) => books().found(id))).toEqual([300, -10])

    // He can still be named for noon.
    expect(useStandIns.read(storedRow('shifts', noon) ?? aShift())).toMatchObject([
      { uid: owner, takings: 300 },
    ])
    // Naming him afterwards explains the 300 at noon without touching the evening's -10. Cash ends
    // at 300 sold less 10 lost.
    await correctShift(noon, { float: 100, counted: 400, sharedWith: [owner] })
    expect([noon, evening].map((id) => books().found(id))).toEqual([0, -10])
    expect(books().cash).toBe(290)
  },
)

it('misses nothing once it is said that he sold into another drawer than his own', async () => {
  const [own, other] = [
    await openShift({ by: owner, float: 100 }),
    await openShift({ by: 'basim', float: 100 }),
  ]
  await nextMoment()
  await sell(5)
  await nextMoment()
  await closeShift(other, 400, 400, { sharedWith: [owner] })
  await nextMoment()
  const open = storedRow('shifts', own) ?? aShift()
  // Only a shortage that fits what the other drawer has counted points to it: 300 does, 10 does
  // not.
  expect([-300, -10].map((found) => useCountedTwice.read(open, found)?.id)).toEqual([other, undefined])
  await closeShift(own, 100, 400)
  expect([own, other].map((id) => books().found(id))).toEqual([-300, 0])

  // Taking the name away says that these were two drawers. One is 300 short and the other 300 over
  // by the same sale, so the two cancel out and both end at 0.
  await correctShift(other, { float: 100, counted: 400, sharedWith: [] })
  expect([own, other].map((id) => books().found(id))).toEqual([0, 0])
  expect(books().cash).toBe(300)
})

// Anna's 8 include 5 that were gone before the second float of 95 was counted. Basim is 3 short by
// himself, and only those 3 are covered by her count; setting all 8 against them would give him a
// surplus of 5.
it('gives nobody back what was missing before he opened the same drawer', async () => {
  const first = await openShift({ by: 'anna', float: 100 })
  await nextMoment()
  const second = await openShift({ by: 'basim', float: 95 })
  await nextMoment()
  await closeShift(first, 92, 100)
  await nextMoment()
  const sharedWith = ['anna']
  const { expected = 0 } = { ...useDrawer.read({ ...(storedRow('shifts', second) ?? aShift()), sharedWith }) }
  await closeShift(second, 92, expected, { sharedWith })
  expect([first, second].map((id) => books().found(id))).toEqual([-8, 0])
})

it('misses nothing any more once it is said that somebody else has paid out of the drawer', async () => {
  const id = await openShift({ by: 'cashier', float: 600 })
  await nextMoment()
  await buy(300)
  await saveTransfer({ from: 'cash', to: 'bank', amount: 200, note: '' })
  // This he has in his pocket.
  await saveTransfer({ from: 'bank', to: 'cash', amount: 50, note: '' })
  await closeShift(id, 100, 600)
  // The books hold -300, -200 and +50, which is -450, and the unexplained shortage of 500 comes on
  // top. Once the owner is named, the 500 are what he paid out and only -450 remain.
  expect([books().found(id), books().cash]).toEqual([-500, -950])

  const [standIn] = useStandIns.read(storedRow('shifts', id) ?? aShift())
  if (!standIn) throw new Error('nobody else')
  expect(standIn).toMatchObject({ uid: owner, takings: 0, paidOut: 500 })
  // Far less than he has paid: only who may say whose drawer it was is asked.
  expect([false, true].map((mayLower) => mayHaveShared(standIn, -100, mayLower))).toEqual([false, true])
  await correctShift(id, { float: 600, counted: 100, sharedWith: [owner] })
  expect([books().found(id), books().cash]).toEqual([0, -450])
})

describe('what is remembered once the drawer was counted', () => {
  beforeEach(() =>
    jest.useFakeTimers({
      now: Date.UTC(2026, 4, 4, 18),
      doNotFake: ['setTimeout', 'clearTimeout', 'setImmediate', 'setInterval'],
    }),
  )
  afterEach(() => jest.useRealTimers())

  // Moves on from the current fake time, so several calls in one test add up.
  const afterHours = (hours: number) => jest.setSystemTime(Date.now() + hours * 3_600_000)
  const yesterday = () => addDays(isoDay(), -1)
  const spend = (amount: number) => saveExpense({ id: 'lunch', date: isoDay(), amount, method: 'cash' })
  // Nothing is paid on this invoice, so it moves no cash until a payment is added to it.
  const owe = (bouquets: number) => {
    const items = [anInvoiceLine({ productId: undefined, qty: bouquets, unitPrice: 60 })]
    return saveInvoice(anInvoiceInput({ id: 'owed', items }))
  }
  const sellAs = (bouquets: number, date: string) => {
    const paid = bouquets * 60
    const items = [anInvoiceLine({ productId: undefined, qty: bouquets, unitPrice: 60 })]
    return saveInvoice(anInvoiceInput({ id: 'late', date, items, initialPaid: paid, paidInAll: paid }))
  }

  // The drawer is counted first and the reason written later. What explains the difference must
  // not add to cash again. Of 300 too many, a sale of 180 written for yesterday leaves 120
  // unexplained; a sale of 60 the same evening is new money, so 300 stay and cash grows to 360.
  it.each([
    { what: 'a sale, the same evening', hours: 1, write: () => sellAs(5, isoDay()), counted: 300 },
    { what: 'an expense', hours: 1, write: () => spend(50), counted: -50 },
    {
      what: 'a sale of yesterday, in the morning',
      hours: 12,
      write: () => sellAs(5, yesterday()),
      counted: 300,
    },
    { what: 'a payment, in the morning', hours: 12, write: () => addPayment('owed', 300), counted: 300 },
    { what: 'a part of it', hours: 12, write: () => sellAs(3, yesterday()), counted: 300, found: 120 },
    { what: 'another sale', hours: 1, write: () => sellAs(1, isoDay()), counted: 300, found: 300, cash: 360 },
  ])('counts $what once', async ({ hours, write, counted, found = 0, cash = counted }) => {
    await owe(5)
    const closed = await shift(100, () => undefined, 100 + counted)
    expect(closed.found).toBe(counted)
    afterHours(hours)
    await write()
    expect(books().found(closed.id)).toBe(found)
    expect(books().cash).toBe(cash)
  })

  // The sale of 300 is written for yesterday while the next drawer is open. If that still holds
  // 400, the money was in the first drawer and explains its surplus. If it holds 700, the 300 came
  // in today, so the first surplus remains and cash reaches 600.
  it.each([
    { what: 'blames neither where its money was in the one before', counted: 400, found: [0, 0], cash: 300 },
    { what: 'takes it for new money where it holds that', counted: 700, found: [300, 0], cash: 600 },
  ])('$what, once the next drawer is open', async ({ counted, found, cash }) => {
    const first = await shift(100, () => undefined, 400)
    afterHours(14)
    const next = await shift(400, () => sellAs(5, yesterday()), counted)
    expect(next.found).toBe(0)
    expect([first, next].map(({ id }) => books().found(id))).toEqual(found)
    expect(books().cash).toBe(cash)
  })

  it('explains the drawer of a cashier by what the owner writes for him', async () => {
    const id = await openShift({ by: 'cashier', float: 100 })
    await nextMoment()
    await closeShift(id, 50, 100)
    afterHours(14)
    expect(useDrawersOffered.read(owner)).toEqual([{ openedBy: 'cashier', difference: -50 }])
    const own = storedRow('shifts', await openShift({ by: owner, float: 50 })) ?? aShift()
    await nextMoment()
    // `drawerOf` ties the expense to the cashier's closed drawer, although the owner has one open
    // himself. It explains the 50 missing there and must not lower his own.
    await saveExpense({ id: 'lunch', date: isoDay(), amount: 50, method: 'cash', drawerOf: 'cashier' })
    expect([books().found(id), books().cash]).toEqual([0, -50])
    // It is of yesterday's drawer, and neither of this one nor still to be explained.
    expect([useStandIns.read(own), useDrawersOffered.read(owner)]).toEqual([[], []])
  })

  // Returns a function, so that it can be handed to `shift` as its work. It replaces the last
  // stored payment, so nothing else may be paid between the wrong entry and this.
  const typeAnew = (amount: number) => async () => {
    await deletePayment(getData().payments?.at(-1)?.id ?? '')
    await addPayment('owed', amount)
  }
  // Typed as 50 but paid as 500, the first drawer is 450 over; the other way round it is 450
  // short. Replacing the payment moves the books by the same 450 the next day while the drawer
  // stays as it was, so neither shift may keep a difference.
  it.each([
    { typed: 50, paid: 500 },
    { typed: 500, paid: 50 },
  ])(
    'blames no drawer for $paid that were typed as $typed, and anew the next day',
    async ({ typed, paid }) => {
      await owe(10)
      const first = await shift(100, () => addPayment('owed', typed), 100 + paid)
      afterHours(14)
      const next = await shift(100 + paid, typeAnew(paid), 100 + paid)
      expect(next.found).toBe(0)
      expect([first, next].map(({ id }) => books().found(id))).toEqual([0, 0])
      expect(books().cash).toBe(paid)
    },
  )

  it('loses nothing where a sale was lowered beside it', async () => {
    await owe(10)
    await shift(0, () => sell(5), 300)
    afterHours(14)
    // The sale falls by 60 and 50 are really paid, so 300 becomes 290, but the payment is typed as
    // 500. Once it is typed right, the books must come to 240 + 50 and not lose the lowered 60 a
    // second time.
    const pay = async () => {
      await sell(4)
      await addPayment('owed', 500)
    }
    await shift(300, pay, 290)
    afterHours(24)
    await shift(290, typeAnew(50), 290)
    expect(books().cash).toBe(290)
  })

  const pay = (amount: number) => () => addPayment('owed', amount)

  it('still knows what was forgotten before another drawer that matched', async () => {
    await owe(10)
    await shift(100, () => undefined, 150)
    afterHours(24)
    // This drawer matches with the 50 already in its float. It must not hide the older surplus, or
    // the payment written afterwards would count as new money and cash would reach 100.
    await shift(150, () => undefined, 150)
    afterHours(14)
    await pay(50)()
    expect(books().cash).toBe(50)
    await shift(150, () => undefined, 150)
    expect(books().cash).toBe(50)
  })

  it('sorts out what was forgotten on two evenings running', async () => {
    await owe(10)
    await shift(100, () => undefined, 140)
    afterHours(24)
    // The 40 written here were already in the float of 140, so the 50 above it are a second
    // forgotten sum. The payment an hour later explains those, and 40 + 50 remain.
    await shift(140, pay(40), 190)
    afterHours(1)
    await pay(50)()
    expect(books().cash).toBe(90)
  })

  it('leaves a surplus as it is once the next drawer begins with the new money beside it', async () => {
    const { id } = await shift(100, () => undefined, 280)
    afterHours(1)
    await sellAs(3, isoDay())
    afterHours(14)
    // The float of 460 holds the surplus of 180 and another 180 from the sale. The equal amounts
    // must therefore not be taken for the same money.
    await shift(460, () => undefined, 460)
    expect([books().found(id), books().cash]).toEqual([180, 360])
  })

  it('sorts out two evenings of which one is corrected only then', async () => {
    const first = await shift(100, () => sell(1), 110)
    afterHours(14)
    const spendAndSell = async () => {
      await spend(50)
      await sellAs(1, isoDay())
    }
    // The sale was typed twice, and the expense is of yesterday.
    const next = await shift(110, spendAndSell, 110)
    // The first evening should hold 160 and holds 110. On the second, -50 and +60 ask for 120
    // where 110 are. Without the doubled sale, the expense accounts for the first 50 and nothing
    // is missing on either: 60 - 50 leaves 10.
    expect([first.found, next.found]).toEqual([-50, -10])
    afterHours(14)
    await deleteInvoice('late')
    expect([first, next].map(({ id }) => books().found(id))).toEqual([0, 0])
    expect(books().cash).toBe(10)
  })
})
