/** The accounts of the personal space: where the owner's own money lies, each in one currency. */
import type { Rows } from '@/core/records/lists'
import { cleanText, type StoredRecord } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { isPfCurrency } from './currencies'

/** In the order in which kinds rank wherever accounts are listed. */
export const PF_ACCOUNT_KINDS = [
  { id: 'cash', label: 'نقد' },
  { id: 'bank', label: 'حساب مصرفي' },
  { id: 'wallet', label: 'محفظة إلكترونية' },
  { id: 'card', label: 'بطاقة' },
  { id: 'savings', label: 'ادخار' },
] as const

export type PfAccountKind = (typeof PF_ACCOUNT_KINDS)[number]['id']

/** "held": the user holds the person's money. "given": the person holds the user's. */
export type PfCustody = { readonly person: string; readonly side: 'held' | 'given' }

export type PersonalAccount = StoredRecord & {
  readonly name: string
  readonly kind: PfAccountKind
  readonly currency: string
  readonly opening: MoneyAmount
  /** Before this day the opening balance does not count. */
  readonly openingOn?: IsoDay
  /** Stays out of net worth. */
  readonly excluded?: boolean
  readonly custody?: PfCustody
  readonly note?: string
  readonly icon?: string
  readonly archived?: boolean
  /** The mark of the batch that created it. */
  readonly batch?: string
}

type AccountInput = {
  readonly name?: string
  readonly kind?: string
  readonly currency?: string
  readonly opening?: number
  readonly openingOn?: string
  readonly custody?: PfCustody | null
}

/** -1 for a kind that this version does not know. */
const rankOf = (kind: string | undefined) => PF_ACCOUNT_KINDS.findIndex(({ id }) => id === kind)

export function accountKindLabel(kind: string): string {
  return PF_ACCOUNT_KINDS[rankOf(kind)]?.label ?? 'حساب'
}

/** The money in it is somebody else's. */
export function isHeldAccount(account: Pick<PersonalAccount, 'custody'> | undefined): boolean {
  return account?.custody?.side === 'held'
}

/** The accounts that are not archived, by kind and then by name. */
export function liveAccounts(accounts: Rows<PersonalAccount>): PersonalAccount[] {
  return (accounts ?? [])
    .filter(({ archived }) => !archived)
    .sort((a, b) => rankOf(a.kind) - rankOf(b.kind) || compareText(a.name, b.name))
}

/** The account that a new record starts with: cash in that currency, if there is such a one. */
export function defaultAccount(accounts: Rows<PersonalAccount>, currency: string): PersonalAccount | null {
  const live = liveAccounts(accounts)
  const inCurrency = live.filter((account) => account.currency === currency)
  return inCurrency.find(({ kind }) => kind === 'cash') ?? inCurrency[0] ?? live[0] ?? null
}

/** An opening balance may be below zero: an overdrawn card opens so. */
export function accountProblem(input: AccountInput): string | null {
  if (!cleanText(input.name)) return 'اكتب اسم الحساب.'
  if (rankOf(input.kind) < 0) return 'اختر نوع الحساب.'
  if (!isPfCurrency(input.currency)) return 'اختر العملة.'
  if (!Number.isFinite(input.opening ?? 0)) return 'اكتب الرصيد الافتتاحي بالأرقام.'
  if (input.openingOn && !isIsoDay(input.openingOn)) return 'اختر تاريخ الرصيد الافتتاحي.'
  if (input.custody && !cleanText(input.custody.person)) return 'اكتب اسم الشخص.'
  return amountLimitProblem(input.opening ?? 0)
}
