/** Which records the list of the space shows, and what they come to. */
import { homeAmount, type PfRateBook } from '@/core/personal/rates'
import { DEBT_KINDS, earlierFirst, INFLOW, type PersonalTxn } from '@/core/personal/transactions'
import { kept, perRecord } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { mendSorted } from '@/core/records/sorted'
import { normalizeArabic } from '@/core/values/arabicText'
import { type IsoMonth, monthOf } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export const KIND_FILTERS = [
  { value: 'all', label: 'الكل' },
  { value: 'expense', label: 'مصروف' },
  { value: 'income', label: 'دخل' },
  { value: 'transfer', label: 'تحويل' },
  { value: 'debt', label: 'ديون' },
] as const

export type KindFilter = (typeof KIND_FILTERS)[number]['value']

export type RecordFilters = {
  readonly search: string
  readonly kind: KindFilter
  /** The empty text for all, as of the month and the tag. */
  readonly account: RecordId
  /** Absent for all: the empty text means the records that nobody has sorted. */
  readonly category?: RecordId
  readonly tag: string
  readonly month: IsoMonth
}

/** With what another page opens the list. */
export type RecordsStart = { readonly [Name in 'kind' | 'account' | 'category' | 'tag' | 'month']?: string }

export const NO_FILTERS: RecordFilters = { search: '', kind: 'all', account: '', tag: '', month: '' }

export function filtersOf({
  kind,
  account = '',
  category,
  tag = '',
  month = '',
}: RecordsStart): RecordFilters {
  const known = KIND_FILTERS.find(({ value }) => value === kind)
  return { ...NO_FILTERS, kind: known?.value ?? 'all', account, category, tag, month }
}

/** How many are set in the folded part of the page. */
export function foldedCount({ account, tag, month }: RecordFilters): number {
  return [account, tag, month].filter(Boolean).length
}

export function isFiltering(filters: RecordFilters): boolean {
  const { search, kind, category } = filters
  return Boolean(search.trim()) || kind !== 'all' || category !== undefined || foldedCount(filters) > 0
}

const laterFirst = (a: PersonalTxn, b: PersonalTxn) => earlierFirst(b, a)

/** All records, the newest first. A new one is put in its place, and the others are not sorted again. */
export const newestTxns = kept<PersonalTxn, readonly PersonalTxn[]>(
  (txns) => [...txns].sort(laterFirst),
  (sorted, changes) => mendSorted(sorted, changes, laterFirst),
)

/** What a record itself says. There may be many thousands, and only a change of one works it out again. */
export const wordsOf = perRecord(({ payee, person, note, tags = [] }: PersonalTxn) =>
  normalizeArabic([payee, person, note, ...tags].filter(Boolean).join(' ')),
)

type Named = { readonly id: RecordId; readonly name: string }

const isKindOf = (filter: KindFilter, { kind }: PersonalTxn) =>
  filter === 'all' || kind === filter || (filter === 'debt' && DEBT_KINDS.has(kind))

/** A transfer is of no category, and so are debts: neither of them was left unsorted. */
const isUnsorted = ({ kind, categoryId }: PersonalTxn) =>
  !categoryId && (kind === 'expense' || kind === 'income')

/** The name of its account or category finds a record too. */
export function filterRecords(
  txns: readonly PersonalTxn[],
  filters: RecordFilters,
  named: readonly Named[],
): readonly PersonalTxn[] {
  if (!isFiltering(filters)) return txns
  const { kind, account, category, month } = filters
  const key = normalizeArabic(filters.search)
  const tag = normalizeArabic(filters.tag)
  const found = new Set(
    key && named.flatMap(({ id, name }) => (normalizeArabic(name).includes(key) ? id : [])),
  )
  const isFound = (txn: PersonalTxn) =>
    wordsOf(txn).includes(key) ||
    [txn.categoryId, txn.accountId, txn.toAccountId].some((id) => id !== undefined && found.has(id))

  return txns.filter(
    (txn) =>
      isKindOf(kind, txn) &&
      (!month || monthOf(txn.on) === month) &&
      (!account || txn.accountId === account || txn.toAccountId === account) &&
      (category === undefined || (category ? txn.categoryId === category : isUnsorted(txn))) &&
      (!tag || txn.tags?.some((own) => normalizeArabic(own) === tag)) &&
      (!key || isFound(txn)),
  )
}

export type RecordTotals = {
  readonly income: MoneyAmount
  readonly expense: MoneyAmount
  /** Currencies without a rate: their records count in neither. */
  readonly missing: readonly string[]
}

/** On which side a record counts. Money held for somebody else is neither earned nor spent. */
function sideOf({ kind, held }: PersonalTxn, listed: KindFilter): 'income' | 'expense' | undefined {
  if (listed === 'debt') return INFLOW.has(kind) ? 'income' : 'expense'
  if (listed === 'transfer') return 'expense'
  return !held && (kind === 'income' || kind === 'expense') ? kind : undefined
}

/** In the home currency. Debts and transfers are neither earned nor spent, and count only where they alone are listed. */
export function totalsOf(
  txns: readonly PersonalTxn[],
  rates: PfRateBook,
  listed: KindFilter = 'all',
): RecordTotals {
  const sums = { income: 0, expense: 0 }
  const missing = new Set<string>()
  for (const txn of txns) {
    const side = sideOf(txn, listed)
    if (!side) continue
    const value = homeAmount(txn, rates)
    if (value === null) missing.add(txn.currency)
    else sums[side] += value
  }
  return { ...sums, missing: [...missing].sort() }
}
