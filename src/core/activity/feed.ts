/**
 * The activity feed: who added, changed and deleted what. It is read off the books as they stand,
 * so a record shows its creation and its last change, and nothing in between.
 */
import { isSupplierRefund } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import type { VoidRecord } from '@/core/sales/documentNumbers'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, type IsoTime, isoTime } from '@/core/values/days'
import {
  ACTIVITY_COLLECTIONS,
  type ActivityBooks,
  type ActivityKind,
  type ListedRecord,
  type ListName,
} from './kinds'
import { activityLabel, mayName } from './labels'

export const ACTION_LABEL = { create: 'أضاف', edit: 'عدّل', delete: 'حذف' } as const

export type ActivityAction = keyof typeof ACTION_LABEL

/** The days shown at first, and the step by which the screen shows more. */
export const ACTIVITY_WINDOW_DAYS = 90

type Opened = { readonly coll: 'invoices' | 'projects'; readonly id: RecordId }

export type ActivityItem = {
  readonly id: string
  /** Empty for a deletion whose moment was not kept. */
  readonly at: IsoTime
  readonly action: ActivityAction
  readonly coll: ListName
  readonly docId: RecordId
  readonly label: string
  readonly detail?: string
  readonly by?: string
  readonly byName?: string
  /** Where a record without a page of its own is seen. */
  readonly opens?: Opened
}

export type ActivityFilter = { readonly by?: string; readonly action?: string; readonly coll?: string }

type ByKind<Result> = { readonly [Kind in ActivityKind]?: (record: ListedRecord<Kind>) => Result }

/** Records that only mirror another, which has its own item. */
const IS_SILENT: ByKind<boolean> = {
  entries: (entry) => (entry.kind === 'credit' && !isSupplierRefund(entry)) || !!entry.returnId,
  stockMoves: ({ writeOff }) => !writeOff,
}

const opensProject = ({ projectId }: { readonly projectId?: RecordId }): Opened | undefined =>
  projectId ? { coll: 'projects', id: projectId } : undefined

const OPENS: ByKind<Opened | undefined> = {
  projectHolds: (hold) => (hold.invoiceId ? { coll: 'invoices', id: hold.invoiceId } : opensProject(hold)),
  contracts: ({ id }) => opensProject({ projectId: id }),
  subcontracts: opensProject,
  subClaims: opensProject,
  equipmentDays: opensProject,
  fundStatements: opensProject,
  siteIssues: opensProject,
}

const BEGAN_AT: ByKind<IsoTime> = { shifts: ({ openedAt }) => openedAt }

export const VOID_KINDS = new Map<string, readonly [word: string, coll: ActivityKind]>([
  ['sale', ['فاتورة', 'invoices']],
  ['quote', ['عرض سعر', 'invoices']],
  ['return', ['راجع', 'invoices']],
  ['receipt', ['إيصال قبض', 'payments']],
  ['payout', ['إيصال صرف', 'expenses']],
])

/** The newest first. */
export function activityOf(books: ActivityBooks): ActivityItem[] {
  return [...writesIn(books, () => true), ...deletionsIn(books)].sort(inFeedOrder)
}

/** The feed of `books`, from one of earlier books that differ from them only in the records with these ids. */
export function mendActivity(
  earlier: readonly ActivityItem[],
  books: ActivityBooks,
  changed: ReadonlySet<RecordId>,
): ActivityItem[] {
  const rewritten = writesIn(books, (record) => mayName(record, changed))
  const replaced = new Set(rewritten.map(({ id }) => id))
  const kept = earlier.filter(
    ({ id, action, docId }) => action !== 'delete' && !changed.has(docId) && !replaced.has(id),
  )
  return kept.concat(rewritten, deletionsIn(books)).sort(inFeedOrder)
}

function inFeedOrder(a: ActivityItem, b: ActivityItem): number {
  return compareText(b.at, a.at) || rankOf(a) - rankOf(b)
}

const RANKS = new Map<ListName, number>(ACTIVITY_COLLECTIONS.map((coll, rank) => [coll, rank]))

function rankOf({ action, coll }: ActivityItem): number {
  return action === 'delete' ? RANKS.size : (RANKS.get(coll) ?? RANKS.size)
}

function deletionsIn({ voids = NO_ROWS, trail = NO_ROWS }: ActivityBooks): ActivityItem[] {
  return [...voids.map(voidItem), ...trail.map(trailItem)]
}

function writesIn(books: ActivityBooks, isWanted: (record: StoredRecord) => boolean): ActivityItem[] {
  const items: ActivityItem[] = []
  for (const coll of ACTIVITY_COLLECTIONS) gatherWrites(coll, books, isWanted, items)
  return items
}

function gatherWrites<Kind extends ActivityKind>(
  coll: Kind,
  books: ActivityBooks,
  isWanted: (record: StoredRecord) => boolean,
  items: ActivityItem[],
): void {
  const records: readonly ListedRecord<Kind>[] = books[coll] ?? NO_ROWS
  for (const record of records) {
    if (!isWanted(record) || IS_SILENT[coll]?.(record)) continue
    const { id: docId, updatedAt } = record
    const { label, detail } = activityLabel(coll, record, books)
    const opens = OPENS[coll]?.(record)
    const add = (action: ActivityAction, at: IsoTime, by?: string, byName?: string) =>
      items.push({
        id: `${action}:${coll}:${docId}`,
        at,
        action,
        coll,
        docId,
        label,
        detail,
        by,
        byName,
        opens,
      })

    const createdAt = record.createdAt ?? BEGAN_AT[coll]?.(record) ?? ''
    if (createdAt) add('create', createdAt, record.createdBy, record.createdByName)
    if (updatedAt && updatedAt > createdAt) add('edit', updatedAt, record.updatedBy, record.updatedByName)
  }
}

function voidItem(row: VoidRecord): ActivityItem {
  const { id, kind, number, party, deletedAt, deletedBy } = row
  const [word, coll] = VOID_KINDS.get(kind) ?? ['مستند', 'invoices']
  return {
    id: `void:${id}`,
    at: deletedAt ?? '',
    action: 'delete',
    coll,
    docId: id,
    label: `${word} #${number}`,
    detail: party,
    by: deletedBy,
    // The row is written by the deletion itself, so its author's name is the deleter's.
    byName: row.deletedByName ?? (row.createdBy === deletedBy ? row.createdByName : undefined),
  }
}

function trailItem({ id, at = '', coll, docId, label, by, byName }: TrailEntry): ActivityItem {
  return { id: `trail:${id}`, at, action: 'delete', coll, docId, label, by, byName }
}

/** A criterion that is empty lets everything through. */
export function filterActivity(
  items: readonly ActivityItem[],
  { by, action, coll }: ActivityFilter = {},
): readonly ActivityItem[] {
  if (!by && !action && !coll) return items
  return items.filter(
    (item) => (!by || item.by === by) && (!action || item.action === action) && (!coll || item.coll === coll),
  )
}

/** Everybody who acted, the most recent first, under the name of his newest item. */
export function activityPeople(items: readonly ActivityItem[]): { uid: string; name: string }[] {
  const names = new Map<string, string>()
  for (const { by, byName } of items) {
    if (by && !names.has(by)) names.set(by, cleanText(byName) ?? 'عضو')
  }
  return Array.from(names, ([uid, name]) => ({ uid, name }))
}

export function activityWindow(
  items: readonly ActivityItem[],
  days: number,
  now: Date | number = Date.now(),
): { shown: ActivityItem[]; older: boolean } {
  const cutoff = isoTime(Number(now) - days * DAY_MS)
  const shown = items.filter(({ at }) => at >= cutoff)
  return { shown, older: shown.length < items.length }
}
