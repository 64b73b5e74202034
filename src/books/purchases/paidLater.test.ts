/** What a stored bill is paid by an edit leaves the drawer of today, and no drawer that was counted long ago. */
import { trashDoc } from '@/books/frame/writeTrash'
import { nextMoment } from '@/books/testing/nextMoment'
import { closeShift, openShift } from '@/books/till/shifts'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import type { Purchase } from '@/core/purchases/purchase'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { drawerCount, shiftCount } from '@/core/till/drawer'
import { type TrashItem, trashId } from '@/core/trash/trashItem'
import { addDays, isoDay } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { readNearestDoc } from '@/store/live/reads'
import { getData, storedRow } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { continueAs, continueAsUser, openTestBusiness, takeRefusedWrites } from '@/store/testing/testBusiness'
import { keptJournal } from '@/store/views/kept/journal'
import { requireShopUid, requireUid } from '@/store/writes/paths'
import { deletePurchase } from './deletePurchase'
import { savePurchaseReturn } from './purchaseReturns'
import { savePurchase } from './savePurchase'

/**
 * Three days back, so that money paid with the bill and money paid by an edit of today fall on
 * different days and can be counted apart.
 */
const date = addDays(isoDay(), -3)
/**
 * Extras come on top of goods worth 10,000 and are not part of `paid`. A bill paid 1,000 with
 * customs of 500 therefore takes 1,500 out of the cash.
 */
const customs = (amount: number) => ({
  extras: [{ label: 'جمارك', amount, rate: 1 }],
  extrasTotal: amount,
  total: 10_000 + amount,
})
/**
 * The goods cost 2,000 in the foreign currency, which at a rate of 5 gives the 10,000 of
 * `goodsTotal`. The helpers below restate these same 2,000 at other rates, so the figures must
 * change together.
 */
const inDollars = { currency: 'USD', rate: 5, goodsTotal: 10_000, owedForeign: 2_000 }
/**
 * The foreign amounts stay and the amounts in the books follow the rate. At 4.875 the goods come
 * to 9,750, and 667 paid is 3,251.625, which rounds to 3,252.
 */
const atRate = (rate: number, paidForeign: number) => ({
  ...{ rate, goodsTotal: 2_000 * rate, total: 2_000 * rate },
  ...{ paidForeign, paid: Math.round(paidForeign * rate) },
})
/**
 * The freight of 100 is itself in the bill's currency, so it moves with the rate: 500 at 5, 600 at
 * 6. Where it is combined with `atRate` it has to be spread last, because both set `total` and the
 * one of `atRate` leaves the freight out.
 */
const freight = (rate: number) => ({
  extras: [{ label: 'شحن', amount: 100, rate }],
  extrasTotal: 100 * rate,
  total: 2_100 * rate,
})

/**
 * In each row `before` and `today` add up to what the bill has paid in the end, extras included.
 * An edit may shift money between the two, but none may get lost or be counted twice.
 */
type Case = {
  readonly what: string
  /**
   * Laid over the fixture's bill, which is in the database before the shift opens. What it pays
   * therefore belongs to `before`.
   */
  readonly bill?: Partial<Purchase>
  /** One after the other. */
  readonly edits: readonly Partial<Purchase>[]
  /**
   * What left the drawer on the bill's own day. A correction of the first payment lands here:
   * 3,000 raised to 4,000 and then lowered to 2,000 uses up the later 1,000 first, then takes
   * 1,000 off the first part, which leaves 2,000 here and 0 today.
   */
  readonly before: number
  /**
   * What the shift opened for the test has paid out. A bill paid 3,000, then 9,000, then 5,000
   * ends with 2,000 here: lowering it shrinks the later payment and leaves the first 3,000 alone.
   */
  readonly today: number
}

// biome-ignore format: a table reads better in rows
const CASES: readonly Case[] = [
  { what: 'is paid a part', edits: [{ paid: 1_000 }], before: 0, today: 1_000 },
  { what: 'is paid a part, and customs', edits: [{ paid: 1_000, ...customs(500) }], before: 0, today: 1_500 },
  { what: 'is paid more', bill: { paid: 3_000, ...customs(500) }, edits: [{ paid: 4_000 }], before: 3_500, today: 1_000 },
  { what: 'was paid too much in it', bill: { paid: 3_000 }, edits: [{ paid: 9_000 }, { paid: 5_000 }], before: 3_000, today: 2_000 },
  { what: 'had been paid less than was typed', bill: { paid: 3_000 }, edits: [{ paid: 4_000 }, { paid: 2_000 }], before: 2_000, today: 0 },
  { what: 'is given to another supplier', bill: { paid: 3_000 }, edits: [{ paid: 4_000 }, { supplierId: 'another' }], before: 3_000, today: 1_000 },
  { what: 'was bought without an account', edits: [{ paid: 1_000 }, { supplierId: undefined, paid: 10_000 }], before: 9_000, today: 1_000 },
  { what: 'has customs, and no account', bill: { supplierId: undefined, paid: 10_000 }, edits: [customs(500)], before: 10_000, today: 500 },
  { what: 'was changed at another rate', bill: { ...inDollars, paid: 5_000, paidForeign: 1_000 }, edits: [{ rate: 6, paid: 6_000 }], before: 6_000, today: 0 },
  { what: 'was paid later, at another rate', bill: inDollars, edits: [{ paid: 5_000, paidForeign: 1_000 }, atRate(6, 1_000)], before: 0, today: 6_000 },
  { what: 'was paid in part later, at another rate', bill: { ...inDollars, paid: 5_000, paidForeign: 1_000 }, edits: [{ paid: 10_000, paidForeign: 2_000 }, atRate(4, 2_000)], before: 4_000, today: 4_000 },
  { what: 'was paid twice later, at a rate that leaves a part of a thousandth', bill: inDollars, edits: [{ paid: 1_665, paidForeign: 333 }, { paid: 3_335, paidForeign: 667 }, atRate(4.875, 667)], before: 0, today: 3_252 },
  { what: 'has freight in its currency, at another rate', bill: inDollars, edits: [freight(5), { ...atRate(6, 0), ...freight(6) }], before: 0, today: 600 },
  { what: 'was in another currency', bill: { paid: 1_000 }, edits: [{ ...inDollars, paid: 5_000, paidForeign: 1_000 }], before: 5_000, today: 0 },
]

it.each(CASES)('counts what left the drawers where a bill $what', async ({ bill, edits, before, today }) => {
  await openTestBusiness({ purchases: [aPurchase({ date, method: 'cash', ...bill })] })
  // Opened once the bill is stored and before the first edit, so that of all the payments just
  // those made by the edits can count in this shift.
  const shiftId = await openShift({ by: requireUid(), float: 50_000 })
  // Every edit builds on the bill as the one before it left it. Spread over the first bill
  // instead, it would drop the record of what was paid in between.
  for (const edit of edits) await savePurchase({ ...storedPurchase(), ...edit })

  const [shift] = getData().shifts ?? []
  const journal = keptJournal(getData())
  expect(shift?.id).toBe(shiftId)
  expect(shift && shiftCount(journal, [shift], shift).paidOut).toBe(today)
  // The bill's day is counted without a shift, as none was open then.
  expect(drawerCount(journal, 0, '2000', date).paidOut).toBe(before)
  const { paid, extrasTotal, goodsTotal, supplierId } = storedPurchase()
  const balances = balancesOf(journalOfLedger(getData()))
  // Extras leave the cash as well as `paid`, whatever day each part is booked on.
  expect(balances.get('cash')).toBe(-paid - extrasTotal)
  // What is still owed stands as a negative balance: goods of 10,000 with 5,000 paid give -5,000.
  // Extras are not owed to the supplier, and a bill without one leaves nothing payable.
  expect(balances.get('payable') ?? 0).toBe(supplierId ? paid - goodsTotal : 0)
})

/**
 * An edit that names a method along with a higher `paid` settles the added part that way. One that
 * names just a method puts the first part right, or, where nothing was paid at once, the later
 * payment.
 */
const [inCash, byBank] = [{ method: 'cash' }, { method: 'bank' }]

// biome-ignore format: a table reads better in rows
it.each([
  { what: 'the rest another way than its first part', bill: { ...byBank, paid: 3_000 }, edits: [{ ...inCash, paid: 10_000 }], cash: 7_000, bank: 3_000 },
  { what: 'so, and its first part is put right', bill: { ...byBank, paid: 3_000 }, edits: [{ ...inCash, paid: 9_000 }, inCash], cash: 9_000, bank: 0 },
  { what: 'nothing at once, and its first part is put right', bill: inCash, edits: [{ ...inCash, paid: 9_000 }, byBank], cash: 0, bank: 9_000 },
  { what: 'by bank in the end, after a slip in the porter’s money', bill: { ...inCash, paid: 2_000 }, edits: [customs(5_000), { ...byBank, paid: 10_000 }, customs(500)], cash: 2_500, bank: 8_000 },
  { what: 'by bank, once the porter’s cash proves a slip', bill: { ...inCash, ...customs(500) }, edits: [{ ...byBank, paid: 9_000 }, customs(0)], cash: 0, bank: 9_000 },
  { what: 'so, and that is put right as well', bill: { ...inCash, ...customs(500) }, edits: [{ ...byBank, paid: 9_000 }, customs(0), inCash], cash: 9_000, bank: 0 },
])('remembers how each part was paid of a bill that is paid $what', async ({ bill, edits, cash, bank }) => {
  await openTestBusiness({ purchases: [aPurchase({ date, ...bill })] })
  for (const edit of edits) await savePurchase({ ...storedPurchase(), ...edit })
  const balances = balancesOf(journalOfLedger(getData()))
  // An account without entries counts as 0. `-cash || 0` turns the -0 that comes of negating 0
  // into a plain 0, since `toEqual` tells the two apart.
  expect([balances.get('cash') ?? 0, balances.get('bank') ?? 0]).toEqual([-cash || 0, -bank || 0])
})

// biome-ignore format: a table reads better in rows
it.each([
  { what: 'nothing', bill: { paid: 0 }, anew: { supplierId: 'other', paid: 4_000 }, before: 0, today: 4_000 },
  { what: 'nothing, by a bill without a supplier', bill: { paid: 0 }, anew: { supplierId: undefined, paid: 10_000 }, before: 0, today: 10_000 },
  { what: 'a part', bill: { paid: 3_000 }, anew: { paid: 4_000 }, before: 3_000, today: 1_000 },
  { what: 'as much', bill: { paid: 3_000 }, anew: { paid: 3_000 }, before: 3_000, today: 0 },
  { what: 'all of it, without a supplier', bill: { supplierId: undefined, paid: 10_000 }, anew: { supplierId: undefined, goodsTotal: 12_000, total: 12_000, paid: 12_000 }, before: 10_000, today: 2_000 },
  { what: 'by bank', bill: { ...byBank, paid: 3_000 }, anew: { paid: 4_000 }, before: 0, today: 4_000 },
  { what: 'a part, and some went back', sentBack: 1, bill: { paid: 3_000 }, anew: { paid: 4_000 }, before: 3_000, today: 1_000 },
  { what: 'a part, before the drawer was counted', isSlip: true, bill: { paid: 3_000 }, anew: { paid: 4_000 }, before: 0, today: 4_000 },
  { what: 'all, before the drawer was counted', isSlip: true, bill: { supplierId: undefined, paid: 10_000 }, anew: { supplierId: undefined, paid: 10_000 }, before: 0, today: 10_000 },
])('takes from the drawer of now what a bill pays beyond a deleted one that had paid $what', async ({ isSlip, sentBack, bill, anew, before, today }) => {
  await openTestBusiness({ catalog: [aProduct({ stock: 20 })], suppliers: [aSupplier({ id: 'supplier' })] })
  const typed = aPurchase({ date: isoDay(), method: 'cash', serial: undefined })
  const first = await openShift({ by: requireUid(), float: 50_000 })
  await savePurchase({ ...typed, ...bill })
  await nextMoment()
  // Goods sent back do not change what the bill had paid: this row expects the same 3,000 and
  // 1,000 as the one without a return.
  if (sentBack) {
    const items = [aPurchaseItem({ ...typed.items[0], qty: sentBack })]
    await savePurchaseReturn({ date: isoDay(), supplierId: typed.supplierId ?? '', items })
  }
  await nextMoment()
  // Deleted while the first drawer is still open, the bill gives its cash back before the count.
  // Nothing is left to set against the new bill, which then pays its full 4,000 today.
  if (isSlip) await deletePurchase(typed.id)
  await nextMoment()
  // Counted at just what it should hold, for example 47,000 after 3,000 was paid. From here on its
  // figure must stand, whatever happens to the bill.
  await closeShift(first, 50_000 - before, 50_000 - before)
  // After a slip the bill is already gone, and this second deletion must change nothing.
  await deletePurchase(typed.id)
  await openShift({ by: requireUid(), float: 50_000 })
  await nextMoment()
  // Typed anew, the bill has another id, so it has to be matched with the deleted one by something
  // else. Of its 4,000, the 3,000 already paid stay in the counted drawer and 1,000 leaves the
  // open one.
  await savePurchase({ ...typed, id: 'anew', ...anew })

  const { shifts = [] } = getData()
  const journal = keptJournal(getData())
  // Picks the first shift and then the other one by id, so the order in which they are stored does
  // not matter.
  const [old, open] = [true, false].map((isFirst) => shifts.find(({ id }) => (id === first) === isFirst))
  const paidOut = [old, open].map((shift) => shift && shiftCount(journal, shifts, shift).paidOut)
  expect(paidOut).toEqual([before, today])
})

it('leaves the drawer of whoever pays it, or the one that he names', async () => {
  await openTestBusiness({ purchases: [aPurchase({ date, paid: 1_000, drawerOf: 'khaled' })] })
  const { uid: cashier } = await continueAs('cashier')
  // With no drawer named, the added 2,000 leave the drawer of the cashier who saves. The 1,000
  // paid before stay with the drawer named on the bill.
  await savePurchase({ ...storedPurchase(), drawerOf: undefined, paid: 3_000 })
  expect(await takeRefusedWrites()).toEqual([])
  await continueAsUser()
  await savePurchase({ ...storedPurchase(), drawerOf: 'huda', paid: 7_000 })

  // No day is given, because the first 1,000 belong to the bill's day and the rest to today.
  const paidOut = (uid: string) => drawerCount(keptJournal(getData()), 0, '2000', undefined, uid).paidOut
  expect(['khaled', cashier, 'huda'].map(paidOut)).toEqual([1_000, 2_000, 4_000])
})

it.each([
  { whose: 'his own payment', isHis: true, later: 6_000 },
  { whose: "the owner's, which stays as it is", isHis: false, later: 5_000 },
])('lets a cashier put the rate of a bill right that was paid later by $whose', async ({ isHis, later }) => {
  await openTestBusiness({ purchases: [aPurchase({ date, ...inDollars })] })
  // A function, so that the payment belongs to whoever is signed in when it is called. The test
  // calls it before or after the change to the cashier.
  const pay = () => savePurchase({ ...storedPurchase(), paid: 5_000, paidForeign: 1_000 })
  if (!isHis) await pay()
  await continueAs('cashier', { grants: { seeCost: true } })
  if (isHis) await pay()
  await savePurchase({ ...storedPurchase(), ...atRate(6, 1_000) })
  expect(await takeRefusedWrites()).toEqual([])
  // `paid` becomes 1,000 at 6 in both cases. The cashier's own later payment is restated to 6,000,
  // while the owner's entry keeps its 5,000 and no second entry appears for the difference.
  expect(storedPurchase()).toMatchObject({ paid: 6_000, paidLater: [{ amount: later }] })
})

it('lets a cashier take back and bring back his bill, on which the owner has paid, without a line and twice', async () => {
  await openTestBusiness({ catalog: [aProduct({ stock: 20 })] })
  const { uid: cashier } = await continueAs('cashier', { grants: { seeCost: true } })
  await savePurchase(aPurchase({ date, method: 'cash', paid: 1_000 }))
  await continueAsUser()
  await savePurchase({ ...storedPurchase(), drawerOf: 'khaled' })
  await savePurchase({ ...storedPurchase(), paid: 3_000 })

  await continueAsUser(cashier)
  // Taken before the deletion, to compare with at the end. The two fields left out change with
  // each write.
  const { updatedAt: _, updatedByName: __, ...stood } = storedPurchase()
  // Out of reach of the database, the deletions and restorations pile up, and it judges them once
  // the line is back. Refused writes can therefore be asked for only after that.
  await setDatabaseLine({ state: 'unreachable' })
  for (let time = 0; time < 2; time++) {
    await deletePurchase(stood.id)
    const item = await readNearestDoc(trashDoc(requireShopUid(), trashId('purchase', stood.id)))
    const { done } = await restoreTrash([item?.data() as TrashItem], getCapabilities())
    expect(done).toHaveLength(1)
  }
  await setDatabaseLine({ state: 'reachable' })
  expect(await takeRefusedWrites()).toEqual([])
  // `updatedBy` must come after `stood`, which still carries the owner's from his last edit.
  expect(storedPurchase()).toMatchObject({ ...stood, drawerOf: 'khaled', updatedBy: cashier })
})

it('keeps what the owner has paid of a bill that a cashier types anew', async () => {
  await openTestBusiness({ catalog: [aProduct({ stock: 20 })] })
  const { uid: cashier } = await continueAs('cashier', { grants: { seeCost: true } })
  const typed = aPurchase({ date: isoDay(), method: 'cash', serial: undefined, paid: 1_000 })
  const shiftId = await openShift({ by: cashier, float: 50_000 })
  await savePurchase(typed)
  await nextMoment()
  await closeShift(shiftId, 49_000, 49_000)
  await continueAsUser()
  await savePurchase({ ...storedPurchase(), paid: 3_000 })
  // Read now, because the bill is gone after the deletion.
  const { paidLater } = storedPurchase()

  await continueAsUser(cashier)
  await deletePurchase(typed.id)
  await savePurchase({ ...typed, id: 'anew', supplierId: 'another', paid: 3_000 })
  expect(await takeRefusedWrites()).toEqual([])
  // Without this check, a missing `paidLater` on both bills would pass the comparison below.
  expect(paidLater).toHaveLength(1)
  expect(storedRow('purchases', 'anew')).toMatchObject({ paidLater })
})

it.each(['counted', 'open'])(
  "leaves the cash of a cashier's %s drawer where the owner types his bill anew",
  async (drawer) => {
    await openTestBusiness({ catalog: [aProduct({ stock: 20 })] })
    const owner = requireUid()
    await openShift({ by: owner, float: 50_000 })
    const { uid: cashier } = await continueAs('cashier', { grants: { seeCost: true } })
    const typed = aPurchase({ date: isoDay(), method: 'cash', serial: undefined, paid: 3_000 })
    const shiftId = await openShift({ by: cashier, float: 50_000 })
    await nextMoment()
    await savePurchase(typed)
    await nextMoment()
    if (drawer === 'counted') await closeShift(shiftId, 47_000, 47_000)
    await continueAsUser()
    await deletePurchase(typed.id)
    // The owner's drawer pays just the 1,000 beyond what the cashier had paid. His 3,000 stay
    // where they were, even if his drawer is still open and could take them back.
    await savePurchase({ ...typed, id: 'anew', supplierId: 'another', paid: 4_000 })

    expect([cashier, owner].map(paidOutOf)).toEqual([3_000, 1_000])
  },
)

it("takes cash back into a cashier's open drawer that the owner had named by mistake, once he types the bill anew", async () => {
  await openTestBusiness({ catalog: [aProduct({ stock: 20 })] })
  const owner = requireUid()
  const { uid: cashier } = await continueAs('cashier')
  await openShift({ by: cashier, float: 50_000 })
  await continueAsUser()
  await openShift({ by: owner, float: 50_000 })
  await nextMoment()
  const typed = aPurchase({ date: isoDay(), method: 'cash', serial: undefined, paid: 3_000 })
  await savePurchase({ ...typed, drawerOf: cashier })
  await deletePurchase(typed.id)
  // Without `drawerOf` the bill is paid from the owner's own drawer. Unlike in the test above, the
  // cashier had not paid the deleted bill himself, so its 3,000 return to his open drawer.
  await savePurchase({ ...typed, id: 'anew' })
  expect([cashier, owner].map(paidOutOf)).toEqual([0, 3_000])
})

/**
 * Takes the first shift that this user opened, so a test should open one for each person. Without
 * a shift the result is undefined, which no expected amount matches.
 */
function paidOutOf(uid: string) {
  const { shifts = [] } = getData()
  const shift = shifts.find(({ openedBy }) => openedBy === uid)
  return shift && shiftCount(keptJournal(getData()), shifts, shift).paidOut
}

/**
 * Finds the bill under the fixture's id, not one typed as `anew`. It throws because spreading
 * undefined would quietly save a bill made of nothing but the edit.
 */
function storedPurchase(): Purchase {
  const purchase = storedRow('purchases', 'purchase')
  if (!purchase) throw new Error('The purchase is gone.')
  return purchase
}
