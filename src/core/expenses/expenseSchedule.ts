/**
 * A recurring expense: its record, what each run costs, and the checks before it is saved.
 * The schedule moves no money. A run is paid only when an expense stands for it.
 */

import { reachesBank } from '@/core/money/paymentMethods'
import { cleanName, cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { intervalOf, type PeriodKey, type RunPattern, type RunUnit } from '@/core/sales/runDays'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, type IsoTime, inForceOn, isIsoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, isWholeBetween } from '@/core/values/numbers'
import { cleanLines, type ExpenseLine, linesTotal } from './expenseLines'

export type AmountChange = {
  readonly amount: MoneyAmount
  readonly lines?: readonly ExpenseLine[]
  readonly setAt: IsoTime
  readonly setByName?: string
}

export type RunOverride = {
  readonly skip?: boolean
  /** "paused", "deleted", or the user's own words. */
  readonly reason?: string
  /** Counts only when it is above 0. */
  readonly amount?: MoneyAmount
  readonly setAt?: IsoTime
  readonly setByName?: string
}

export type ExpenseSchedule = StoredRecord &
  RunPattern & {
    readonly name: string
    readonly amount: MoneyAmount
    /** They add up to `amount`. */
    readonly lines?: readonly ExpenseLine[]
    /** The amount differs each time, and is typed at each payment. */
    readonly varies?: boolean
    /** What every run costs from each day on. */
    readonly changes?: Readonly<Record<IsoDay, AmountChange>>
    /** Single runs that are skipped or cost another amount. */
    readonly overrides?: Readonly<Record<PeriodKey, RunOverride>>
    readonly categoryId?: RecordId
    readonly method: string
    readonly bankAccountId?: RecordId
    /** Paid to this supplier, outside his account. */
    readonly paidToSupplierId?: RecordId
    /** Each run is recorded by itself on its day. */
    readonly auto?: boolean
    /** No run before this day is recorded by itself. */
    readonly autoSince?: IsoDay
    /** Runs up to this day were settled outside the schedule, and are never planned. */
    readonly handledThrough?: IsoDay
    readonly pausedFrom?: IsoDay
  }

export type ExpenseScheduleInput = Omit<ExpenseSchedule, keyof StoredRecord> & {
  readonly id?: RecordId
  /** The expense form's mark for goods bought for sale. No schedule may carry it. */
  readonly stockPurchase?: boolean
}

/** What the form has so far. */
type ScheduleDraft = Partial<ExpenseScheduleInput>

type ScheduleCheck = {
  readonly bankCount?: number
  /** The stored schedule, when one is being changed. */
  readonly old?: RunPattern
  readonly hasPosted?: boolean
  readonly hasDue?: boolean
}

type Costs = Pick<ExpenseSchedule, 'amount' | 'lines' | 'changes' | 'overrides'>

export type AmountStep = { readonly from: IsoDay; readonly amount: MoneyAmount; readonly byName?: string }

/** The longest rhythm that is told in each unit. */
export const INTERVAL_MAX: Readonly<Record<RunUnit, number>> = { week: 8, month: 12, year: 5 }

function ownAmountOf(schedule: Costs, key: PeriodKey): MoneyAmount | undefined {
  const amount = schedule.overrides?.[key]?.amount
  return isPositive(amount) ? amount : undefined
}

export function amountOn(schedule: Costs, key: PeriodKey, runOn: IsoDay): MoneyAmount {
  return ownAmountOf(schedule, key) ?? inForceOn(schedule.changes, runOn)?.amount ?? schedule.amount
}

/** The breakdown of a run, where there is one that adds up to what the run costs. */
export function linesOn(schedule: Costs, key: PeriodKey, runOn: IsoDay): readonly ExpenseLine[] | undefined {
  if (ownAmountOf(schedule, key)) return undefined
  const change = inForceOn(schedule.changes, runOn)
  if (change?.lines?.length) return change.lines
  const stillAddUp = !change || linesTotal(schedule.lines) === change.amount
  return stillAddUp && schedule.lines?.length ? schedule.lines : undefined
}

export function amountHistory(
  schedule: Pick<ExpenseSchedule, 'startsOn' | 'amount' | 'changes' | 'createdByName'>,
): AmountStep[] {
  const first = { from: schedule.startsOn, amount: schedule.amount, byName: schedule.createdByName }
  const changes = Object.entries(schedule.changes ?? {})
    .flatMap(([from, change]) => (change ? { from, amount: change.amount, byName: change.setByName } : []))
    .sort((a, b) => compareText(a.from, b.from))
  return [first, ...changes].map(withoutAbsent)
}

/** Why the runs cannot be recorded by themselves, or null. */
export function autoProblem({ method, varies }: Pick<ScheduleDraft, 'method' | 'varies'>): string | null {
  if (method === 'cash') return 'التسجيل التلقائي لا يكون نقدًا: النقد يسجّله من يسلّمه بيده.'
  if (method === 'cheque') return 'الصك يُختار عند الدفع، فلا يُسجَّل تلقائيًا.'
  return varies ? 'المبلغ المتغيّر يُكتب عند كل دفعة.' : null
}

function costProblem({ name, stockPurchase, amount, lines }: ScheduleDraft): string | null {
  if (!cleanText(name)) return 'اكتب اسم المصروف.'
  if (stockPurchase) return 'شراء البضاعة يُسجَّل في «فواتير الشراء».'
  if (!isPositive(amount)) return 'المبلغ يجب أن يكون أكبر من صفر.'
  const kept = cleanLines(lines)
  return kept && linesTotal(kept) !== amount ? 'مجموع البنود لا يساوي المبلغ.' : null
}

function patternProblem(input: ScheduleDraft): string | null {
  const { every = 'month', interval = 1, day, startsOn, endsOn, count } = input
  if (!isWholeBetween(interval, 1, INTERVAL_MAX[every])) return 'عدد التكرار خارج الحدود.'
  if (day !== undefined && !isWholeBetween(day, 1, 31)) return 'اليوم بين 1 و31.'
  if (!isIsoDay(startsOn) || (endsOn !== undefined && !isIsoDay(endsOn))) return 'التاريخ غير صحيح.'
  if (endsOn && endsOn < startsOn) return 'تاريخ الانتهاء قبل أول موعد.'
  if (count === undefined) return null
  if (endsOn) return 'اختر تاريخ انتهاء أو عدد مرات، لا الاثنين.'
  return isWholeBetween(count, 1, Infinity) ? null : 'عدد المرات واحد على الأقل.'
}

function paymentProblem(input: ScheduleDraft, bankCount = 0): string | null {
  const { method = 'cash', bankAccountId, auto, varies } = input
  if (reachesBank(method, 'out') && bankCount > 1 && !bankAccountId) return 'اختر الحساب المصرفي.'
  return auto ? autoProblem({ method, varies }) : null
}

/** A new rhythm gives the runs new keys, so those recorded or due would lose their place. A new `day` does not. */
function changeProblem(input: ScheduleDraft, { old, hasPosted, hasDue }: ScheduleCheck): string | null {
  if (!old) return null
  const { every = 'month', startsOn } = input
  if (every === old.every && intervalOf(input) === intervalOf(old) && startsOn === old.startsOn) return null
  if (hasPosted) return 'لا يمكن تغيير التكرار بعد تسجيل دفعات. أنهِ هذا وابدأ مصروفًا دوريًا جديدًا.'
  return hasDue ? 'سجّل المستحق أو تخطَّه قبل تغيير الموعد.' : null
}

export function scheduleProblem(input: ScheduleDraft, check: ScheduleCheck = {}): string | null {
  return (
    costProblem(input) ??
    patternProblem(input) ??
    paymentProblem(input, check.bankCount) ??
    changeProblem(input, check)
  )
}

/** The schedule to store. Its history and its marks stay as stored unless the input names them. */
export function scheduleRecord(
  id: RecordId,
  input: ExpenseScheduleInput,
  stored?: ExpenseSchedule,
  now: IsoTime = isoTime(),
): ExpenseSchedule {
  const carried = { ...stored, ...input }
  return withoutAbsent({
    id,
    name: cleanName(input.name),
    every: input.every,
    interval: input.interval,
    startsOn: input.startsOn,
    day: input.day,
    endsOn: input.endsOn,
    count: input.count,
    amount: input.amount,
    lines: cleanLines(input.lines),
    varies: input.varies || undefined,
    changes: carried.changes,
    overrides: carried.overrides,
    categoryId: input.categoryId,
    method: input.method,
    bankAccountId: input.bankAccountId,
    paidToSupplierId: input.paidToSupplierId,
    auto: input.auto || undefined,
    autoSince: carried.autoSince,
    handledThrough: carried.handledThrough,
    pausedFrom: carried.pausedFrom,
    createdAt: stored?.createdAt ?? now,
    createdBy: stored?.createdBy,
    createdByName: stored?.createdByName,
  })
}
