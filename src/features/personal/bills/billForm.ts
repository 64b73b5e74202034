/** A recurring bill as its form holds it. */
import type { PfBillInput } from '@/books/personal/bills'
import { BILL_REMIND_DAYS, type PersonalBill, type PfRhythm } from '@/core/personal/bills'
import { parsePf, pfDecimals, pfField } from '@/core/personal/moneyText'
import { newId, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { parseFilled } from '@/core/values/money'

export type BillForm = {
  /** Made with the form, so that a second press adds no second bill. */
  readonly id: RecordId
  readonly name: string
  /** The empty text for none, here and below. */
  readonly accountId: RecordId
  /** Counts while there is no account. */
  readonly currency: string
  readonly amount: string
  readonly categoryId: RecordId
  readonly rhythm: PfRhythm
  readonly startOn: IsoDay
  readonly endOn?: IsoDay
  /** As text, for the picker. */
  readonly remindDays: string
  readonly note: string
}

export function billFormOf(saved: PersonalBill | undefined, home: string, today: IsoDay): BillForm {
  const { currency = home, remindDays = BILL_REMIND_DAYS } = saved ?? {}
  return {
    id: saved?.id ?? newId(),
    name: saved?.name ?? '',
    accountId: saved?.accountId ?? '',
    currency,
    amount: pfField(saved?.amount, currency),
    categoryId: saved?.categoryId ?? '',
    rhythm: saved?.rhythm ?? 'monthly',
    startOn: saved?.startOn ?? today,
    endOn: saved?.endOn,
    remindDays: String(remindDays),
    note: saved?.note ?? '',
  }
}

export function isWhole({ name, amount }: BillForm, currency: string): boolean {
  return name.trim() !== '' && parsePf(amount, currency) > 0
}

/** `currency` is that of the paying account, where there is one. */
export function billInputOf(form: BillForm, currency: string, saved?: PersonalBill): PfBillInput {
  const { accountId, categoryId, amount, remindDays, ...typed } = form
  const stored = saved?.currency === currency ? saved.amount : undefined
  return {
    ...typed,
    currency,
    amount: parseFilled(amount, pfDecimals(currency), stored),
    accountId: accountId || undefined,
    categoryId: categoryId || undefined,
    remindDays: Number(remindDays),
  }
}
