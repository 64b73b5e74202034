/** Movements written straight onto a customer's or a supplier's account, without a document. */
import { RETURNED_CHEQUE } from '@/core/money/cheques'
import { groupedBy, NO_ROWS, type Rows, recordsWith, rememberLast } from '@/core/records/lists'
import type { ImportMark, RecordId, StoredRecord } from '@/core/records/record'
import type { Payment } from '@/core/sales/payment'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

export type PartyKind = 'customer' | 'supplier'

/** "credit" is money on account, "bill" a supplier's bill or goods sent back, "fx" an exchange difference. */
export type EntryKind = 'opening' | 'adjustment' | 'credit' | 'bill' | 'fx'

export type PartyEntry = StoredRecord & {
  readonly party: PartyKind
  readonly partyId: RecordId
  readonly kind: EntryKind
  /** Above zero it raises what a customer owes, or what is owed to a supplier. */
  readonly amount: MoneyAmount
  readonly date: IsoDay
  /** The payment method of money that moved. */
  readonly method?: string
  readonly bankAccountId?: RecordId
  /** The user whose drawer the cash went into, or came out of, where that is not the writer. */
  readonly drawerOf?: string
  readonly note?: string
  /** An exchange difference names its currency and has neither a rate nor a foreign amount. Goods sent back have no rate. */
  readonly currency?: string
  readonly rate?: number
  readonly amountForeign?: MoneyAmount
  /** The bill is for goods to sell, not an expense. */
  readonly stockPurchase?: boolean
  /** The expense category of any other bill. */
  readonly categoryId?: RecordId
  /** The bill pays a subcontractor what was held back. */
  readonly hold?: 'release'
  /** On a customer's credit, the project that the money was given for, spent on or returned from. */
  readonly projectId?: RecordId
  /** Ties it to a payment from credit, or to the record on a supplier's account whose exchange difference it is. */
  readonly batchId?: RecordId
  /** The collection or the refund that it belongs to. */
  readonly groupId?: RecordId
  /** What all rows of that collection came to. */
  readonly groupAmount?: MoneyAmount
  readonly fromBalance?: boolean
  /** It had paid a sale that was deleted or given to another customer, and has the id of that payment. */
  readonly wasPayment?: boolean
  /** It was recorded on another customer's account first. Like what had paid a sale, it pays his sales by itself. */
  readonly moved?: boolean
  /** The payments and entries that it takes back, of a cheque that bounced. While it stands, they say so. */
  readonly bounces?: readonly RecordId[]
  /** The bank took this money back with its cheque, or it spent such money as credit. */
  readonly bounced?: boolean
  readonly receiptNumber?: number
  readonly payoutNumber?: number
  /** The letter of the member who gave out its number; none for the owner's. It is part of that number. */
  readonly series?: string
  /** What the account still owed when the voucher was issued. */
  readonly remainingAtIssue?: MoneyAmount
  /** The return that wrote it: a supplier's negative bill, or a customer's discount that is taken back. */
  readonly returnId?: RecordId
  /** What the returned goods had cost beyond this credit, where none are left on the shelf to carry it. */
  readonly unclaimedCost?: MoneyAmount
  /** What a customer's opening balance was before it was put right, each amount until then. */
  readonly formerly?: readonly { readonly amount: MoneyAmount; readonly until: IsoTime }[]
  /** `prior` is the opening balance that the import replaced; undoing the import puts it back. */
  readonly imported?: OpeningMark
}

type OpeningMark = ImportMark & {
  readonly prior?: Pick<PartyEntry, 'amount' | 'date' | 'note'> & {
    /** Where an earlier import had written that one, which can still be taken back after this. */
    readonly imported?: OpeningMark
  }
}

/** The amount as it was agreed in another currency, and what one unit of that cost. */
export type ForeignFigures = Required<Pick<PartyEntry, 'currency' | 'rate' | 'amountForeign'>>

/** A customer and a supplier may share an id: whoever wants one of them asks for his side as well. */
export const entriesByParty = groupedBy(({ partyId }: PartyEntry) => partyId)

export const entriesByCustomer = groupedBy(({ party, partyId }: PartyEntry) =>
  party === 'customer' ? partyId : undefined,
)

/** From the party, so that two phones which write his opening balance offline write one. An older one keeps its own id. */
export function openingId({ party, partyId }: Pick<PartyEntry, 'party' | 'partyId'>): RecordId {
  return `${party}-${partyId}-opening`
}

/** What is kept of a customer's opening balance once it is put right. An amount that no other entry has met was a mere slip. */
export function formerAmounts(
  opening: PartyEntry | undefined,
  entries: Rows<PartyEntry>,
  now: IsoTime,
): PartyEntry['formerly'] {
  if (!opening) return undefined
  const { partyId, amount, createdAt = '', formerly = NO_ROWS } = opening
  const since = formerly.at(-1)?.until ?? createdAt
  const his = entriesByCustomer(entries).get(partyId) ?? NO_ROWS
  const hasMetOthers = his.some((entry) => (entry.createdAt ?? '') > since)
  return hasMetOthers ? [...formerly, { amount, until: now }] : opening.formerly
}

/** A customer's entries without the debts that were typed since that moment. What was typed later took none of what he had spent. */
export const withoutDebtsSince = (entries: readonly PartyEntry[], moment: IsoTime): PartyEntry[] =>
  entries.map((entry) => (entry.kind === 'credit' ? entry : { ...entry, amount: owedBy(entry, moment) }))

function owedBy({ amount, createdAt = '', formerly }: PartyEntry, moment: IsoTime): MoneyAmount {
  if (createdAt > moment) return Math.min(0, amount)
  const then = formerly?.find(({ until }) => until > moment)
  // Credit that it was until then is gone.
  return then ? Math.min(Math.max(0, then.amount), amount) : amount
}

/** The note of credit that was paid back in money. */
export const CREDIT_REFUND_NOTE = 'ردّ رصيد نقدًا'

/** What the app calls and notes money that a customer pays on his account: it is an advance only if he owed nothing. */
export const ON_ACCOUNT_NOTE = 'تسديد على الحساب'
export const ADVANCE_NOTE = 'دفعة مقدّمة'

/**
 * Of one party's entries, the money with which a customer paid what already stood on his account, such as an opening
 * balance. His sales are paid by payments of their own. It is told by what stood there when the money was written: its receipt
 * may be printed by the time that an older sale is typed and paid from it.
 */
export function debtPayments(entries: Rows<PartyEntry>): ReadonlySet<RecordId> {
  let owed = sumOf(entries, ({ kind, amount }) => (kind === 'opening' ? amount : 0))
  // No entry of a supplier is such money, and those of years take long to sort.
  const others = (entries ?? NO_ROWS).filter(({ party, kind }) => party === 'customer' && kind !== 'opening')
  const paying = new Set<RecordId>()
  for (const { id, kind, amount, moved } of others.sort(firstWrittenFirst)) {
    if (kind === 'credit' && amount < 0 && (moved || owed > 0)) paying.add(id)
    owed += amount
  }
  return paying
}

export type Written = Pick<PartyEntry, 'date' | 'amount'> & Partial<Pick<PartyEntry, 'id' | 'createdAt'>>

const writtenAt = ({ createdAt, date }: Written) => createdAt ?? date

/** Of what was written in one instant, money that came in leads: the rest may have come out of it. */
export const firstWrittenFirst = (a: Written, b: Written) =>
  compareText(writtenAt(a), writtenAt(b)) || a.amount - b.amount || compareText(a.id, b.id)

export function entryLabel(
  entry: Pick<PartyEntry, 'kind' | 'party' | 'amount' | 'note' | 'returnId'>,
  paysDebt = false,
): string {
  if (entry.kind === 'opening') return 'رصيد سابق'
  if (entry.kind === 'adjustment') return 'تسوية'
  if (entry.kind === 'bill') return entry.returnId ? 'راجع للمورّد' : 'فاتورة مورّد'
  if (entry.kind === 'fx') return 'فرق صرف'
  if (entry.party === 'supplier') return isSupplierRefund(entry) ? 'مبلغ مستردّ' : 'سداد'
  if (entry.note === CREDIT_REFUND_NOTE) return CREDIT_REFUND_NOTE
  if (entry.note?.startsWith(RETURNED_CHEQUE)) return entry.note
  if (entry.amount >= 0) return 'خصم من الرصيد'
  return paysDebt ? ON_ACCOUNT_NOTE : ADVANCE_NOTE
}

/** Money that paid a debt was once noted as an advance too. */
export function entryNote(note: string | undefined, paysDebt: boolean): string | undefined {
  return paysDebt && note === ADVANCE_NOTE ? ON_ACCOUNT_NOTE : note
}

/** Money that a supplier has given back. */
export function isSupplierRefund({
  party,
  kind,
  amount,
}: Pick<PartyEntry, 'party' | 'kind' | 'amount'>): boolean {
  return party === 'supplier' && kind === 'credit' && amount > 0
}

/**
 * Money given back to a customer. Credit that was taken off with a batch id has paid a sale instead, and what left with a returned
 * cheque went to the bank.
 */
export function isGivenBack({
  party,
  kind,
  amount,
  batchId,
  bounces,
}: Pick<PartyEntry, 'party' | 'kind' | 'amount' | 'batchId' | 'bounces'>): boolean {
  return party === 'customer' && kind === 'credit' && amount > 0 && !batchId && !bounces
}

/**
 * What an entry adds to the money received from customers. Below zero, the bank took it back with a cheque: all of it, also what
 * had paid sales.
 */
export function receivedBy({
  party,
  kind,
  amount,
  bounces,
}: Pick<PartyEntry, 'party' | 'kind' | 'amount' | 'bounces'>): MoneyAmount {
  return party === 'customer' && kind === 'credit' && (amount < 0 || bounces) ? -amount : 0
}

/**
 * The same for the payments of single documents: each that the bank took back stands there once more, below zero and on the day on
 * which it left.
 */
export const withTakenBack = rememberLast((payments: Rows<Payment>, entries: Rows<PartyEntry>) => {
  const takenBack = (entries ?? NO_ROWS).flatMap(({ date, bounces = NO_ROWS }) =>
    recordsWith(bounces, payments).map((payment) => ({ ...payment, date, amount: -payment.amount })),
  )
  return takenBack.length > 0 ? [...(payments ?? NO_ROWS), ...takenBack] : payments
})

/** The entries that took credit off the account for these payments. They are deleted together. */
export function pairedCreditEntries<Entry extends Pick<PartyEntry, 'batchId'>>(
  payments: Rows<Pick<Payment, 'fromBalance' | 'batchId'>>,
  entries: Rows<Entry>,
): Entry[] {
  const batchIds = new Set<RecordId | undefined>()
  for (const { fromBalance, batchId } of payments ?? NO_ROWS) {
    if (fromBalance && batchId) batchIds.add(batchId)
  }
  return batchIds.size > 0 ? (entries ?? NO_ROWS).filter((entry) => batchIds.has(entry.batchId)) : []
}
