/**
 * Where the goods of a project's purchase go. Those sent straight to the site still pass through the stock:
 * in at their landed cost, and out again at the average cost that they have just become part of.
 */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { inTurn } from '@/books/frame/turns'
import { costAt, postSiteIssue } from '@/books/projects/siteIssues'
import { movesWhere, postCostedMoves } from '@/books/stock/postMoves'
import type { Product } from '@/core/catalogue/product'
import { purchaseIssueLines } from '@/core/projects/site/siteIssueLines'
import type { SiteIssue } from '@/core/projects/site/siteMaterials'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc, removeDoc } from '@/store/writes/primitives'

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
    refuseUntilMovesArrive('siteIssues')
    const { issues, moves } = deliveredToSite(purchaseId)
    const filing = filingOf(projectId, delivery)
    const goesToSite = !!projectId && delivery === 'site'
    if (goesToSite || issues.length > 0) await assertPeriodOpen(purchase.date)

    await postCostedMoves({ removed: moves })
    await removeIssues(issues)
    await mergeDoc(userDoc('purchases', purchaseId), filing)
    if (goesToSite) await issuePurchase({ ...purchase, ...filing })
  })
}

/** Sends a purchase on to its project's site, once its own moves are in the books. Gives the moves it wrote. */
export async function issuePurchase(purchase: Purchase): Promise<StockMove[]> {
  const { id: purchaseId, projectId, date } = purchase
  if (!projectId) return []
  // A millisecond on, so that in every ordering the goods have come in before they go out.
  const moment = { date, createdAt: isoTime(now() + 1) }
  const lines = purchaseIssueLines(purchase, trackedProduct, (productId) => {
    const product = trackedProduct(productId)
    return product ? costAt(moment, product) : 0
  })
  if (lines.length === 0) return []
  return postSiteIssue({ ...moment, id: newId(), projectId, direction: 'out', lines, purchaseId })
}

/** The two fields that say where a purchase is filed; each is named even where it has no value. */
export function filingOf(
  projectId: RecordId | undefined,
  delivery: PurchaseDelivery | undefined,
): Pick<Purchase, 'projectId' | 'toStore'> {
  if (!projectId) return { projectId: undefined, toStore: undefined }
  return { projectId, toStore: delivery === 'store' || undefined }
}

/** The site issues that a purchase has written, and their moves. */
export function deliveredToSite(purchaseId: RecordId): { issues: SiteIssue[]; moves: StockMove[] } {
  const issues = (getData().siteIssues ?? NO_ROWS).filter((issue) => issue.purchaseId === purchaseId)
  const ids = new Set(issues.map(({ id }) => id))
  const moves = ids.size > 0 ? movesWhere(({ siteIssueId }) => siteIssueId && ids.has(siteIssueId)) : []
  return { issues, moves }
}

/** They leave no trail: nobody deleted them, their purchase changed. */
export async function removeIssues(issues: readonly SiteIssue[]): Promise<void> {
  for (const { id } of issues) await removeDoc('siteIssues', id)
}

export function trackedProduct(productId: RecordId | undefined): Product | undefined {
  const product = productId ? storedRow('catalog', productId) : undefined
  return product?.trackStock ? product : undefined
}
