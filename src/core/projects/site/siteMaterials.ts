/**
 * Materials on a project's site: issued from the store or bought straight to the site, less what came back.
 * An issue is valued from its stock moves, so the project is charged what the store was relieved of.
 */

import type { PackSize } from '@/core/catalogue/packs'
import { ofProject } from '@/core/projects/project'
import type { Purchase } from '@/core/purchases/purchase'
import { byId, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { oldestFirst, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import type { MergedLine } from '@/core/stock/merge/mergedLine'
import { unitsNow, unitsTruly } from '@/core/stock/recounts'
import type { StockMove } from '@/core/stock/stockMove'
import { compareNames } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'

/** "out" to the site, or "back" to the store. */
export type IssueDirection = 'out' | 'back'

export type SiteIssueLine = MergedLine & {
  /** Absent on a shelfless line: goods of a purchase of which no stock is kept. */
  readonly productId?: RecordId
  readonly name: string
  readonly unit?: string
  readonly qty: Quantity
  /** In which they went or came back. It may turn out to hold more. */
  readonly pack?: PackSize
  readonly unitCost: MoneyAmount
  /** The value of a shelfless line, which no stock move carries. */
  readonly amount?: MoneyAmount
}

export type SiteIssue = StoredRecord & {
  readonly projectId: RecordId
  readonly date: IsoDay
  readonly direction: IssueDirection
  readonly lines: readonly SiteIssueLine[]
  readonly note?: string
  /** The purchase that delivered the goods straight to the site. */
  readonly purchaseId?: RecordId
}

export type SiteIssueView = SiteIssue & {
  /** Of its moves and its shelfless lines together, without a sign for the direction. */
  readonly value: MoneyAmount
  readonly shelfless: MoneyAmount
  readonly moves: readonly StockMove[]
  /** It has goods from the store, but none of its moves has arrived. */
  readonly incomplete: boolean
  /** Its purchase is gone. */
  readonly orphan: boolean
}

/** What is still on the site of one product, at the costs with which it went out. */
export type SiteHeldItem = {
  readonly productId: RecordId
  readonly name: string
  readonly unit?: string
  readonly qty: Quantity
  readonly value: MoneyAmount
}

export type SiteMaterials = {
  readonly issued: MoneyAmount
  readonly returned: MoneyAmount
  readonly net: MoneyAmount
  /** Newest first. */
  readonly issues: readonly SiteIssueView[]
  readonly held: readonly SiteHeldItem[]
  /** The issues that are incomplete or orphans. */
  readonly incomplete: readonly SiteIssueView[]
  /** The purchases that are counted through their issue, and so not by their own total. */
  readonly sitePurchases: ReadonlySet<RecordId>
}

export type SiteIssueLists = {
  readonly siteIssues?: Rows<SiteIssue>
  readonly stockMoves?: Rows<StockMove>
  readonly purchases?: Rows<Purchase>
}

/** Negative for goods that left the store. */
export function moveValue({ qty, unitCost = 0 }: Pick<StockMove, 'qty' | 'unitCost'>): MoneyAmount {
  return roundShare(qty * unitCost, 3)
}

export function lineValue(line: SiteIssueLine): MoneyAmount {
  return line.productId || line.amount === undefined ? moveValue(line) : line.amount
}

export const movesByIssue = groupedBy((move: StockMove) => move.siteIssueId)

export function issueView(issue: SiteIssue, lists: SiteIssueLists): SiteIssueView {
  const moves = movesByIssue(lists.stockMoves).get(issue.id) ?? NO_ROWS
  const orphan = !!issue.purchaseId && !byId(lists.purchases).has(issue.purchaseId)
  const shelfless = orphan ? 0 : sumOf(issue.lines, (line) => (line.productId ? 0 : lineValue(line)))
  const value = Math.abs(sumOf(moves, (move) => moveValue(move))) + shelfless
  const incomplete = moves.length === 0 && issue.lines.some(({ productId }) => productId)
  return { ...issue, value, shelfless, moves, incomplete, orphan }
}

/** Newest first. */
export function issueViews(lists: SiteIssueLists): SiteIssueView[] {
  const views = (lists.siteIssues ?? NO_ROWS).map((issue) => issueView(issue, lists))
  return views.sort((a, b) => oldestFirst(b, a))
}

export function isWholeIssue({ incomplete, orphan }: SiteIssueView): boolean {
  return !incomplete && !orphan
}

/**
 * Takes the issues newest first, so that a product goes by the name it was last issued under. Its quantity is in today's unit,
 * whose name an older issue doesn't know.
 */
function heldOnSite(issues: readonly SiteIssueView[], stockMoves: Rows<StockMove>): SiteHeldItem[] {
  const items = new Map<RecordId, SiteHeldItem>()
  for (const { lines, moves } of issues) {
    const lineOf = new Map(lines.map((line) => [line.productId, line]))
    for (const move of moves) {
      const { productId } = move
      const { name = 'صنف', unit: unitThen } = lineOf.get(productId) ?? {}
      const unit = unitsNow(move, stockMoves) === 1 ? unitThen : undefined
      const item = items.get(productId) ?? withoutAbsent({ productId, name, unit, qty: 0, value: 0 })
      const value = item.value - moveValue(move)
      const qty = exactQty(item.qty - move.qty * unitsTruly(move, stockMoves))
      items.set(productId, { ...item, qty, value })
    }
  }
  return Array.from(items.values(), (item) => ({ ...item, qty: roundQty(item.qty) }))
    .filter(({ qty }) => qty > 0)
    .sort((a, b) => compareNames(a.name, b.name))
}

export function siteMaterials(projectId: RecordId, lists: SiteIssueLists): SiteMaterials {
  const issues = issueViews({ ...lists, siteIssues: ofProject(lists.siteIssues, projectId) })
  // Until its moves arrive, the purchase that an issue came with counts by its own total.
  const counted = issues.filter(({ incomplete }) => !incomplete)
  const issued = sumOf(counted, ({ direction, value }) => (direction === 'back' ? 0 : value))
  const returned = sumOf(counted, ({ direction, value }) => (direction === 'back' ? value : 0))
  return {
    issued,
    returned,
    net: issued - returned,
    issues,
    held: heldOnSite(issues, lists.stockMoves),
    incomplete: issues.filter((issue) => !isWholeIssue(issue)),
    sitePurchases: new Set(issues.filter(isWholeIssue).flatMap(({ purchaseId }) => purchaseId || [])),
  }
}

export function issueTitle({ direction, purchaseId }: Pick<SiteIssue, 'direction' | 'purchaseId'>): string {
  if (direction === 'back') return 'إرجاع مواد من الموقع'
  return purchaseId ? 'وارد للموقع مباشرة' : 'صرف مواد للموقع'
}

/** What a stock move of a site issue is called; null for any other move. */
export function siteMoveLabel(
  move: Pick<StockMove, 'siteIssueId' | 'qty'>,
  projectName?: string,
): string | null {
  if (!move.siteIssueId) return null
  const words = move.qty < 0 ? 'صرف لمشروع' : 'إرجاع من مشروع'
  return projectName ? `${words} ${projectName}` : words
}
