/** Money spent: the record, its check and its builder. */

import { type Cleaners, editedFields } from '@/core/records/fieldCleaners'
import { cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { type IsoDay, type IsoTime, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { cleanLines, type ExpenseLine, linesTotal, type TypedExpenseLine } from './expenseLines'

/** Stated anew on every save. */
type ExpenseFacts = {
  readonly date: IsoDay
  /** In the home currency. */
  readonly amount: MoneyAmount
  readonly categoryId?: RecordId
  /** The id of a payment method. */
  readonly method: string
  readonly note?: string
  readonly bankAccountId?: RecordId
  /** A supplier paid in his own currency: its code, home units for one of it, the amount in it. */
  readonly currency?: string
  readonly rate?: number
  readonly amountForeign?: MoneyAmount
  readonly rateSource?: string
}

/** Where the expense came from. An edit may change these, never clear them. */
type ExpenseOrigin = {
  /** The schedule and the day of the run that it records. */
  readonly scheduleId?: RecordId
  readonly runOn?: IsoDay
  readonly autoPosted?: boolean
  /** The driver whose cash fell short. */
  readonly shortfallOf?: RecordId
  readonly payoutNumber?: number
  /** The letter of the member who gave out its number; none for the owner's. It is part of that number. */
  readonly series?: string
}

/** What the expense is tied to. An edit that names one replaces or clears it; the others stay. */
type ExpenseLinks = {
  /** Paid on this supplier's account: it lowers what he is owed, and is no cost. */
  readonly supplierId?: RecordId
  /** Paid to this supplier outside his account. */
  readonly paidToSupplierId?: RecordId
  /** Goods bought to sell, not a cost of the period. */
  readonly stockPurchase?: boolean
  readonly projectId?: RecordId
  readonly workItemId?: RecordId
  /** A rented property, and one of its units. */
  readonly propertyId?: RecordId
  readonly unitId?: RecordId
  /** The user whose drawer the cash came out of, where that is not the writer. */
  readonly drawerOf?: string
  /** Paid out of a staff custody, and the user who holds it. */
  readonly custodyId?: RecordId
  readonly custodyHolder?: string
  /** A machine's running cost, with its kind and the meter's reading. */
  readonly equipmentId?: RecordId
  readonly equipmentLog?: 'fuel' | 'service' | 'repair'
  readonly equipmentMeter?: number
  readonly fuelLiters?: number
}

type ExpenseFields = ExpenseFacts & ExpenseOrigin & ExpenseLinks

export type ExpenseInput = ExpenseFields & { readonly lines?: readonly TypedExpenseLine[] }

/** Its lines, where it has any, add up to its amount. */
export type Expense = StoredRecord & ExpenseFields & { readonly lines?: readonly ExpenseLine[] }

export function expenseProblem(
  expense: Pick<ExpenseInput, 'amount' | 'lines' | 'supplierId' | 'paidToSupplierId'>,
  { requirePositive = true }: { readonly requirePositive?: boolean } = {},
): string | null {
  const { amount, supplierId, paidToSupplierId } = expense
  if (requirePositive && !isPositive(amount)) return 'المبلغ يجب أن يكون أكبر من صفر.'
  const limitProblem = amountLimitProblem(amount)
  if (limitProblem) return limitProblem
  const lines = cleanLines(expense.lines)
  if (lines && linesTotal(lines) !== amount) return 'مجموع البنود لا يساوي المبلغ.'
  if (supplierId && paidToSupplierId) return 'الدفعة إما على حساب المورّد أو خارج حسابه، لا الاثنين.'
  return null
}

const asGiven = <Value>(value: Value) => value

const unlessEmpty = <Value extends string>(value: Value | undefined) => value || undefined

const LINK_CLEANERS: Cleaners<ExpenseLinks> = {
  supplierId: asGiven,
  paidToSupplierId: asGiven,
  stockPurchase: asGiven,
  projectId: unlessEmpty,
  workItemId: unlessEmpty,
  propertyId: unlessEmpty,
  unitId: unlessEmpty,
  drawerOf: unlessEmpty,
  custodyId: unlessEmpty,
  custodyHolder: unlessEmpty,
  equipmentId: unlessEmpty,
  equipmentLog: unlessEmpty,
  equipmentMeter: asGiven,
  fuelLiters: asGiven,
}

/** The expense to store, from a form's input and, on an edit, the stored record. */
export function expenseRecord(
  id: RecordId,
  input: ExpenseInput,
  stored?: Expense,
  now: IsoTime = isoTime(),
): Expense {
  return withoutAbsent({
    id,
    date: input.date,
    amount: input.amount,
    categoryId: input.categoryId,
    method: input.method,
    note: cleanText(input.note),
    lines: 'lines' in input ? cleanLines(input.lines) : stored?.lines,
    scheduleId: input.scheduleId ?? stored?.scheduleId,
    runOn: input.runOn ?? stored?.runOn,
    autoPosted: input.autoPosted ?? stored?.autoPosted,
    shortfallOf: input.shortfallOf ?? stored?.shortfallOf,
    payoutNumber: input.payoutNumber ?? stored?.payoutNumber,
    series: input.payoutNumber ? input.series : stored?.series,
    bankAccountId: input.bankAccountId,
    currency: input.currency,
    rate: input.rate,
    amountForeign: input.amountForeign,
    rateSource: input.rateSource,
    ...linksAfter(input, stored),
    createdAt: stored?.createdAt ?? now,
    createdBy: stored?.createdBy,
    createdByName: stored?.createdByName,
  })
}

function linksAfter(input: ExpenseLinks, stored: ExpenseLinks = {}): ExpenseLinks {
  const before = editedFields<ExpenseLinks>(LINK_CLEANERS, stored)
  const edited = editedFields<ExpenseLinks>(LINK_CLEANERS, input)
  // A unit belongs to its property and a work item to its project: neither outlives that link.
  const leavesProperty = 'propertyId' in edited && !edited.propertyId
  const leavesProject = 'projectId' in edited && edited.projectId !== before.projectId
  return {
    ...before,
    unitId: leavesProperty ? undefined : before.unitId,
    workItemId: leavesProject ? undefined : before.workItemId,
    ...edited,
  }
}
