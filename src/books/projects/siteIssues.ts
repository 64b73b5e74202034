/** Materials sent from the store to a project's site, and brought back. An issue is never edited. */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { tellCountsOfNow } from '@/books/stock/acrossPhones'
import { costTaken } from '@/books/stock/costAt'
import { behindKnownCosts } from '@/books/stock/deletedGoods'
import { movesWhere } from '@/books/stock/postMoves'
import { postAmongOthers } from '@/books/stock/soldCosts'
import { isSamePack, type PackSize } from '@/core/catalogue/packs'
import { NO_SUCH_PRODUCT, type Product } from '@/core/catalogue/product'
import { returnUnitCost, siteIssueProblem } from '@/core/projects/site/siteIssueLines'
import {
  type IssueDirection,
  type SiteHeldItem,
  type SiteIssue,
  type SiteIssueLine,
  type SiteIssueLists,
  siteMaterials,
  siteMoveLabel,
} from '@/core/projects/site/siteMaterials'
import { addTo, NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { unitsTruly } from '@/core/stock/recounts'
import { moveIdAt, type StockMove } from '@/core/stock/stockMove'
import { isSameStock } from '@/core/stock/stocktake'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export type SiteIssueInput = {
  /** Made by the form when it opens, so that a second press sends nothing more. */
  readonly id?: RecordId
  readonly projectId: RecordId
  readonly direction: IssueDirection
  /** A line goes by its product's name, whatever it is called here. */
  readonly lines: readonly (Pick<SiteIssueLine, 'productId' | 'qty' | 'pack'> & { readonly name?: string })[]
  readonly date?: IsoDay
  readonly note?: string
}

/** What is sent is not checked against the stock, which may fall below zero. What comes back is, against the site. */
export function saveSiteIssue(input: SiteIssueInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { projectId, direction } = input
    if (input.id && storedRow('siteIssues', input.id)) return input.id
    const date = input.date || isoDay()
    await assertPeriodOpen(date)
    if (!storedRow('projects', projectId)) throw new LedgerRefusal('هذا المشروع غير موجود.')

    const moment = { date, createdAt: isoTime() }
    const held = heldOnSite(projectId, getData())
    const lines = Array.from(quantitiesByProduct(input.lines)).flatMap(([productId, asked]) => {
      const product = issuableProduct(productId)
      const onSite = held.get(productId) ?? { qty: 0, value: 0 }
      // All of it, where it is told to the thousandth.
      const qty = direction === 'back' && isSameStock(asked, onSite.qty) ? onSite.qty : asked
      const unitCost =
        direction === 'out'
          ? costTaken({ ...moment, id: '', productId, qty: -qty, reason: 'adjust' }, product)
          : returnUnitCost(onSite)
      const { name, unit } = product
      const pack = packOfAll(input.lines.filter((line) => line.productId === productId))
      const line = withoutAbsent({ productId, name, unit, qty, pack, unitCost })
      return direction === 'out' ? line : asSent(line, projectId)
    })
    refuseIf(siteIssueProblem(direction, lines, [...held.values()], getData().catalog))

    const id = input.id || newId()
    const note = cleanText(input.note)
    const { issue, moves } = plannedIssue(withoutAbsent({ ...moment, id, projectId, direction, lines, note }))
    await together((writes) => {
      batchPut(writes, 'siteIssues', issue)
      postAmongOthers(writes, { written: moves.map(behindKnownCosts) })
      tellCountsOfNow(writes)
    })
    return id
  })
}

export type PlannedIssue = { readonly issue: SiteIssue; readonly moves: readonly StockMove[] }

/** An issue with a move for each of its lines that comes from the shelf. */
export function plannedIssue(issue: SiteIssue): PlannedIssue {
  const { id: siteIssueId, date, createdAt } = issue
  const sign = issue.direction === 'out' ? -1 : 1
  const projectName = cleanText(storedRow('projects', issue.projectId)?.name)
  const note = siteMoveLabel({ siteIssueId, qty: sign }, projectName) ?? undefined
  const shared = { siteIssueId, date, createdAt, note, reason: 'adjust' } as const
  const moves = issue.lines.flatMap(({ productId, mergedFrom, qty, pack, unitCost }, at): StockMove[] => {
    const id = moveIdAt(siteIssueId, at)
    return productId
      ? [withoutAbsent({ ...shared, id, productId, mergedFrom, qty: sign * qty, pack, unitCost })]
      : []
  })
  return { issue, moves }
}

/** Also clears away the moves of an issue whose own record is gone. */
export function deleteSiteIssue(issueId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const issue = storedRow('siteIssues', issueId)
    const removed = movesWhere(({ siteIssueId }) => siteIssueId === issueId)
    if (!issue && removed.length === 0) return
    await assertPeriodOpen(issue?.date, ...removed.map(({ date }) => date))
    refuseUntilMovesArrive('siteIssues', 'purchases', 'invoices')
    if (issue) refuseIf(deletionProblem(issue, removed))

    await together((writes) => {
      const correction = postAmongOthers(writes, { removed })
      if (issue) deleteWithTrail(writes, 'siteIssues', issue, { correction })
    })
  })
}

function deletionProblem(issue: SiteIssue, moves: readonly StockMove[]): string | null {
  if (issue.purchaseId && storedRow('purchases', issue.purchaseId)) {
    return 'هذا وارد للموقع مباشرة. غيّره من الوارد إلى «للمخزن» بدل حذفه.'
  }
  return issue.direction === 'out' && hasPartlyComeBack(issue, moves)
    ? 'رجع من هذا الصرف جزء للمخزن. احذف الإرجاع أولًا.'
    : null
}

/** Why a purchase may not take back, or lower, what it had sent to a site: part of that is in the store again. */
export function cameBackProblem(old: readonly SiteIssue[], next?: PlannedIssue): string | null {
  const isShort = old.some(({ id, projectId }) => {
    const sent = quantitiesOf(movesWhere(({ siteIssueId }) => siteIssueId === id))
    const sentNext = quantitiesOf(next?.issue.projectId === projectId ? next.moves : NO_ROWS)
    const held = heldOnSite(projectId, getData())
    return Array.from(sent).some(([productId, qty]) => {
      const less = roundQty((sentNext.get(productId) ?? 0) - qty)
      return less > 0 && less > (held.get(productId)?.qty ?? 0)
    })
  })
  return isShort ? 'رجع من هذا الوارد جزء من الموقع للمخزن. احذف الإرجاع أولًا.' : null
}

/** Below zero for what went out, and in today's units, as what the site holds is. */
function quantitiesOf(moves: readonly StockMove[]): Map<RecordId, Quantity> {
  const quantities = new Map<RecordId, Quantity>()
  const { stockMoves } = getData()
  for (const move of moves) addTo(quantities, move.productId, move.qty * unitsTruly(move, stockMoves))
  return quantities
}

/** Without this sending, the site would hold less than nothing. */
function hasPartlyComeBack({ id, projectId }: SiteIssue, moves: readonly StockMove[]): boolean {
  const books = getData()
  const held = heldOnSite(projectId, books)
  const siteIssues = books.siteIssues?.filter((other) => other.id !== id)
  const heldWithout = heldOnSite(projectId, { ...books, siteIssues })
  return Array.from(quantitiesOf(moves)).some(([productId, qty]) => {
    const after = roundQty((held.get(productId)?.qty ?? 0) + qty)
    return after < 0 || (heldWithout.get(productId)?.qty ?? 0) < after
  })
}

function heldOnSite(projectId: RecordId, lists: SiteIssueLists): Map<RecordId, SiteHeldItem> {
  return new Map(siteMaterials(projectId, lists).held.map((item) => [item.productId, item]))
}

/** Goods of a product that was merged into this one since may be parted from it again: they come back as its own. */
function asSent(line: SiteIssueLine, projectId: RecordId): readonly SiteIssueLine[] {
  const books = getData()
  const { issues } = siteMaterials(projectId, books)
  const sent = issues.flatMap(({ moves }) => moves).filter(({ productId }) => productId === line.productId)
  const ofOthers = new Map<RecordId, Quantity>()
  for (const move of sent)
    if (move.mergedFrom) addTo(ofOthers, move.mergedFrom, -move.qty * unitsTruly(move, books.stockMoves))
  let left = line.qty
  const lines = Array.from(ofOthers, ([mergedFrom, held]) => {
    const qty = exactQty(Math.max(0, Math.min(held, left)))
    left = exactQty(left - qty)
    return { ...line, mergedFrom, qty }
  })
  return [...lines, { ...line, qty: left }].filter(({ qty }) => qty !== 0)
}

function quantitiesByProduct(lines: SiteIssueInput['lines']): Map<RecordId, Quantity> {
  const quantities = new Map<RecordId, Quantity>()
  for (const { productId, qty: typed } of lines) {
    const qty = exactQty(Number(typed))
    if (productId && qty !== 0) addTo(quantities, productId, qty)
  }
  for (const [productId, sum] of quantities) {
    if (roundQty(sum) === 0) quantities.delete(productId)
    else quantities.set(productId, exactQty(sum))
  }
  return quantities
}

/** That in which they all went, or came back, if it was one. */
function packOfAll([first, ...others]: SiteIssueInput['lines']): PackSize | undefined {
  const pack = first?.pack
  return pack && others.every((line) => isSamePack(line.pack, pack))
    ? { unit: pack.unit, per: pack.per }
    : undefined
}

function issuableProduct(productId: RecordId): Product {
  const product = storedRow('catalog', productId)
  if (!product) throw new LedgerRefusal(NO_SUCH_PRODUCT)
  if (!product.trackStock)
    throw new LedgerRefusal(`«${product.name}» لا تُتابع كميته في المخزن، فلا يُصرف منه.`)
  return product
}
