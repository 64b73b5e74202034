/**
 * The records of the personal space: seven kinds, and which way each moves money.
 * An amount is a whole number of thousandths of the record's own currency.
 */
import { byId, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import { headLength } from '@/core/records/sorted'
import { compareText, toName } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export const PF_KIND_LABEL = {
  expense: 'مصروف',
  income: 'دخل',
  transfer: 'تحويل',
  lend: 'تسليف',
  borrow: 'استلاف',
  collect: 'استرجاع دين',
  repay: 'سداد دين',
} as const

export type PfTxnKind = keyof typeof PF_KIND_LABEL

/** The kinds whose amount enters the account; every other kind takes it out. */
export const INFLOW: ReadonlySet<PfTxnKind> = new Set(['income', 'borrow', 'collect'])

export const DEBT_KINDS: ReadonlySet<PfTxnKind> = new Set(['lend', 'borrow', 'collect', 'repay'])

/** A record without its id and the marks of its writing. */
export type PfTxnFields = {
  readonly kind: PfTxnKind
  readonly on: IsoDay
  /** Absent on a debt that stood before: no money moves. */
  readonly accountId?: RecordId
  readonly amount: MoneyAmount
  readonly currency: string
  /** Home units for one unit of `currency`. On a transfer it reads as `transferBasis` says. */
  readonly rate?: number
  /** The home currency when the rate was typed: only while it still is the home does the rate count. */
  readonly rateBase?: string
  readonly toAccountId?: RecordId
  /** What arrived, in `toCurrency`. */
  readonly toAmount?: MoneyAmount
  readonly toCurrency?: string
  readonly categoryId?: RecordId
  readonly tags?: readonly string[]
  readonly payee?: string
  /** The other side of a debt. */
  readonly person?: string
  readonly loanId?: RecordId
  /** The currency that the loan is counted in, where it is not that of the money that moved. */
  readonly loanCurrency?: string
  readonly loanAmount?: MoneyAmount
  readonly loanDue?: IsoDay
  /** The recurring bill that this pays, and which of its due days. */
  readonly billId?: RecordId
  readonly billDue?: IsoDay
  /** Money held for somebody else: it counts in none of the user's own months. */
  readonly held?: boolean
  /** The full price, where `amount` paid only a part of it. */
  readonly price?: MoneyAmount
  /** When the rest is due: in words, or as a day. */
  readonly restWhen?: string
  readonly restOn?: IsoDay
  /** The expense whose rest this one pays. */
  readonly restOf?: RecordId
  readonly note?: string
  /** An outside reference, such as the number of a line on a bank statement. */
  readonly ref?: string
  /** The mark of the batch that wrote it, by which the batch is undone. */
  readonly batch?: string
}

export type PersonalTxn = StoredRecord & PfTxnFields

export type OnDay = { readonly on: IsoDay; readonly createdAt?: IsoTime }

/** The order of records and rates: by day, then by the time of writing. */
export function earlierFirst(a: OnDay, b: OnDay): number {
  return compareText(a.on, b.on) || compareText(a.createdAt, b.createdAt)
}

/**
 * The same for records, and never undecided: of many years of records a few come or go, and a list that was mended must
 * be as one that is sorted anew.
 */
export function oldestTxnFirst(a: PersonalTxn, b: PersonalTxn): number {
  return earlierFirst(a, b) || compareText(a.id, b.id)
}

/**
 * Those of many records for which a condition holds, oldest first. The list stays the same one until a record of its own
 * comes or goes, so that whatever `perList` keeps of it stays as well.
 */
export function txnsWhere(
  holds: (txn: PersonalTxn) => boolean,
): (txns: Rows<PersonalTxn>) => readonly PersonalTxn[] {
  const chosen = groupedBy((txn: PersonalTxn) => (holds(txn) ? true : undefined), oldestTxnFirst)
  return (txns) => chosen(txns).get(true) ?? NO_ROWS
}

/** Those dated on or before the day; all of them without one. The records must stand oldest first. */
export function txnsThrough(sorted: readonly PersonalTxn[], day?: IsoDay): readonly PersonalTxn[] {
  const last = sorted.at(-1)
  // Hardly any record is dated ahead, so the list itself is nearly always the answer.
  if (!day || !last || last.on <= day) return sorted
  return sorted.slice(
    0,
    headLength(sorted, ({ on }) => on <= day),
  )
}

type Named = { readonly id: RecordId; readonly name: string }

export type TitleBooks = {
  readonly accounts: Rows<Named>
  readonly categories: Rows<Named>
  readonly txns?: Rows<PersonalTxn>
}

const nameIn = (rows: Rows<Named>, id: RecordId | undefined) => (id ? byId(rows).get(id)?.name : undefined)

/** What a list calls the record. A transfer names its other end, as seen from the viewed account. */
export function txnTitle(txn: PfTxnFields, books: TitleBooks, viewedAccountId?: RecordId): string {
  if (!txn.restOf) return ownTitle(txn, books, viewedAccountId)

  // A chain of rests is followed to its start; one that runs in a ring ends where it would repeat.
  const followed = new Set<RecordId>()
  let prefix = ''
  let current = txn
  while (current.restOf) {
    const paid = followed.has(current.restOf) ? undefined : byId(books.txns).get(current.restOf)
    if (!paid) return `${prefix}دفعة من الباقي`
    followed.add(paid.id)
    prefix += 'باقي ثمن '
    current = paid
  }
  return prefix + ownTitle(current, books)
}

function ownTitle(txn: PfTxnFields, books: TitleBooks, viewedAccountId?: RecordId): string {
  const person = txn.person?.trim() ?? ''
  switch (txn.kind) {
    case 'lend':
      return txn.accountId ? `سلّفت ${person}` : `لك عند ${person}`
    case 'borrow':
      return txn.accountId ? `استلفت من ${person}` : `عليك ${toName(person)}`
    case 'collect':
      return `استرجعت من ${person}`
    case 'repay':
      return `سدّدت ${toName(person)}`
    case 'transfer':
      return viewedAccountId && viewedAccountId === txn.toAccountId
        ? `تحويل من ${nameIn(books.accounts, txn.accountId) ?? ''}`
        : `تحويل إلى ${nameIn(books.accounts, txn.toAccountId) ?? ''}`
    default:
      return cleanText(txn.payee) ?? nameIn(books.categories, txn.categoryId) ?? PF_KIND_LABEL[txn.kind]
  }
}
