/** An item of the trash: full copies of all that one deletion removed, kept so that it can be put back. */
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import type { Cheque } from '@/core/money/cheques'
import type { AccountClosing } from '@/core/parties/closing'
import type { CustomerRecord } from '@/core/parties/parties'
import { openingId, type PartyEntry } from '@/core/parties/partyEntry'
import type { SiteIssue } from '@/core/projects/site/siteMaterials'
import type { Purchase } from '@/core/purchases/purchase'
import { groupBy } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { StockBatch } from '@/core/stock/batches'
import type { MergedProduct } from '@/core/stock/merge/mergeRecord'
import type { SerialUnit } from '@/core/stock/serials'
import type { StockMove } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, type IsoDay, type IsoTime, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { type DeleteKind, type DeleteTarget, recordAmount, recordIn, recordLabel } from './targets'

export const DEFAULT_TRASH_DAYS = 15

/** The cheques that its money had cleared, as they stood. The deletion made them pending again. */
type WithCheques = { readonly cheques?: readonly Cheque[] }

export type DeletedInvoice = WithCheques & {
  readonly invoice: InvoiceRecord
  readonly payments: readonly Payment[]
  readonly moves: readonly StockMove[]
  /** The entries that took credit off the account for those payments. */
  readonly entries: readonly PartyEntry[]
  /** Payments whose money stayed in the books, as the customer's credit. */
  readonly stayed?: readonly Payment[]
}

export type DeletedPayment = WithCheques & {
  readonly payment: Payment
  /** Whose sale it had paid. Older items don't tell. */
  readonly customerId?: RecordId
  /** What his credit had paid beside it. */
  readonly payments?: readonly Payment[]
  readonly entries: readonly PartyEntry[]
}

export type DeletedCustomer = WithCheques & {
  readonly customer: CustomerRecord
  readonly entries: readonly PartyEntry[]
}

/** All that went with the bill. The batches and pieces that later documents use stayed in the books. */
export type DeletedPurchase = {
  readonly purchase: Purchase
  readonly moves: readonly StockMove[]
  readonly batches: readonly StockBatch[]
  readonly units: readonly SerialUnit[]
  /** What it had sent on to a site. */
  readonly issues: readonly SiteIssue[]
}

export type TrashPayload = WithCheques & AnyPayload

/** The days of workers or machines that it had settled. */
type WithDays = { readonly days?: readonly RecordId[] }

type AnyPayload =
  | ({ readonly kind: 'invoice' } & DeletedInvoice)
  | ({ readonly kind: 'payment' } & DeletedPayment)
  | ({ readonly kind: 'entry'; readonly entry: PartyEntry } & WithDays)
  | ({
      readonly kind: 'expense'
      readonly expense: Expense
      readonly entries: readonly PartyEntry[]
    } & WithDays)
  | { readonly kind: 'closing'; readonly closing: AccountClosing }
  | ({ readonly kind: 'customer' } & DeletedCustomer)
  | ({ readonly kind: 'purchase' } & DeletedPurchase)
  | ({ readonly kind: 'product' } & MergedProduct)

/** Handed to several deletions, so that the bin shows their items as one. */
export type TrashGroup = {
  readonly groupId: RecordId
  readonly groupLabel: string
  readonly reason?: string
  /** Its items record no audit events of their own: whoever made the group records one summary. */
  readonly quiet: boolean
}

/** Who deleted, when, and together with what. */
type Circumstances = {
  readonly groupId: RecordId
  readonly groupLabel: string
  readonly deletedAt: IsoTime
  readonly by?: string
  readonly byName?: string
  readonly reason?: string
  /** "admin" marks what the product's support deleted. */
  readonly source: 'client' | 'admin'
}

export type TrashItem = Circumstances & {
  readonly id: string
  readonly kind: DeleteKind
  readonly docId: RecordId
  readonly label: string
  readonly date?: IsoDay
  readonly amount?: MoneyAmount
  /** When it goes for good. The phone never writes this. */
  readonly purgeAt?: IsoTime
  readonly payload: TrashPayload
}

export function newTrashGroup(groupLabel: string, reason?: string, quiet = false): TrashGroup {
  return withoutAbsent({ groupId: newId(), groupLabel, reason, quiet })
}

/** One id for each record, so that deleting it a second time writes over the first item. */
export function trashId(kind: DeleteKind, id: RecordId): string {
  return `${kind}-${id}`
}

/** As the trash knows it: a previous balance that is typed anew has the id of the deleted one, which stays there beside it. */
export function deletedEntryId(entry: PartyEntry): RecordId {
  const { id, createdAt } = entry
  return id === openingId(entry) ? `${id}-${createdAt}` : id
}

export function mergeLabel(name: string, intoName: string): string {
  return `دمج «${name}» في «${intoName}»`
}

/** `books` are those from before the deletion. Without a group label, the item's own label stands for it. */
export function buildTrashItem(
  books: Books,
  target: DeleteTarget,
  payload: TrashPayload,
  circumstances: Omit<Circumstances, 'groupLabel'> & { readonly groupLabel?: string },
): TrashItem {
  const { groupId, groupLabel, deletedAt, by, byName, reason, source } = circumstances
  const isMerge = payload.kind === 'product'
  const label = isMerge
    ? mergeLabel(payload.product.name, payload.merge.intoName)
    : recordLabel(books, payload)
  return withoutAbsent({
    id: trashId(target.kind, payload.kind === 'entry' ? deletedEntryId(payload.entry) : target.id),
    kind: target.kind,
    docId: target.id,
    label,
    date: dateOf(payload),
    amount: recordAmount(payload) || undefined,
    groupId,
    groupLabel: groupLabel || label,
    deletedAt,
    by,
    byName,
    reason,
    source,
    payload,
  })
}

/** The deleted record, and what else moves money with it. */
export function recordsIn(payload: TrashPayload) {
  const { payments = [], entries = [], stayed = [] }: Partial<DeletedInvoice> = payload
  return [recordIn(payload), ...payments, ...entries, ...stayed]
}

function dateOf(payload: TrashPayload): IsoDay | undefined {
  if (payload.kind === 'product') return payload.merge.mergedOn
  const record = recordIn(payload)
  return 'date' in record ? record.date : undefined
}

export function purgeDate(
  item: Pick<TrashItem, 'deletedAt' | 'purgeAt'>,
  days = DEFAULT_TRASH_DAYS,
): IsoTime {
  return item.purgeAt ?? isoTime(Date.parse(item.deletedAt) + days * DAY_MS)
}

/** What one deletion put into the bin. */
export type BinGroup = Pick<TrashItem, 'groupId' | 'label' | 'deletedAt' | 'byName' | 'reason' | 'source'> & {
  readonly items: readonly TrashItem[]
}

/** The latest deletion first. */
export function trashGroups(items: readonly TrashItem[]): BinGroup[] {
  const groups = [...groupBy(items, (item) => item.groupId).values()].flatMap((ofGroup) => {
    const [first] = ofGroup
    if (!first) return []
    const { groupId, groupLabel, deletedAt, byName, reason, source } = first
    return { groupId, label: groupLabel, deletedAt, byName, reason, source, items: ofGroup }
  })
  return groups.sort((a, b) => compareText(b.deletedAt, a.deletedAt))
}
