/**
 * Where the goods of a project's purchase go. Those sent straight to the site still pass through the stock:
 * in at their landed cost, and out again at the average cost that they have just become part of.
 */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { cameBackProblem, type PlannedIssue, plannedIssue } from '@/books/projects/siteIssues'
import { tellCountsOfNow } from '@/books/stock/acrossPhones'
import { costAt } from '@/books/stock/costAt'
import { followedProduct } from '@/books/stock/deletedGoods'
import { movesWhere, type StockChange } from '@/books/stock/postMoves'
import { postAmongOthers } from '@/books/stock/soldCosts'
import { movesGoodsOf } from '@/books/stock/trackedGoods'
import { purchaseIssueLines } from '@/core/projects/site/siteIssueLines'
import type { SiteIssue } from '@/core/projects/site/siteMaterials'
import type { Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type Paper, unitsTrulyOn } from '@/core/stock/recounts'
import type { StockMove } from '@/core/stock/stockMove'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { exactQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export type PurchaseDelivery = 'site' | 'store'

/** Without a project, the purchase is taken out of the one it was filed under. */
export function setPurchaseDelivery(
  purchaseId: RecordId,
  projectId: RecordId | undefined,
  delivery: PurchaseDelivery,
): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const purchase = storedRow('purchases', purchaseId)
    if (!purchase) throw new LedgerRefusal('فاتورة الشراء هذه غير موجودة.')
    refuseUntilMovesArrive('siteIssues', 'invoices')
    const { issues, moves } = deliveredToSite(purchaseId)
    const filing = filingOf(projectId, delivery)
    const goesToSite = !!projectId && delivery === 'site'
    if (goesToSite || issues.length > 0) await assertPeriodOpen(purchase.date)

    const issue = goesToSite ? plannedIssueOf({ ...purchase, ...filing }, { removed: moves }) : undefined
    refuseIf(cameBackProblem(issues, issue))
    await together((writes) => {
      batchMerge(writes, 'purchases', purchaseId, filing)
      replaceIssues(writes, issues, issue)
      postAmongOthers(writes, { removed: moves, written: issue?.moves })
      tellCountsOfNow(writes)
    })
  })
}

/** What sends a purchase on to its project's site, at the cost that the changes of the same save give its goods. */
export function plannedIssueOf(
  purchase: Purchase,
  { removed = NO_ROWS, written = NO_ROWS }: Pick<StockChange, 'removed' | 'written'>,
): PlannedIssue | undefined {
  const { id: purchaseId, projectId, date } = purchase
  if (!projectId) return undefined
  const id = `${purchaseId}-site`
  // A millisecond on, so that in every ordering the goods have come in before they go out.
  const moment = { date, createdAt: storedRow('siteIssues', id)?.createdAt ?? isoTime(now() + 1) }
  const replaced = new Set([...removed, ...written].map(({ id }) => id))
  const moves = [...movesWhere(({ id }) => !replaced.has(id)), ...written]
  const isMoved = movesGoodsOf(purchaseId)
  const productOf = (productId: RecordId) => (isMoved(productId) ? followedProduct(productId) : undefined)
  const items = purchase.items.map((item) => inUnitOf({ id, ...moment }, purchase, item))
  const lines = purchaseIssueLines({ ...purchase, items }, productOf, (productId) => {
    const product = productOf(productId)
    return product ? costAt(moment, product, moves) : 0
  })
  if (lines.length === 0) return undefined
  return plannedIssue({ ...moment, id, projectId, direction: 'out', lines, purchaseId })
}

/** The two fields that say where a purchase is filed; each is named even where it has no value. */
export function filingOf(
  projectId: RecordId | undefined,
  delivery: PurchaseDelivery | undefined,
): Pick<Purchase, 'projectId' | 'toStore'> {
  if (!projectId) return { projectId: undefined, toStore: undefined }
  return { projectId, toStore: delivery === 'store' || undefined }
}

/** Where the goods of a stored purchase went. Nothing for one that is filed under no project. */
export function deliveryOf(stored: Purchase | undefined): PurchaseDelivery | undefined {
  if (stored && deliveredToSite(stored.id).issues.length > 0) return 'site'
  return stored?.toStore ? 'store' : undefined
}

/** The site issues that a purchase has written, and their moves. */
export function deliveredToSite(purchaseId: RecordId): { issues: SiteIssue[]; moves: StockMove[] } {
  const issues = (getData().siteIssues ?? NO_ROWS).filter((issue) => issue.purchaseId === purchaseId)
  const ids = new Set(issues.map(({ id }) => id))
  const moves = ids.size > 0 ? movesWhere(({ siteIssueId }) => siteIssueId && ids.has(siteIssueId)) : []
  return { issues, moves }
}

/** The old ones leave no trail: nobody deleted them, their purchase changed. */
export function replaceIssues(writes: WriteBatch, old: readonly SiteIssue[], next?: PlannedIssue): void {
  for (const { id } of old) if (id !== next?.issue.id) batchDelete(writes, 'siteIssues', id)
  if (next) batchPut(writes, 'siteIssues', next.issue)
}

/** The goods of a bill may be counted in another unit since, and their issue is only written now. */
function inUnitOf(issue: Paper, bill: Paper, item: PurchaseItem): PurchaseItem {
  const { stockMoves } = getData()
  const sent = { ...item, addedAt: undefined }
  const units = unitsTrulyOn(bill, item, stockMoves) / unitsTrulyOn(issue, sent, stockMoves)
  const { qty, landedUnitCost } = item
  return units === 1 ? item : { ...item, qty: exactQty(qty * units), landedUnitCost: landedUnitCost / units }
}
