/** An expense as its form holds it: blank, or taken from a stored one, and what becomes of it when it is saved. */

import type { Category } from '@/core/expenses/category'
import { guessExpenseCategory } from '@/core/expenses/categoryGuess'
import type { CategoryRef } from '@/core/expenses/categoryRef'
import type { Expense, ExpenseInput } from '@/core/expenses/expense'
import { type ExpenseLine, linesNote, linesTotal } from '@/core/expenses/expenseLines'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { ScheduleOccurrence } from '@/core/expenses/occurrences'
import { defaultMethod, pickBankAccount } from '@/core/money/paymentMethods'
import type { TypedAmount } from '@/core/parties/typedAmount'
import type { Rows } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import { type IsoDay, isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { draftsToLines, type LineDraft, linesToDrafts } from '@/features/expenses/lines/lineDrafts'
import { NO_REPEAT, type Repeat } from '@/features/expenses/schedules/repeat'

export type ExpenseForm = {
  /** Made with the form, so that a second press records nothing more. */
  readonly id: RecordId
  readonly date: IsoDay
  /** The typed amount. It counts while the expense has no lines. */
  readonly amount: string
  readonly hasLines: boolean
  readonly drafts: readonly LineDraft[]
  readonly note: string
  /** Absent until the user has chosen: the app then proposes one. */
  readonly category?: CategoryRef
  readonly method: string
  readonly bankAccountId?: RecordId
  /** Absent until the user has chosen, as in every form with a `useCashDrawer`. */
  readonly drawerOf?: string
  /** The empty text for none, here and below. */
  readonly chequeId: RecordId
  readonly supplierId: RecordId
  /** Which of the supplier's debts it pays. Absent until the user has chosen. */
  readonly pays?: TypedAmount
  readonly stockPurchase: boolean
  /** The goods that it has bought, where they were typed in before it. Absent until somebody changes them. */
  readonly goodsIds?: readonly RecordId[]
  readonly isAllTheirs?: boolean
  readonly projectId: RecordId
  readonly propertyId: RecordId
  readonly unitId: RecordId
  readonly repeat: Repeat
}

/** What a new expense is filed to from the start. */
export type FiledTo = { readonly projectId?: RecordId; readonly propertyId?: RecordId }

type MoneySettings = Pick<BusinessSettings, 'decimals' | 'paymentMethods' | 'bankAccounts'>

export type ExpenseModules = { readonly projects: boolean; readonly rentals: boolean }

export function blankForm(
  { paymentMethods }: Pick<MoneySettings, 'paymentMethods'>,
  { projectId = '', propertyId = '' }: FiledTo = {},
): ExpenseForm {
  return {
    id: newId(),
    date: isoDay(),
    amount: '',
    hasLines: false,
    drafts: linesToDrafts(undefined, 0),
    note: '',
    method: defaultMethod(paymentMethods),
    chequeId: '',
    supplierId: '',
    stockPurchase: false,
    projectId,
    propertyId,
    unitId: '',
    repeat: NO_REPEAT,
  }
}

export function formOf(expense: Expense, { decimals }: Pick<MoneySettings, 'decimals'>): ExpenseForm {
  const { note = '', lines, categoryId = '', supplierId = '', projectId = '', propertyId = '' } = expense
  return {
    id: expense.id,
    date: expense.date,
    amount: toDecimalString(expense.amount, decimals),
    hasLines: Boolean(lines?.length),
    drafts: linesToDrafts(lines, decimals),
    // A note that was made from the lines is made again from the changed ones.
    note: lines && note === linesNote(lines) ? '' : note,
    category: categoryId,
    method: expense.method,
    bankAccountId: expense.bankAccountId,
    drawerOf: expense.drawerOf ?? '',
    chequeId: '',
    supplierId,
    stockPurchase: Boolean(expense.stockPurchase),
    projectId,
    propertyId,
    unitId: expense.unitId ?? '',
    repeat: NO_REPEAT,
  }
}

/** For the payment of one run. An amount that differs each time is left to be typed. */
export function formOfRun(
  { method, bankAccountId }: ExpenseSchedule,
  { amount, lines, varies }: ScheduleOccurrence,
  settings: MoneySettings,
): ExpenseForm {
  return {
    ...blankForm(settings),
    amount: varies ? '' : toDecimalString(amount, settings.decimals),
    hasLines: Boolean(lines),
    drafts: linesToDrafts(lines, settings.decimals),
    method,
    bankAccountId,
  }
}

/** Its amount was settled with somebody, or follows from a rate: it is not typed over. */
export function isFixed(expense: Expense | undefined): boolean {
  return Boolean(expense?.amountForeign || expense?.shortfallOf)
}

/** Only a cost is of a kind: goods become stock, and a payment on an account settles what was booked before. */
export function isCost({ supplierId, stockPurchase }: ExpenseForm): boolean {
  return !supplierId && !stockPurchase
}

export function categoryOf(
  form: ExpenseForm,
  categories: Rows<Pick<Category, 'id' | 'name' | 'kind' | 'archived'>>,
): CategoryRef {
  if (form.category !== undefined) return form.category
  const spoken = [form.note, ...(form.hasLines ? form.drafts.map(({ name }) => name) : [])].join(' ').trim()
  return (isCost(form) && spoken && guessExpenseCategory(spoken, categories)) || ''
}

export type Money = { readonly amount: MoneyAmount; readonly lines?: readonly ExpenseLine[] }

/** What was paid. Lines that nobody has touched stay as they are stored, however finely. */
export function spent(
  form: ExpenseForm,
  opening: ExpenseForm,
  decimals: number,
  /** The stored expense, or the run that is paid. */
  before?: Money,
  isFixedAmount = false,
): Money {
  const isUntouched = form.hasLines === opening.hasLines && form.drafts === opening.drafts
  if (before && (isFixedAmount || (form.hasLines && isUntouched))) {
    return { amount: before.amount, lines: before.lines }
  }
  const lines = form.hasLines ? draftsToLines(form.drafts, decimals) : undefined
  if (form.hasLines) return { amount: linesTotal(lines), lines }
  return { amount: parseFilled(form.amount, decimals, before?.amount) }
}

/** A field that is named without a value is cleared. One whose module is off stays as it is stored. */
export function inputOf(
  form: ExpenseForm,
  money: Money,
  categoryId: RecordId | undefined,
  { bankAccounts, modules }: Pick<MoneySettings, 'bankAccounts'> & { readonly modules: ExpenseModules },
  saved?: Expense,
): ExpenseInput & { readonly id: RecordId } {
  const { method, supplierId, propertyId } = form
  return {
    id: form.id,
    date: form.date,
    amount: money.amount,
    lines: money.lines,
    categoryId,
    method,
    bankAccountId: pickBankAccount(method, form.bankAccountId, bankAccounts, 'out'),
    drawerOf: form.drawerOf,
    note: form.note.trim() || undefined,
    supplierId: supplierId || undefined,
    stockPurchase: form.stockPurchase || undefined,
    // A payment is on his account or outside it.
    ...(supplierId && { paidToSupplierId: undefined }),
    ...(modules.projects && { projectId: form.projectId || undefined }),
    ...(modules.rentals && {
      propertyId: propertyId || undefined,
      unitId: (propertyId && form.unitId) || undefined,
    }),
    ...(saved && {
      currency: saved.currency,
      rate: saved.rate,
      amountForeign: saved.amountForeign,
      rateSource: saved.rateSource,
    }),
  }
}
