/**
 * Cheques received and issued, followed until each is paid out, returned or cancelled.
 * A cheque is a promise and moves no money: the payment or expense that clears it does.
 */
import type { Rows } from '@/core/records/lists'
import { cleanName, type RecordId, type StoredRecord } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay, type IsoTime, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { periodLockProblem } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'

export const CHEQUE_KIND_LABEL = { received: 'صك مقبوض', issued: 'صك مدفوع' } as const

export const CHEQUE_STATUS_LABEL = {
  pending: 'معلّق',
  cleared: 'صُرف',
  bounced: 'مرتجع',
  cancelled: 'ملغى',
} as const

/** What money is called that the bank took back with a cheque. The note of its entry begins so, and its number follows. */
export const RETURNED_CHEQUE = 'صك مرتجع'

export type ChequeKind = keyof typeof CHEQUE_KIND_LABEL

export type ChequeStatus = keyof typeof CHEQUE_STATUS_LABEL

export type Cheque = StoredRecord & {
  readonly kind: ChequeKind
  readonly number: string
  /** The bank it is drawn on. */
  readonly bank: string
  readonly amount: MoneyAmount
  readonly date: IsoDay
  readonly dueDate: IsoDay
  readonly partyType?: 'customer' | 'supplier'
  readonly partyId?: RecordId
  readonly partyName: string
  readonly status: ChequeStatus
  readonly memo?: string
  readonly projectId?: RecordId
  readonly clearedAt?: IsoTime
  /** The record that carries the money of a cleared cheque: a payment, a credit entry or an expense. */
  readonly paymentId?: RecordId
}

export type ChequeTotal = { readonly amount: MoneyAmount; readonly count: number }

/** Those that bring money in, and those that take it out: the two together would be a sum of nothing. */
type ChequeTotals = { readonly in: ChequeTotal; readonly out: ChequeTotal }

/** A cheque is overdue or due this week, never both. */
export type ChequeSummary = {
  readonly pending: ChequeTotals
  readonly overdue: ChequeTotals
  readonly dueThisWeek: ChequeTotals
}

type ChequeTone = 'accent' | 'paid' | 'debt' | 'neutral'

type DueCheque = Pick<Cheque, 'status' | 'dueDate'>

const SOON_DAYS = 7

const TONES = new Map<string, ChequeTone>([
  ['pending', 'accent'],
  ['cleared', 'paid'],
  ['bounced', 'debt'],
  ['cancelled', 'neutral'],
])

export function chequeStatusTone(status: string): ChequeTone | undefined {
  return TONES.get(status)
}

export function isOpenCheque(cheque: Pick<Cheque, 'status'>): boolean {
  return cheque.status === 'pending'
}

/** Its money counts on the cheque's own day. One that outlived the closing of that day counts when it is cleared. */
export function clearingDay(
  { date }: Pick<Cheque, 'date'>,
  booksClosedThrough: IsoDay | undefined,
  today: IsoDay = isoDay(),
): IsoDay {
  return periodLockProblem(date, booksClosedThrough) ? today : date
}

export function isOverdueCheque(cheque: DueCheque, today: IsoDay = isoDay()): boolean {
  return isOpenCheque(cheque) && cheque.dueDate < today
}

export function isDueSoon(cheque: DueCheque, today: IsoDay = isoDay(), days = SOON_DAYS): boolean {
  return isOpenCheque(cheque) && cheque.dueDate >= today && cheque.dueDate <= addDays(today, days)
}

export function byDueDate(a: Pick<Cheque, 'dueDate' | 'date'>, b: Pick<Cheque, 'dueDate' | 'date'>): number {
  return compareText(a.dueDate, b.dueDate) || compareText(a.date, b.date)
}

/** The cheques that need attention, the most urgent first. */
export function chequesDue(cheques: Rows<Cheque>, today: IsoDay = isoDay(), days = SOON_DAYS): Cheque[] {
  return (cheques ?? [])
    .filter((cheque) => isOverdueCheque(cheque, today) || isDueSoon(cheque, today, days))
    .sort(byDueDate)
}

function totalsOf(cheques: readonly Cheque[]): ChequeTotals {
  const total = (some: readonly Cheque[]) => ({
    amount: sumOf(some, ({ amount }) => amount),
    count: some.length,
  })
  const isIn = ({ kind }: Cheque) => kind === 'received'
  return { in: total(cheques.filter(isIn)), out: total(cheques.filter((cheque) => !isIn(cheque))) }
}

export function chequeSummary(cheques: Rows<Cheque>, today: IsoDay = isoDay()): ChequeSummary {
  const pending = (cheques ?? []).filter(isOpenCheque)
  return {
    pending: totalsOf(pending),
    overdue: totalsOf(pending.filter((cheque) => isOverdueCheque(cheque, today))),
    dueThisWeek: totalsOf(pending.filter((cheque) => isDueSoon(cheque, today))),
  }
}

export function chequeProblem(
  cheque: Pick<Cheque, 'number' | 'bank' | 'amount' | 'partyName' | 'date'> & { readonly dueDate?: IsoDay },
): string | null {
  if (!cheque.number.trim()) return 'اكتب رقم الصك.'
  if (!cleanName(cheque.bank)) return 'اكتب اسم المصرف.'
  if (!(cheque.amount > 0)) return 'اكتب قيمة الصك.'
  const limitProblem = amountLimitProblem(cheque.amount, 'قيمة الصك')
  if (limitProblem) return limitProblem
  if (!cleanName(cheque.partyName)) return 'اكتب اسم صاحب الصك.'
  if (!cheque.dueDate) return 'اختر تاريخ الاستحقاق.'
  if (cheque.dueDate < cheque.date) return 'تاريخ الاستحقاق قبل تاريخ الصك.'
  return null
}

/** Every state but "pending" is final. */
export function chequeCanMoveTo(cheque: Pick<Cheque, 'status'>, status: ChequeStatus): boolean {
  return isOpenCheque(cheque) && status !== 'pending'
}
