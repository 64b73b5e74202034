/** A recurring expense as its form holds it, and what becomes of it when it is saved. */
import type { CategoryRef } from '@/core/expenses/categoryRef'
import { type ExpenseLine, linesTotal } from '@/core/expenses/expenseLines'
import { autoProblem, type ExpenseSchedule, type ExpenseScheduleInput } from '@/core/expenses/expenseSchedule'
import { defaultMethod, pickBankAccount } from '@/core/money/paymentMethods'
import type { RecordId } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import { dayParts, type IsoDay, isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { draftsToLines, type LineDraft, linesToDrafts } from '@/features/expenses/lines/lineDrafts'
import { NO_REPEAT, patternOf, type Repeat, repeatOf } from './repeat'

/**
 * Numbers are kept as typed text until scheduleInputOf reads them, so half-written values survive.
 * A change must make new objects rather than alter these, since costOf tells edited drafts by
 * identity.
 */
export type ScheduleForm = {
  readonly name: string
  readonly repeat: Repeat
  readonly startsOn: IsoDay
  /** The day of the month, where it is not that of the first run. */
  readonly day: string
  readonly amount: string
  /**
   * Decides which of amount and drafts counts when saving. The other is kept but ignored.
   */
  readonly hasLines: boolean
  readonly drafts: readonly LineDraft[]
  readonly varies: boolean
  /**
   * Undefined means not chosen yet, which the form shows as a guess. The empty text means a stored
   * schedule that has none.
   */
  readonly category?: CategoryRef
  readonly method: string
  readonly bankAccountId?: RecordId
  /** The empty text for none. */
  readonly paidToSupplierId: RecordId
}

type MoneySettings = Pick<BusinessSettings, 'decimals' | 'paymentMethods' | 'bankAccounts'>

/**
 * Begins with 'm1' in place of NO_REPEAT's 'none', which this form's rhythm picker does not offer.
 */
export function blankSchedule({ paymentMethods }: MoneySettings): ScheduleForm {
  return {
    name: '',
    repeat: { ...NO_REPEAT, rhythm: 'm1' },
    startsOn: isoDay(),
    day: '',
    amount: '',
    hasLines: false,
    drafts: linesToDrafts(undefined, 0),
    varies: false,
    method: defaultMethod(paymentMethods),
    paidToSupplierId: '',
  }
}

/**
 * Turns absent values into the empty text or false, which scheduleInputOf turns back into
 * undefined. An untouched form therefore adds no fields to the record.
 */
export function scheduleFormOf(schedule: ExpenseSchedule, { decimals }: MoneySettings): ScheduleForm {
  const { name, startsOn, day, amount, lines, varies, categoryId, method, bankAccountId } = schedule
  return {
    name,
    repeat: repeatOf(schedule),
    startsOn,
    day: day ? String(day) : '',
    amount: toDecimalString(amount, decimals),
    hasLines: Boolean(lines?.length),
    drafts: linesToDrafts(lines, decimals),
    varies: Boolean(varies),
    category: categoryId ?? '',
    method,
    bankAccountId,
    paidToSupplierId: schedule.paidToSupplierId ?? '',
  }
}

/** Its amount has changed since it began. The form would change what no run costs any longer. */
export function hasOwnAmounts(schedule: ExpenseSchedule | undefined): boolean {
  // No schedule and no changes both count as none. A single entry, such as one under '2025-02-10',
  // is enough for true.
  return Object.keys(schedule?.changes ?? {}).length > 0
}

function costOf(
  form: ScheduleForm,
  opening: ScheduleForm,
  decimals: number,
  stored?: ExpenseSchedule,
): { amount: MoneyAmount; lines: readonly ExpenseLine[] | undefined } {
  // The same array means the lines were never edited. The stored ones are then kept as they are,
  // not read back from text that may show fewer decimals.
  const isUntouched = form.hasLines && opening.hasLines && form.drafts === opening.drafts
  // Comes before any parsing: with amounts of its own, the schedule keeps its stored cost whatever
  // the form holds.
  if (stored && (isUntouched || hasOwnAmounts(stored))) return { amount: stored.amount, lines: stored.lines }
  if (!form.hasLines) return { amount: parseFilled(form.amount, decimals, stored?.amount), lines: undefined }
  // The amount is summed from the lines, so the two agree and the form's single amount plays no
  // part.
  const lines = draftsToLines(form.drafts, decimals)
  return { amount: linesTotal(lines), lines }
}

/** Every field is named: an edit clears what the form leaves empty. */
export function scheduleInputOf(
  form: ScheduleForm,
  opening: ScheduleForm,
  { decimals, bankAccounts }: MoneySettings,
  stored?: ExpenseSchedule,
): ExpenseScheduleInput {
  const { startsOn, method, varies } = form
  const pattern = patternOf(form.repeat)
  // A blank day falls back to that of the first run, so the next line finds no difference and
  // stores none.
  const day = form.day.trim() ? parseQty(form.day) : dayParts(startsOn).day
  // Only a day that differs is kept. With a first run on 2025-02-10, typing 10 stores nothing and
  // typing 5 stores 5; a weekly rhythm never stores one.
  const hasOwnDay = pattern.every !== 'week' && day !== dayParts(startsOn).day
  // False flags are written as undefined, so the record holds them only when they are on. The
  // automatic flag is also dropped when the method or a varying amount rules it out, even if the
  // form still has it set.
  return {
    name: form.name.trim(),
    ...pattern,
    startsOn,
    day: hasOwnDay ? day : undefined,
    ...costOf(form, opening, decimals, stored),
    varies: varies || undefined,
    method,
    bankAccountId: pickBankAccount(method, form.bankAccountId, bankAccounts, 'out'),
    paidToSupplierId: form.paidToSupplierId || undefined,
    auto: (form.repeat.auto && !autoProblem({ method, varies })) || undefined,
  }
}
