/** Recurring personal bills: their due days, which of those are still to pay, and what to say of them. */
import { groupedBy, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { addDays, addMonths, daysBetween, type IsoDay, isIsoDay, isoDay, monthOf } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { isPfCurrency } from './currencies'
import { daysInWords } from './daysInWords'
import { pfMoneyText } from './moneyText'
import type { PersonalTxn } from './transactions'

export const PF_RHYTHMS = [
  { id: 'monthly', label: 'كل شهر' },
  { id: 'weekly', label: 'كل أسبوع' },
  { id: 'quarterly', label: 'كل 3 أشهر' },
  { id: 'yearly', label: 'كل سنة' },
] as const

export type PfRhythm = (typeof PF_RHYTHMS)[number]['id']

export type PersonalBill = StoredRecord & {
  readonly name: string
  /** The usual amount, in `currency`. */
  readonly amount: MoneyAmount
  readonly currency: string
  /** Where it is usually paid from, and the category of its payments. */
  readonly accountId?: RecordId
  readonly categoryId?: RecordId
  readonly rhythm: PfRhythm
  /** The first due day, and the last possible one. */
  readonly startOn: IsoDay
  readonly endOn?: IsoDay
  readonly remindDays?: number
  readonly note?: string
  /** Due days that the user chose not to pay: sorted, the latest `SKIPPED_DAYS_KEPT` only. */
  readonly skipped?: readonly IsoDay[]
  /** False when stopped. */
  readonly active?: boolean
}

export const BILL_STATE_LABEL = {
  overdue: 'متأخرة',
  today: 'تستحق اليوم',
  soon: 'تستحق قريبًا',
  upcoming: 'قادمة',
  stopped: 'موقوفة',
  ended: 'منتهية',
} as const

export type PfBillState = keyof typeof BILL_STATE_LABEL

export type PfBillView = {
  readonly bill: PersonalBill
  readonly state: PfBillState
  /** The due day to pay next; absent when the bill is stopped or ended. */
  readonly next?: IsoDay
  /** Days from today to `next`; negative when late. */
  readonly dueIn?: number
  /** The latest unpaid past due days, oldest first. */
  readonly overdue: readonly IsoDay[]
  /** The latest due day that was paid. */
  readonly lastPaid?: IsoDay
}

/** What one reminder needs. */
export type BillReminderInput = {
  readonly billId: RecordId
  readonly name: string
  readonly due: IsoDay
  readonly remindDays: number
  readonly amount: string
}

/** How many days before a due day a bill is "soon", unless it says otherwise. */
export const BILL_REMIND_DAYS = 3

export const SKIPPED_DAYS_KEPT = 24

const OVERDUE_DAYS_SHOWN = 12
const MOST_STEPS = 2000

export function rhythmLabel(rhythm: PfRhythm | undefined): string {
  return (PF_RHYTHMS.find(({ id }) => id === rhythm) ?? PF_RHYTHMS[0]).label
}

/** Always counted from the start, so that a bill of the 31st returns to it after February. */
export function billDueDay(startOn: IsoDay, rhythm: PfRhythm | undefined, step: number): IsoDay {
  switch (rhythm) {
    case 'weekly':
      return addDays(startOn, step * 7)
    case 'quarterly':
      return addMonths(startOn, step * 3)
    case 'yearly':
      return addMonths(startOn, step * 12)
    default:
      return addMonths(startOn, step)
  }
}

export function billProblem(
  input: Partial<Pick<PersonalBill, 'name' | 'amount' | 'currency' | 'startOn' | 'endOn'>>,
): string | null {
  if (!cleanText(input.name)) return 'اكتب اسم الفاتورة.'
  if (!isPositive(input.amount)) return 'اكتب المبلغ المعتاد.'
  if (!isIsoDay(input.startOn)) return 'اختر تاريخ الاستحقاق الأول.'
  if (input.endOn && input.endOn < input.startOn) return 'تاريخ الانتهاء قبل أول استحقاق.'
  return isPfCurrency(input.currency) ? amountLimitProblem(input.amount) : 'اختر العملة.'
}

/** One for each due day, so that a bill that is paid on two phones is paid once. */
export function billPaymentId(billId: RecordId, due: IsoDay): RecordId {
  return `${billId}-${due}`
}

export const paymentsByBill = groupedBy(({ billId }: PersonalTxn) => billId)

/** The due days still to pay: all that are past, and the first that is not. */
function unpaidDays(bill: PersonalBill, paid: readonly IsoDay[], today: IsoDay): IsoDay[] {
  const skipped = [...(bill.skipped ?? [])].sort(compareText)
  const settled = new Set([...paid, ...skipped])
  // A full list has dropped its oldest skips. They must not come back as debts.
  const [knownFrom = bill.startOn] = skipped.length >= SKIPPED_DAYS_KEPT ? skipped : []

  const unpaid: IsoDay[] = []
  for (let step = 0; step < MOST_STEPS; step++) {
    const due = billDueDay(bill.startOn, bill.rhythm, step)
    if (bill.endOn && due > bill.endOn) break
    if (due < knownFrom || settled.has(due)) continue
    unpaid.push(due)
    if (due >= today) break
  }
  return unpaid
}

/**
 * The due days of a changed schedule that what was paid or skipped before has settled. Of a month that is settled no
 * other day is due: the rent that moves from the 10th to the 15th is not owed twice.
 */
export function settledByChange(
  before: PersonalBill,
  after: PersonalBill,
  paid: readonly IsoDay[],
): IsoDay[] {
  const last = [...paid, ...(before.skipped ?? [])].sort(compareText).at(-1)
  if (!last) return []
  const isByDay = before.rhythm === 'weekly' || after.rhythm === 'weekly'
  const until = isByDay ? last : `${monthOf(last)}-31`

  const settled: IsoDay[] = []
  for (let step = 0; step < MOST_STEPS; step++) {
    const due = billDueDay(after.startOn, after.rhythm, step)
    if (due > until) break
    settled.push(due)
  }
  return settled
}

const remindDaysOf = (bill: PersonalBill) => bill.remindDays ?? BILL_REMIND_DAYS

function stateAt(dueIn: number, bill: PersonalBill): PfBillState {
  if (dueIn < 0) return 'overdue'
  if (dueIn === 0) return 'today'
  return dueIn <= remindDaysOf(bill) ? 'soon' : 'upcoming'
}

export function billView(bill: PersonalBill, txns: Rows<PersonalTxn>, today: IsoDay): PfBillView {
  const payments = paymentsByBill(txns).get(bill.id) ?? []
  const paid = payments.flatMap(({ billDue }) => billDue ?? []).sort(compareText)
  const atRest = withoutAbsent({ bill, overdue: [], lastPaid: paid.at(-1) })
  if (bill.active === false) return { ...atRest, state: 'stopped' }

  const unpaid = unpaidDays(bill, paid, today)
  const overdue = unpaid.filter((due) => due < today).slice(-OVERDUE_DAYS_SHOWN)
  const next = overdue[0] ?? unpaid[0]
  if (!next) return { ...atRest, state: 'ended' }

  const dueIn = daysBetween(today, next)
  return { ...atRest, overdue, next, dueIn, state: stateAt(dueIn, bill) }
}

/** The bills that are late or fall due within the window, the earliest first. */
export function upcomingBills(
  bills: Rows<PersonalBill>,
  txns: Rows<PersonalTxn>,
  today: IsoDay,
  withinDays = 30,
): PfBillView[] {
  return (bills ?? [])
    .map((bill) => billView(bill, txns, today))
    .filter(({ dueIn }) => dueIn !== undefined && dueIn <= withinDays)
    .sort((a, b) => compareText(a.next, b.next))
}

export function billDueWords({ state, dueIn }: Pick<PfBillView, 'state' | 'dueIn'>): string {
  if (state === 'stopped' || state === 'ended' || dueIn === undefined) return BILL_STATE_LABEL[state]
  if (dueIn === 0) return 'تستحق اليوم'
  if (dueIn === 1) return 'تستحق غدًا'

  const words = daysInWords(Math.abs(dueIn))
  return dueIn < 0 ? `تأخرت ${words}` : `تستحق بعد ${words}`
}

/** For the bills that run and have a due day to come, or a late one. */
export function billReminderInputs(
  bills: Rows<PersonalBill>,
  txns: Rows<PersonalTxn>,
  today: IsoDay = isoDay(),
): BillReminderInput[] {
  return (bills ?? []).flatMap((bill) => {
    const { next } = billView(bill, txns, today)
    if (!next) return []
    const amount = pfMoneyText(bill.amount, bill.currency)
    return { billId: bill.id, name: bill.name, due: next, remindDays: remindDaysOf(bill), amount }
  })
}
