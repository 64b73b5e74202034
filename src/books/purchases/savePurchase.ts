/**
 * Saving a supplier's bill for goods, with the numbers of the devices among them. Totals, landed costs and what was
 * paid are the caller's, and are stored as given.
 */

import type { NewProducts } from '@/books/catalogue/newProducts'
import { haveArrived, refuseUntilArrived, refuseUntilMovesArrive } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { currentSeriesField, nextSerial } from '@/books/frame/numbering'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { putWhole } from '@/books/frame/putEdited'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { putSupplierBack, supplierIdFor } from '@/books/parties/suppliers'
import { cameBackProblem } from '@/books/projects/siteIssues'
import { tellCountsOfNow } from '@/books/stock/acrossPhones'
import { countedSince, followBills, goodsOfShelf } from '@/books/stock/firstBills'
import { withProductsNow } from '@/books/stock/mergedGoods'
import { correctionsApart, mergesToUndo } from '@/books/stock/mergesToUndo'
import { mistypedCostsAfter } from '@/books/stock/mistypedCosts'
import { postMoves } from '@/books/stock/postMoves'
import { plannedUnits, receiptsProblem, type UnitReceipt } from '@/books/stock/serialUnits'
import { keepAsFound } from '@/books/stock/settleCounts'
import { areShort, isAsStored, putLateSoldCosts, putSoldCosts } from '@/books/stock/soldCosts'
import { withToldCosts } from '@/books/stock/toldCosts'
import { passFirstCostsOn } from '@/books/stock/uncountedGoods'
import { keepFirstCounts } from '@/books/stock/unseenGoods'
import { isOfUnitNow } from '@/core/catalogue/pieceOrPack'
import { bankFor } from '@/core/money/paymentMethods'
import { supplierRecord } from '@/core/parties/parties'
import { type PaidBill, paymentsAfter } from '@/core/purchases/paidLater'
import { isPurchaseChanged, type Purchase, type PurchaseItem } from '@/core/purchases/purchase'
import { sentBackInUnitProblem, wentToAnother } from '@/core/purchases/returnsAtRate'
import { cleanReference } from '@/core/records/fieldCleaners'
import { NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { foundInOldUnitProblem } from '@/core/stock/foundGoods'
import { typedAgain } from '@/core/stock/merge/mergedLine'
import { linesWithTimes, unitsTrulyOn } from '@/core/stock/recounts'
import { isToldCost, type StockMove } from '@/core/stock/stockMove'
import { belowNumberedProblem } from '@/core/stock/unitStates'
import { isoDay, isoTime } from '@/core/values/days'
import { changedElsewhere, LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { serverTime } from '@/store/sync/serverClock'
import { getCapabilities } from '@/store/team/capabilities'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { putBilledCosts } from './billedCosts'
import { deliveryOf, filingOf, type PurchaseDelivery, plannedIssueOf } from './delivery'
import { firstBilled, numberedUncounted } from './firstCounts'
import { plannedGoods, putGoods, withTheirBatches } from './goods'
import { returnsFollowing } from './purchaseReturns'
import { billTypedAnew } from './typedAnew'

/** An edit keeps `supplierRef`, `projectId`, `bankAccountId` and the delivery unless it names them. */
export type PurchaseInput = Omit<Purchase, 'id'> & {
  readonly id?: RecordId
  /** Counts only for a purchase that is filed under a project. */
  readonly delivery?: PurchaseDelivery
  /** The stored purchase as the form found it. One that was changed or deleted since is not overwritten. */
  readonly opened?: Purchase
  /** The supplier is new: his account is opened together with the purchase. */
  readonly isNewSupplier?: boolean
  /** The devices whose numbers were typed on it. */
  readonly received?: readonly Pick<UnitReceipt, 'productId' | 'entries'>[]
  /** Goods that were typed on it and become products. Its items name them by their ids already. */
  readonly newProducts?: NewProducts
  /** Of the products that await their first bill, those that nobody is to count. */
  readonly uncounted?: readonly RecordId[]
  readonly keepsDinars?: PaidBill['keepsDinars']
}

export async function savePurchase(given: PurchaseInput): Promise<RecordId> {
  // First what sales have yet to learn of an earlier correction, or goods that came back would miss it.
  if (storedRow('purchases', given.id ?? '')?.soldCosts) await putLateSoldCosts()
  const { newProducts, ...typed } = given
  return inTurn(async () => {
    await passFirstCostsOn()
    const input = withProductsNow(typed)
    const coming = newProducts?.coming() ?? NO_ROWS
    const billed = newProducts ? firstBilled(input) : NO_ROWS
    const counted = newProducts ? [...numberedUncounted(input), ...billed] : NO_ROWS
    if (coming.length > 0 || counted.length > 0) {
      // Goods move only onto a stored product that is counted. A purchase that is refused must leave none behind.
      await plannedPurchase(input, coming)
      const makeNew = await newProducts?.planned(counted)
      const begun = billed.flatMap(({ id = '' }) => goodsOfShelf(id))
      const written = countedSince(input.date, begun)
      await together((writes) => {
        makeNew?.(writes)
        if (written.length > 0) postMoves(writes, { written, isLate: true })
      })
    }
    const { items = NO_ROWS } = storedRow('purchases', input.id ?? '') ?? {}
    const { id, write } = await plannedPurchase(input)
    await together((writes) => {
      write(writes)
      afterwards(writes, () => followBills([...items, ...input.items]))
    })
    return id
  })
}

/** All that may refuse the purchase has been asked when it is given back. `coming` are products that it will find stored. */
async function plannedPurchase(
  given: Omit<PurchaseInput, 'newProducts'>,
  coming: ReturnType<NewProducts['coming']> = NO_ROWS,
) {
  const { delivery: chosen, opened, isNewSupplier, received = NO_ROWS, ...rest } = given
  const { uncounted: _, keepsDinars, ...typed } = rest
  requireUid()
  const id = typed.id || newId()
  const input = withProductsNow(isNewSupplier ? onItsAccount(typed) : typed)
  const found = storedRow('purchases', id)
  const stored = found && withProductsNow(found)
  await assertPeriodOpen(input.date, stored?.date)
  refuseUntilArrived(['catalog'], 'لم تكتمل قراءة الأصناف على هذا الجهاز بعد. حاول بعد لحظة.')
  if (opened && !stored) throw new LedgerRefusal('فاتورة الشراء هذه غير موجودة.')
  if (opened && stored && isPurchaseChanged(withProductsNow(opened), stored)) throw changedElsewhere()
  if (stored) refuseUntilMovesArrive('batches', 'siteIssues', 'invoices', 'purchases', 'purchaseReturns')
  if (received.length > 0) refuseUntilMovesArrive('serialUnits')

  const mayFollow = !stored && haveArrived('stockMoves', 'invoices')
  const deleted = mayFollow ? billTypedAnew(input) : undefined
  const corrected = stored ?? (deleted?.createdAt ? deleted : undefined)
  const merges = corrected
    ? await mergesToUndo(corrected.createdAt, [...input.items, ...(stored?.items ?? NO_ROWS)])
    : NO_ROWS
  const delivery = chosen ?? deliveryOf(stored)
  const known = [stored, input].find((purchase) => purchase?.serial)
  const serial = known ? undefined : await nextSerial('nextPurchaseNumber')
  const createdAt = corrected?.createdAt ?? isoTime()
  const items = itemsAsStored(input.items, { id, createdAt, items: stored?.items ?? NO_ROWS })
  refuseIf(foundInOldUnitProblem(items, getData().stockMoves))
  const bankAccountId = accountPaidFrom(input, stored)
  const isTypedAnew = deleted !== undefined
  // Where one that is typed anew names a drawer, all of it leaves that.
  const { drawerOf = deleted?.paidBefore?.drawerOf } = input
  const paidBefore = stored ?? (deleted?.paidBefore && { ...deleted.paidBefore, drawerOf })
  const purchase: Purchase = withoutAbsent({
    ...input,
    ...filingOf('projectId' in input ? input.projectId : stored?.projectId, delivery),
    id,
    serial: known?.serial ?? serial?.value,
    series: known ? known.series : currentSeriesField().series,
    supplierRef: 'supplierRef' in input ? cleanReference(input.supplierRef) : stored?.supplierRef,
    items: withTheirBatches(id, items),
    bankAccountId,
    createdAt,
    createdBy: stored?.createdBy,
    createdByName: stored?.createdByName,
    soldCosts: undefined,
    hadTold: stored?.hadTold,
    inPlaceOf: stored?.inPlaceOf ?? deleted?.id,
    ...(paidBefore &&
      paymentsAfter(
        paidBefore,
        { ...input, bankAccountId, isTypedAnew, keepsDinars },
        { at: isoTime(), by: requireUid(), adjustsAccounts: getCapabilities().adjustAccounts },
      )),
  })

  const receipts = withProductsNow({ items: received }).items.map((receipt) => ({ ...receipt, purchase }))
  refuseIf(receiptsProblem(receipts, coming))
  refuseIf(stored && belowNumberedProblem(stored, purchase, getData()))
  if (stored?.supplierId && !purchase.supplierId) refuseIf(sentBackProblem(purchase))
  if (stored) {
    const { decimals } = await getSettings()
    refuseIf(sentBackInUnitProblem([stored, purchase], getData(), decimals))
  }
  const goods = plannedGoods(purchase)
  // Goods stay on the site of a project that was deleted since.
  const leftOn = stored?.projectId ? undefined : goods.goneIssues[0]?.projectId
  const sent = { ...purchase, projectId: purchase.projectId ?? leftOn }
  const issue = delivery === 'site' ? plannedIssueOf(sent, withToldCosts(goods)) : undefined
  refuseIf(cameBackProblem(goods.goneIssues, issue))
  const written = [...goods.written, ...(issue?.moves ?? NO_ROWS)]
  const returns = await returnsFollowing({
    before: stored,
    after: purchase,
    inPlaceOf: deleted?.id,
  })
  const isLate = mayFollow && !corrected && (isTypedLate(purchase) || tellsFirstCosts(written))
  const movesOthers = Boolean(issue) || goods.goneIssues.length > 0 || returns.removed.length > 0
  const keepsCosts = !movesOthers && leavesGoods(stored, purchase, written)
  const change =
    (corrected && !keepsCosts) || isLate
      ? { removed: [...goods.removed, ...returns.removed], written: [...written, ...returns.written] }
      : { removed: NO_ROWS, written: NO_ROWS }
  const { corrections, following, soldCosts, problem } = correctionsApart(change, merges)
  refuseIf(problem, 'merged_since')
  const mistypedCosts = mistypedCostsAfter(stored, corrections)
  return {
    id,
    write(writes: WriteBatch) {
      // Its figures belong together. Another phone may have added these since.
      const cleared = {
        extras: undefined,
        paidForeign: undefined,
        paidLater: undefined,
        extrasLater: undefined,
      }
      putWhole(writes, 'purchases', { ...cleared, ...withoutAbsent({ ...purchase, mistypedCosts }) }, found)
      serial?.take(writes)
      if (isNewSupplier) putNewSupplier(writes, purchase)
      for (const unit of receipts.flatMap(plannedUnits)) batchPut(writes, 'serialUnits', unit)
      putGoods(writes, { ...goods, keepsCosts, following: [...following, ...returns.written] }, issue)
      returns.write(writes)
      const [before, after] = [{ purchases: stored && [stored] }, { purchases: [purchase] }]
      if (stored) keepFirstCounts(writes, { before, after, moves: goods.removed })
      // Its goods may only be sent on to a site now.
      if (stored && issue) tellCountsOfNow(writes)
      putSoldCosts(writes, id, soldCosts)
      putBilledCosts(writes)
      keepAsFound(writes)
    },
  }
}

/** The lines of a bill that is put right, each in the unit that it speaks of. */
export function itemsAsStored(
  items: readonly PurchaseItem[],
  stored: Pick<Purchase, 'id' | 'createdAt' | 'items'>,
): readonly PurchaseItem[] {
  const moves = getData().stockMoves
  // Kilos may have been typed while sacks were counted, and are typed anew as kilos.
  const isOfToday = ({ productId = '', landedUnitCost }: PurchaseItem, stood: PurchaseItem) =>
    isOfUnitNow(landedUnitCost, unitsTrulyOn(stored, stood, moves), storedRow('catalog', productId))
  return linesWithTimes(typedAgain(items, stored.items), stored, {
    costOf: ({ unitCost }) => unitCost,
    isAsTyped: (item, stood) =>
      item.qty === stood.qty &&
      (item.addedAt === stood.addedAt || (item.unitCost === stood.unitCost && !isOfToday(item, stood))),
    moves,
    now: serverTime(),
  })
}

/** Whether a save only changes something else of a bill. What has gone out since has its cost, and asks for no other. */
const leavesGoods = (stored: Purchase | undefined, { date, items }: Purchase, moves: readonly StockMove[]) =>
  stored?.date === date && isEqual(stored.items, items) && moves.every(isAsStored)

/**
 * What has gone out since the day of such a bill follows its cost, as if it had been typed then, and so does what was sold
 * before there was any.
 */
const isTypedLate = ({ date, items }: Purchase): boolean =>
  date < isoDay() || areShort(items) || items.some(({ foundAt }) => foundAt)

/** What was baked before anybody knew the cost of these goods follows as well. */
const tellsFirstCosts = (written: readonly StockMove[]): boolean =>
  withToldCosts({ removed: NO_ROWS, written }).written.some(isToldCost)

/** Nobody would owe what went back of a bill without a supplier. */
function sentBackProblem(purchase: Purchase): string | null {
  const sentBack = getData().purchaseReturns?.find((each) => wentToAnother(each, purchase))
  if (!sentBack) return null
  const { supplierName: name } = sentBack
  return `رجعت بضاعة من هذه الفاتورة إلى ${name}، فلا تُحفظ بدون مورّد. اختر من أخذها، أو احذف الراجع أولًا من صفحة ${name}.`
}

function onItsAccount<Bill extends Pick<Purchase, 'supplierId' | 'supplierName'>>(bill: Bill): Bill {
  const { supplierId, supplierName: name = '' } = bill
  return supplierId ? { ...bill, supplierId: supplierIdFor(supplierId, { name }) } : bill
}

/** Opens the account of a supplier whom the books don't have. */
export function putNewSupplier(writes: WriteBatch, { supplierId, supplierName = '' }: Purchase): void {
  if (!supplierId || storedRow('suppliers', supplierId)) return
  putSupplierBack(writes, supplierRecord(supplierId, { name: supplierName }, undefined, isoTime()))
}

/** The stored account holds only for as long as the method does. */
function accountPaidFrom(input: PurchaseInput, stored: Purchase | undefined): RecordId | undefined {
  const kept = input.method === stored?.method ? stored?.bankAccountId : undefined
  return bankFor(input.method ?? 'cash', 'bankAccountId' in input ? input.bankAccountId : kept, 'out')
}
