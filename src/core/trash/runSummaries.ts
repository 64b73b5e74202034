/** The one audit event that stands for a whole run of deletions, restores or purges. */
import type { AuditEvent, AuditInput } from '@/core/activity/auditEvent'
import type { Books } from '@/core/books'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { counted, NOUNS } from '@/core/values/counted'
import type { IsoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import type { DeletePreflight } from './preflight'
import { targetAmount, targetLabel } from './targets'
import type { TrashItem } from './trashItem'

export const BULK_REASON = 'حذف جماعي'

const REASON_MAX = 500

const LISTED_DOCUMENTS = 40

/** Who deletes and when, for callers that write the events themselves. */
export type DeletionAuthor = Pick<AuditEvent, 'by' | 'byName' | 'role'> & {
  readonly newId: () => RecordId
  readonly nowIso: IsoTime
  readonly source: TrashItem['source']
  readonly reason?: string
}

/** An event as far as the phone can fill it in. */
export type UnsentAuditEvent = Omit<AuditEvent, 'at'>

export function deletionEvent(
  subject: Omit<AuditInput, 'action'>,
  {
    newId,
    nowIso,
    by,
    byName,
    role,
    source,
    reason,
    isBulk = true,
  }: DeletionAuthor & { readonly isBulk?: boolean },
): UnsentAuditEvent {
  const bulkReason = reason ? `${BULK_REASON}: ${reason}` : BULK_REASON
  return withoutAbsent({
    ...subject,
    id: newId(),
    clientAt: nowIso,
    by,
    byName,
    role,
    source,
    action: 'delete',
    reason: (isBulk ? bulkReason : reason)?.slice(0, REASON_MAX),
  })
}

/** `books` are those from before the run. Only invoices count toward the amount: their payments are the same money. */
export function bulkSummary(
  books: Books,
  { run, skipped }: Pick<DeletePreflight, 'run' | 'skipped'>,
): AuditInput {
  const docs = run.slice(0, LISTED_DOCUMENTS).map((target) => targetLabel(books, target))
  return withoutAbsent({
    action: 'delete',
    coll: 'bulk',
    docId: 'bulk',
    label: counted(run.length, NOUNS.document),
    reason: BULK_REASON,
    amount:
      sumOf(run, (target) => (target.kind === 'invoice' ? targetAmount(books, target) : 0)) || undefined,
    before: withoutAbsent({ count: run.length, docs, skipped: skipped.length || undefined }),
  })
}

export function bulkSummaryAudit(
  books: Books,
  preflight: DeletePreflight,
  author: DeletionAuthor,
): UnsentAuditEvent {
  return deletionEvent(bulkSummary(books, preflight), author)
}

/** Nothing where no item was handled. */
export function binSummary(action: 'restore' | 'purge', items: readonly TrashItem[]): AuditInput | undefined {
  const [first] = items
  if (!first) return undefined
  const invoiceTotals = sumOf(items, ({ kind, amount = 0 }) => (kind === 'invoice' ? amount : 0))
  return withoutAbsent({
    action,
    coll: 'trash',
    docId: first.groupId,
    label:
      items.length === 1 ? first.label : `${first.groupLabel} (${counted(items.length, NOUNS.document)})`,
    amount: (action === 'restore' && invoiceTotals) || undefined,
    before: { count: items.length, docs: items.slice(0, LISTED_DOCUMENTS).map(({ label }) => label) },
  })
}
