/**
 * Makes one product of two. The other goes into the trash with all that is needed to bring it back, in the first of
 * the batches that a long history takes.
 */

import { afterwards } from '@/books/frame/followUps'
import { assertPeriodOpen, isInClosedPeriod } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { signatureNow } from '@/books/frame/signature'
import { together } from '@/books/frame/together'
import { deleteWithTrail, untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { newToBooks } from '@/books/frame/worthOfGoods'
import { trashDoc } from '@/books/frame/writeTrash'
import { movesInOrder, salesBehind } from '@/books/stock/deletedGoods'
import { mayFollowAverage } from '@/books/stock/handCosts'
import { mayFollowNow } from '@/books/stock/mistypedCosts'
import { putUntold } from '@/books/stock/pooledCosts'
import { postAmongOthers } from '@/books/stock/soldCosts'
import { costBaked, passFirstCostsOn } from '@/books/stock/uncountedGoods'
import type { Product } from '@/core/catalogue/product'
import { isBilled, isDeliveryOrder } from '@/core/food/delivery'
import type { CounterOrder } from '@/core/food/order'
import { byId, NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong } from '@/core/stock/costsTaken'
import { asMerged } from '@/core/stock/merge/mergedLine'
import { type PlanContext, planMerge } from '@/core/stock/merge/mergePlan'
import { mergeProblem, PRODUCT_GONE } from '@/core/stock/merge/mergeProblem'
import type { MergePlan, MergeRecord } from '@/core/stock/merge/mergeRecord'
import { movesForOversold } from '@/core/stock/merge/oversold'
import type { StockMove } from '@/core/stock/stockMove'
import type { CostAnchor } from '@/core/stock/valuation'
import { hasModule } from '@/core/trade/modules'
import { buildTrashItem, type TrashItem } from '@/core/trash/trashItem'
import { isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getDocs, query, where } from '@/platform/database/database'
import { answerWithin } from '@/platform/device/answerWithin'
import { isDemo } from '@/store/demo/demoMode'
import { readCollection } from '@/store/live/reads'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchDelete, batchPut, batchPutAt, batchReplace } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { currentActor, requireShopUid, requireUid, userCol } from '@/store/writes/paths'
import { addReferences, mergeBooks, refuseUnlessMayMerge, refuseUntilAllArrive } from './booksToMerge'
import { countedApart } from './countedApart'
import { pointLateReferences } from './lateReferences'
import { asUncounted, beginCounting, soldUncounted, withSoldCounted } from './soldUncounted'

/** The database takes no document above 1 MiB, and the trash keeps the place of every line that was changed. */
const MOST_KEPT_CHARACTERS = 900_000

const ORDERS_WAIT_MS = 2_000

export async function mergeProducts(
  keepId: RecordId,
  dropId: RecordId,
): Promise<{ readonly item: TrashItem }> {
  // First what other phones have written of an earlier merge, or these goods would have no part in the common cost.
  await pointLateReferences()
  return inTurn(async () => {
    refuseUnlessMayMerge()
    const settings = await getSettings()
    refuseUntilAllArrive('customers')
    const today = isoDay()
    const orders = (await openOrders()).filter(awaitsMoney)
    const terms = {
      today,
      closedThrough: settings.booksClosedThrough,
      hasNumbers: hasModule(settings, 'serials'),
    }
    refuseIf(mergeProblem({ ...mergeBooks(), orders }, keepId, dropId, terms))
    await assertPeriodOpen(today)

    await passFirstCostsOn()
    const sold = soldUncounted([keepId, dropId])
    const uncounted = sold && asUncounted(sold)
    const planNow = (before?: Omit<PlanContext, 'today' | 'nowIso' | 'uncounted'>, stored = mergeBooks()) => {
      const books = { ...stored, customers: getData().customers, settings }
      const plan = planMerge(books, keepId, dropId, {
        today,
        nowIso: isoTime(),
        ...before,
        uncounted,
      })
      if (!plan) throw new LedgerRefusal(PRODUCT_GONE)
      refuseIf(lengthProblem(plan))
      return plan
    }
    // Each step refuses what a later one would. Should the app be closed in between, the books agree, and both wait to be merged.
    if (sold) {
      refuseIf(oversoldProblem(sold.moves))
      planNow({}, withSoldCounted(mergeBooks(), [keepId, dropId]))
      await beginCounting(sold)
    }
    const when = { date: today, createdAt: isoTime() }
    const apart = [keepId, dropId].flatMap((id) => storedRow('catalog', id) ?? NO_ROWS)
    const movesApart = [keepId, dropId].flatMap(movesInOrder)
    const missedApart = countedApart(apart, when)
    const handedOver = movesForOversold(mergeBooks(), [keepId, dropId], when)
    if (handedOver.length > 0) {
      refuseIf(oversoldProblem(handedOver.flatMap(({ productId }) => movesInOrder(productId))))
      planNow()
      await together((writes) => postAmongOthers(writes, { written: handedOver, isLate: true }))
    }
    const costsThen = costsOfShort(handedOver)
    const costsBefore = costsUntilNow(movesApart)

    return together((writes) => {
      // Planned and written in one go, so that no line list can change between the two.
      const plan = planNow({ handedOver, costsThen, costsBefore, apart, missedApart })
      const { drop, keepPatch, stockBy, resetMoves, told } = plan
      const item = trashItemOf(plan)

      // It may have been deleted before, and have come back.
      untrail(writes, 'catalog', drop.id)
      deleteWithTrail(writes, 'catalog', drop, { mergedInto: keepId, mergedIds: drop.mergedIds ?? NO_ROWS })
      batchPutAt(writes, trashDoc(requireShopUid(), item.id), item)
      batchReplace(writes, 'catalog', keepId, {
        ...keepPatch,
        ...(stockBy !== 0 && { stock: addToStock(stockBy) }),
      })
      const { costAnchor } = { ...plan.keep, ...keepPatch }
      const known = {
        offline: signatureNow().offline,
        firstCosts: firstCostsOf(plan),
        firstQty: plan.payload.merge.dropAnchor.qty || undefined,
        costsThen,
        costAnchor,
      }
      for (const move of resetMoves) batchPut(writes, 'stockMoves', withoutAbsent({ ...move, ...known }))
      if (told) {
        const { revaluedBy: gain = 0 } = told
        const revaluedBy = newToBooks(writes, gain)
        batchPut(writes, 'stockMoves', withoutAbsent({ ...told, revaluedBy, ofOpening: gain - revaluedBy }))
      }
      if (missedApart) batchPut(writes, 'stockMoves', missedApart)
      for (const { id } of handedOver) batchDelete(writes, 'stockMoves', id)
      addReferences(writes, plan, (move) => asMerged(move, keepId))
      for (const { id, costPrice } of plan.recipeCosts) batchReplace(writes, 'catalog', id, { costPrice })

      afterwards(writes, () => recordMerge(plan, item))
      afterwards(writes, () => together((noted) => putUntold(noted, keepId)))
      afterwards(writes, costBaked)
      return { item }
    })
  })
}

/** What those cost by now that had taken more of a product than there was. A closed period keeps its costs. */
function costsOfShort(handedOver: readonly StockMove[]): MergeRecord['costsThen'] {
  const come = handedOver.find(({ qty }) => qty > 0)
  const product = come && storedRow('catalog', come.productId)
  if (!product) return undefined
  const moves = movesInOrder(product.id)
  const takenOf = (some: readonly StockMove[]) =>
    costsTakenAlong(anchorOf(product, moves), some, salesBehind())
  const { missing } = takenOf(moves.filter(({ id }) => id !== come.id))
  const isFollowing = (id: RecordId) =>
    missing.has(id) && !isInClosedPeriod(storedRow('stockMoves', id)?.date ?? '')
  return Object.fromEntries([...takenOf(moves).late].filter(([id]) => isFollowing(id)))
}

/** What goods at the average had cost where that is another by now. */
function costsUntilNow(moves: readonly StockMove[]): MergeRecord['costsBefore'] {
  const changed = moves.filter(
    (move) => mayFollowAverage(move) && move.unitCost !== storedRow('stockMoves', move.id)?.unitCost,
  )
  return Object.fromEntries(changed.map(({ id, unitCost = 0 }) => [id, unitCost]))
}

/** What the first goods of each had cost, also of those that had been merged into them before. */
function firstCostsOf({ keep, drop, payload: { merge } }: MergePlan): StockMove['firstCosts'] {
  const costsOf = ({ id, mergedIds = NO_ROWS }: Product, { cost }: CostAnchor) =>
    [id, ...mergedIds].map((own) => [own, cost] as const)
  return Object.fromEntries([...costsOf(keep, merge.keepAnchor), ...costsOf(drop, merge.dropAnchor)])
}

/**
 * They are no part of the books' snapshot, and no screen need be showing them. A weak line may never answer: then the
 * merge goes on, and what an order still sells of the dropped product counts for the kept one like any late sale.
 */
async function openOrders(): Promise<readonly CounterOrder[]> {
  if (isDemo()) return (await readCollection('orders')).filter(({ status }) => status === 'open')
  const asked = getDocs(query(userCol('orders'), where('status', '==', 'open')))
  const answer = await answerWithin(ORDERS_WAIT_MS, asked)
  return answer?.docs.map((row) => row.data() as CounterOrder) ?? NO_ROWS
}

/**
 * Whoever bills it still asks for the dropped product; the kitchen goes by its name. At the counter an order is paid as it is
 * placed. The sale of a delivery may have been deleted since, and is made again.
 */
function awaitsMoney(order: CounterOrder): boolean {
  return isDeliveryOrder(order) ? !isBilled(order, byId(getData().invoices)) : !order.bills
}

/** The sales of what was missing take another cost, and once both products are one, nobody would look for them later. */
function oversoldProblem(moves: readonly StockMove[]): string | null {
  return moves.every(mayFollowNow)
    ? null
    : 'بيع من أحد الصنفين أكثر من رصيده، فدمجهما يغيّر تكلفة فواتير قد يكون جهاز آخر عدّلها. اتصل بالإنترنت ثم أعد المحاولة.'
}

function lengthProblem({ payload, keep, drop }: MergePlan): string | null {
  if (JSON.stringify(payload).length <= MOST_KEPT_CHARACTERS) return null
  return `حركات «${drop.name}» أكثر من أن يُحفظ ما يعيدها. أبقِ «${drop.name}» وادمج «${keep.name}» فيه.`
}

function trashItemOf({ drop, payload }: MergePlan): TrashItem {
  const { uid: by = requireUid(), name: byName } = currentActor() ?? {}
  const deletedAt = payload.merge.mergedAt
  const circumstances = { groupId: newId(), deletedAt, by, byName, source: 'client' } as const
  return buildTrashItem(getData(), { kind: 'product', id: drop.id }, payload, circumstances)
}

function recordMerge({ keep, drop, stockAfter, costAfter }: MergePlan, { id, label }: TrashItem): void {
  recordAudit({
    action: 'trash',
    coll: 'trash',
    docId: id,
    label,
    before: {
      keep: keep.name,
      drop: drop.name,
      keepStock: keep.stock,
      keepCost: keep.costPrice,
      dropStock: drop.stock,
      dropCost: drop.costPrice,
    },
    after: { stock: stockAfter, costPrice: costAfter },
  })
}
