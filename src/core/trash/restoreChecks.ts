/** Who sees an item of the trash, whether it may be put back, and in which order several are. */
import type { Books } from '@/core/books'
import { daysSettledBy } from '@/core/projects/settledDays'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { paidForBy } from '@/core/sales/builtOn'
import { salesUndoneBy } from '@/core/sales/returns'
import { deletedUnseen, keptGoneProblem } from '@/core/stock/merge/mergedInto'
import { type CapabilitySet, isInCharge } from '@/core/team/capabilities'
import { namedDrawerProblem } from '@/core/till/othersDrawers'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { anyDayLockProblem } from '@/core/values/refusal'
import { SKIP_TEXT } from './preflight'
import { type DeleteKind, inKindOrder, inOrderOf, mayDelete, recordIn, recordsOfKind } from './targets'
import { recordsIn, type TrashItem, type TrashPayload, trashId } from './trashItem'

export const CUSTOMER_GONE = 'زبونها في السلة أو حُذف، استعده أولًا'

/** What a record names comes back before it: goods before their sales, and credit before the sales that it paid. */
export const RESTORE_KIND_ORDER: readonly DeleteKind[] = [
  'product',
  'customer',
  'purchase',
  'entry',
  'invoice',
  'payment',
  'expense',
  'closing',
]

/**
 * A document comes back after what it was built on, and after the older ones: the average cost then finds the way that it
 * came. Credit is there before it pays anything. Merges are taken back from the last to the first.
 */
export function restoreOrder(items: readonly TrashItem[]): TrashItem[] {
  const mergedAt = ({ payload }: TrashItem) =>
    payload.kind === 'product' ? payload.merge.mergedAt : undefined
  const writtenAt = ({ payload }: TrashItem) => recordIn(payload).createdAt
  const isFromCredit = ({ payload }: TrashItem) => payload.kind === 'payment' && !!payload.payment.fromBalance
  const sorted = [...items].sort(
    (a, b) =>
      compareText(mergedAt(b), mergedAt(a)) ||
      Number(isFromCredit(a)) - Number(isFromCredit(b)) ||
      compareText(writtenAt(a), writtenAt(b)),
  )
  const byTrashId = byId(sorted)
  const money = sorted.filter((item) => item.kind === 'payment' && !isFromCredit(item))
  const comesAfter = ({ payload }: TrashItem) => {
    if (payload.kind !== 'invoice') return NO_ROWS
    const { invoice, payments = NO_ROWS } = payload
    const builtOn = [...salesUndoneBy(invoice), paidForBy(invoice) ?? ''].flatMap(
      (id) => byTrashId.get(trashId('invoice', id)) ?? NO_ROWS,
    )
    if (!payments.some(({ fromBalance }) => fromBalance)) return builtOn
    // What was paid before it, beyond another sale, may have left that credit.
    return [...builtOn, ...money.filter((paid) => compareText(writtenAt(paid), invoice.createdAt) < 0)]
  }
  return inOrderOf(inKindOrder(sorted, RESTORE_KIND_ORDER), comesAfter)
}

/** Whoever may not see such a record among the books does not see here what it came to either. */
export function isShownTo(
  { payload }: Pick<TrashItem, 'payload'>,
  { seeCost, manageExpenses }: CapabilitySet,
  uid: string | undefined,
): boolean {
  if (payload.kind === 'purchase') return seeCost
  if (payload.kind === 'expense') return manageExpenses || payload.expense.createdBy === uid
  return manageExpenses || payload.kind !== 'entry' || payload.entry.party !== 'supplier'
}

/**
 * The right to delete a kind is the right to restore it, and to purge it. A product lies there since it was merged, and who may
 * merge may take that back.
 */
export function trashRightProblem(
  { kind, payload }: TrashItem,
  can: CapabilitySet | undefined,
  uid: string | undefined,
): string | null {
  const entry = payload.kind === 'entry' ? payload.entry : undefined
  if (!mayDelete(can, kind, entry) || (can && kind === 'product' && !isInCharge(can)))
    return SKIP_TEXT.no_permission
  // The server finds a purchase bill in the trash, and takes it back with the drawers that it names there.
  return kind === 'purchase' ? null : namedDrawerProblem(recordsIn(payload), uid, can)
}

type RestoreOptions = {
  readonly can?: CapabilitySet
  /** Who restores. */
  readonly uid?: string
  readonly closedThrough?: IsoDay
  /** The ids of the items that the same run restores. */
  readonly alsoRestoring?: ReadonlySet<string>
}

export function restoreProblem(books: Books, item: TrashItem, options: RestoreOptions = {}): string | null {
  const isLocked = anyDayLockProblem(daysOf(item.payload), options.closedThrough) !== null
  return (
    trashRightProblem(item, options.can, options.uid) ??
    (isLocked ? SKIP_TEXT.closed_period : linkProblem(books, item.payload, options.alsoRestoring))
  )
}

function daysOf(payload: TrashPayload): IsoDay[] {
  switch (payload.kind) {
    case 'invoice':
      return [payload.invoice, ...(payload.payments ?? NO_ROWS), ...(payload.stayed ?? NO_ROWS)].map(
        ({ date }) => date,
      )
    case 'payment':
      return [payload.payment.date]
    case 'entry':
      return [payload.entry.date]
    case 'expense':
      return [payload.expense.date]
    case 'closing':
      return [payload.closing.date]
    case 'purchase':
      return [payload.purchase.date]
    case 'customer':
      return (payload.entries ?? NO_ROWS).map(({ date }) => date)
    case 'product':
      return [payload.merge.mergedOn]
  }
}

/** A record must not come back naming one that is gone. */
function linkProblem(
  books: Books,
  payload: TrashPayload,
  alsoRestoring?: ReadonlySet<string>,
): string | null {
  // Asked between the writes of a run, when an index would serve a single question.
  const exists = (kind: DeleteKind, id: RecordId) => recordsOfKind(books, kind)?.some((row) => row.id === id)
  const willExist = (kind: DeleteKind, id: RecordId) =>
    alsoRestoring?.has(trashId(kind, id)) || exists(kind, id)

  if (!salesOf(payload).every((id) => willExist('invoice', id)))
    return 'فاتورتها في السلة أو حُذفت، استعدها أولًا'
  const customerId = customerOf(payload)
  if (customerId && !willExist('customer', customerId)) return CUSTOMER_GONE

  if (payload.kind === 'entry' || payload.kind === 'expense') return daysProblem(books, payload)
  if (payload.kind !== 'product') return null
  const isUnseen = deletedUnseen(books.trail, books.catalog).includes(payload.product.id)
  if (!isUnseen && !exists('product', payload.merge.into))
    return keptGoneProblem(payload.merge, books.catalog)
  return exists('product', payload.product.id) ? 'الصنف موجود في الأصناف بالفعل' : null
}

/** Those that a payment, or a return, belongs to. */
function salesOf(payload: TrashPayload): readonly RecordId[] {
  if (payload.kind === 'payment') return [payload.payment.invoiceId]
  return payload.kind === 'invoice'
    ? payload.invoice.items.flatMap(({ sourceId }) => sourceId ?? NO_ROWS)
    : NO_ROWS
}

function customerOf(payload: TrashPayload): RecordId | undefined {
  if (payload.kind === 'invoice') return payload.invoice.customerId
  return payload.kind === 'entry' && payload.entry.party === 'customer' ? payload.entry.partyId : undefined
}

/** He is deleted for good, and his account opens again for money that comes back. A bill brings him along. */
export function supplierOf(payload: TrashPayload): RecordId | undefined {
  if (payload.kind === 'expense') return payload.expense.supplierId
  return payload.kind === 'entry' && payload.entry.party === 'supplier' ? payload.entry.partyId : undefined
}

/** Days that were changed or settled in another way since would be paid for a second time. */
function daysProblem(
  books: Books,
  payload: Extract<TrashPayload, { readonly kind: 'entry' | 'expense' }>,
): string | null {
  const { kind, days = NO_ROWS } = payload
  if (days.length === 0) return null
  const { id } = kind === 'entry' ? payload.entry : payload.expense
  const standing = new Set(daysSettledBy(books, kind, id))
  return days.every((day) => standing.has(day))
    ? null
    : 'الأيام التي سدّدها تغيّرت أو سُدّدت من جديد، فسجّلها من صفحتها'
}
