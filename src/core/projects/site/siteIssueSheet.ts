/** A site issue as it is printed: the note that goes with the goods. */

import type { CustomerRecord } from '@/core/parties/parties'
import { ofProject, type Project } from '@/core/projects/project'
import { byId, type Rows } from '@/core/records/lists'
import { cleanText, oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import { moveIdAt, SETTLED } from '@/core/stock/stockMove'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { exactQty } from '@/core/values/units'
import {
  type IssueDirection,
  issueView,
  isWholeIssue,
  lineValue,
  type SiteIssue,
  type SiteIssueLine,
  type SiteIssueLists,
} from './siteMaterials'

/**
 * The value goes beside the unit cost because the two need not agree: a line without a product may
 * carry its own amount.
 */
export type SiteIssueSheetLine = Pick<SiteIssueLine, 'productId' | 'name' | 'unit' | 'qty' | 'unitCost'> & {
  readonly value: MoneyAmount
}

export type SiteIssueSheetView = {
  readonly issueId: RecordId
  readonly direction: IssueDirection
  /** A purchase delivered the goods. */
  readonly direct: boolean
  /** From 1 within the project. Returns are counted apart. */
  readonly number: number
  readonly date: IsoDay
  readonly note?: string
  /**
   * Empty when the project is not in the lists; the sheet is still made.
   */
  readonly projectName: string
  readonly site?: string
  /**
   * From the customer's record first, else the name kept on the project.
   */
  readonly customerName?: string
  readonly lines: readonly SiteIssueSheetLine[]
  /**
   * The sum of the line values as told, so the foot agrees with the column above it.
   */
  readonly total: MoneyAmount
}

/**
 * Only the issue lists decide whether there is a sheet and what its number is. Projects and
 * customers add names.
 */
type SheetLists = SiteIssueLists & {
  readonly projects?: Rows<Project>
  readonly customers?: Rows<CustomerRecord>
}

/**
 * The order matters: an issue that has lost its purchase and also lacks its moves is told of the
 * purchase.
 */
export function siteIssueUnprintable(issueId: RecordId, lists: SiteIssueLists): string | null {
  const issue = byId(lists.siteIssues).get(issueId)
  if (!issue) return 'هذا الإذن غير موجود. ربما حُذف من جهاز آخر.'
  const { orphan, incomplete } = issueView(issue, lists)
  if (orphan) return 'حُذف الوارد الذي ذهب للموقع، فلا يُطبع إذنه.'
  return incomplete ? 'سجل غير مكتمل: لم تصل حركاته للمخزن، فلا يُطبع إذنه.' : null
}

/** 0 for an issue that cannot be printed. */
function numberOf(issue: SiteIssue, lists: SiteIssueLists): number {
  // Only whole issues of the same direction are numbered, so a number can shift when an older
  // issue is deleted or its purchase goes. An issue that is not whole is missing from the list,
  // where `indexOf` gives -1 and the result is 0.
  const numbered = ofProject(lists.siteIssues, issue.projectId).filter(
    (other) => other.direction === issue.direction && isWholeIssue(issueView(other, lists)),
  )
  // `indexOf` compares by identity, so `issue` must be the very object in the list; a copy would
  // get 0. The sort works on the array that `filter` made and leaves the records in their order.
  return numbered.sort(oldestFirst).indexOf(issue) + 1
}

/**
 * An empty unit becomes undefined, so it counts as one never given.
 */
function sheetLine(line: SiteIssueLine): SiteIssueSheetLine {
  const { productId, name, unit, qty, unitCost } = line
  const value = lineValue(line)
  return withoutAbsent({ productId, name, unit: unit || undefined, qty, unitCost, value })
}

/** What came back of one product is one line, though the record keeps a merged one's goods apart, to part them again. */
export function toldLines({
  direction,
  lines,
}: Pick<SiteIssue, 'direction' | 'lines'>): SiteIssueSheetLine[] {
  const told = lines.filter(({ qty }) => qty !== 0).map(sheetLine)
  if (direction === 'out') return told
  const joined = new Map<string, SiteIssueSheetLine>()
  for (const line of told) {
    // The cost is part of the key, so goods that came back at two costs stay two lines, each with
    // a true unit cost.
    const key = [line.productId, line.name, line.unitCost].join('@')
    const { qty = 0, value = 0 } = joined.get(key) ?? {}
    // Adds the values already rounded instead of multiplying again: two lines of 2.5 at 1,001 are
    // 2,503 each and join to 5,006, not 5,005. The joined line stays at the place of the first.
    joined.set(key, { ...line, qty: exactQty(qty + line.qty), value: value + line.value })
  }
  return [...joined.values()]
}

/** At the costs of its moves: they follow where the goods' bill is corrected. */
function linesNow({ id, lines }: SiteIssue, { stockMoves }: SiteIssueLists): SiteIssueLine[] {
  // A move is found by the place of its line, so this needs the stored lines, with those of zero
  // quantity still among them. A line with no move keeps its recorded cost; a move with no cost
  // makes it 0.
  const moves = byId(stockMoves)
  return lines.map((line, place) => {
    const moveId = moveIdAt(id, place)
    const move = moves.get(moveId) ?? moves.get(`${moveId}${SETTLED}`)
    return move ? { ...line, unitCost: move.unitCost ?? 0 } : line
  })
}

/** Null wherever `siteIssueUnprintable` has a reason. */
export function siteIssueSheetView(issueId: RecordId, lists: SheetLists): SiteIssueSheetView | null {
  const issue = byId(lists.siteIssues).get(issueId)
  const number = issue && numberOf(issue, lists)
  if (!number) return null

  const project = byId(lists.projects).get(issue.projectId)
  const customer = project && byId(lists.customers).get(project.customerId)
  // `linesNow` has to run first: `toldLines` drops and joins lines, after which the places no
  // longer match the moves.
  const lines = toldLines({ ...issue, lines: linesNow(issue, lists) })
  return withoutAbsent({
    issueId,
    direction: issue.direction,
    direct: Boolean(issue.purchaseId),
    number,
    date: issue.date,
    note: cleanText(issue.note),
    projectName: project?.name ?? '',
    site: cleanText(project?.site),
    customerName: cleanText(customer?.name) ?? cleanText(project?.customerName),
    lines,
    total: sumOf(lines, ({ value }) => value),
  })
}

/**
 * A return is titled as a return even if `direct` is set, and a number of 0 is left out.
 */
export function siteIssueSheetTitle(
  view: Pick<SiteIssueSheetView, 'direction' | 'direct' | 'number'>,
): string {
  const outgoing = view.direct ? 'إذن صرف مواد للموقع مباشرة' : 'إذن صرف مواد'
  const title = view.direction === 'back' ? 'إذن إرجاع مواد' : outgoing
  return view.number ? `${title} رقم ${view.number}` : title
}
