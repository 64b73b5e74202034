/**
 * Recurring invoices: the same sale to the same customer, again and again.
 * Which rows are due, the claim that keeps two phones from issuing one run, and what a run sells.
 */

import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { byId, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import {
  cleanText,
  oldestFirst,
  type RecordId,
  type StoredRecord,
  withoutAbsent,
} from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import type { BusinessSettings } from '@/core/settings/settings'
import type { MergedLine } from '@/core/stock/merge/mergedLine'
import { compareText } from '@/core/values/arabicText'
import { addDays, formatDay, hasDayShape, type IsoDay, isoDay, laterDay } from '@/core/values/days'
import { type MoneyAmount, quantise } from '@/core/values/money'
import { isFiniteNumber, isWholeBetween, roundHalfUp, sumOf } from '@/core/values/numbers'
import { periodLockProblem } from '@/core/values/refusal'
import { unitPriceFor, wholesaleMode } from './customerPrices'
import { type InvoiceLine, type InvoiceRecord, NO_DISCOUNT } from './invoice'
import {
  type CadenceFields,
  firstRunOn,
  isLongRhythm,
  isSameRhythm,
  MAX_DAY_OF_MONTH,
  monthInterval,
  nextRunAfter,
  type Rhythm,
  runMovedTo,
  weekInterval,
} from './rhythm'
import { computeTotals, linesLimitProblem } from './totals'

export type RecurringLine = MergedLine & {
  readonly name: string
  readonly qty: number
  /** Only the line of a lease's row names one. */
  readonly unit?: string
  readonly unitPrice: MoneyAmount
  /** The price of a product was typed for this schedule, and no longer follows the catalogue. */
  readonly priceTouched?: boolean
  readonly costAtSale?: MoneyAmount
}

/** As a patch, a field that is named without a value is removed. */
export type RunClaim = {
  readonly claimedOn?: IsoDay
  /** The user who is issuing the run of `claimedOn`, or one of the two holds. */
  readonly claimedBy?: string
}

/** The rent schedule of a lease is such a row too, under the lease's id. */
export type RecurringInvoice = StoredRecord &
  Rhythm &
  RunClaim & {
    /** A row may know its customer by name alone. */
    readonly customerId?: RecordId
    readonly customerName: string
    readonly customerPhone?: string
    readonly lines: readonly RecurringLine[]
    /** In percent, as it was agreed: a new tax of the shop leaves it alone. Absent where none is charged. */
    readonly taxRate?: number
    /** Becomes the notes of each sale. */
    readonly note?: string
    readonly active: boolean
    readonly nextRunOn: IsoDay
    /** It sells term after term, as a membership does: each run that it missed is issued. Others make good with one sale. */
    readonly everyRun?: boolean
    /** The day on which the last run happened, which may be later than its sale's. */
    readonly lastRunOn?: IsoDay
    readonly lastInvoiceId?: RecordId
  }

export type RecurringInput = Rhythm &
  Pick<RecurringInvoice, 'customerId' | 'customerName' | 'customerPhone' | 'lines' | 'note'> &
  Partial<Pick<RecurringInvoice, 'id' | 'taxRate' | 'active' | 'nextRunOn' | 'everyRun'>>

type ClaimedRun = RunClaim & Pick<RecurringInvoice, 'nextRunOn'>

/** Marks a row with a long rhythm between its runs. It never blocks one. */
export const RHYTHM_HOLD = 'rhythm'

/** Marks a row that its lease issues, so that the ordinary runner passes it by. */
export const LEASE_HOLD = 'lease'

/**
 * The row of a customer who was deleted writes nothing, and goes on once he is restored. A lease looks after its own row.
 */
export function isResting(
  { id, customerId }: Pick<RecurringInvoice, 'id' | 'customerId'>,
  { customers, leases }: Pick<Books, 'customers' | 'leases'>,
): boolean {
  return Boolean(customerId) && !byId(customers).has(customerId ?? '') && !byId(leases).has(id)
}

function activeByNextRun(rows: Rows<RecurringInvoice>): RecurringInvoice[] {
  return (rows ?? []).filter((row) => row.active).sort((a, b) => compareText(a.nextRunOn, b.nextRunOn))
}

/** The rows to issue now, oldest first: those whose day has come and that nobody has claimed for it. */
export function dueSchedules(rows: Rows<RecurringInvoice>, today: IsoDay = isoDay()): RecurringInvoice[] {
  const isTaken = (row: ClaimedRun) => row.claimedOn === row.nextRunOn && row.claimedBy !== RHYTHM_HOLD
  return activeByNextRun(rows).filter((row) => row.nextRunOn <= today && !isTaken(row))
}

export function upcomingRuns(rows: Rows<RecurringInvoice>, count = 5): RecurringInvoice[] {
  return activeByNextRun(rows).slice(0, count)
}

function patchTo(hold: string, row: ClaimedRun): RunClaim | null {
  const isHeld = row.claimedOn === row.nextRunOn && row.claimedBy === hold
  return isHeld ? null : { claimedOn: row.nextRunOn, claimedBy: hold }
}

/** What brings a row's claim in line with its rhythm, or null when nothing need be written. */
export function holdPatch(row: CadenceFields & ClaimedRun): RunClaim | null {
  if (row.claimedBy === LEASE_HOLD) return null
  if (isLongRhythm(row)) return patchTo(RHYTHM_HOLD, row)
  return row.claimedBy === RHYTHM_HOLD ? { claimedOn: undefined, claimedBy: undefined } : null
}

export function leaseHoldPatch(row: ClaimedRun): RunClaim | null {
  return patchTo(LEASE_HOLD, row)
}

/** The rows whose rhythm hold is missing, or stands on another day than their next run. */
export function healHolds(rows: Rows<RecurringInvoice>): RecurringInvoice[] {
  return (rows ?? []).filter(
    (row) => isLongRhythm(row) && row.claimedOn !== row.nextRunOn && row.claimedBy !== LEASE_HOLD,
  )
}

function rhythmProblem(rhythm: Rhythm): string | null {
  const { cadence, everyWeeks, everyMonths } = rhythm
  if (cadence !== 'monthly' && cadence !== 'yearly') return 'اختر تكرار الفاتورة.'
  if (everyWeeks !== undefined && !weekInterval(rhythm)) return 'اختر كم أسبوعًا بين كل فاتورة والتي تليها.'
  if (everyMonths !== undefined && !monthInterval(rhythm)) return 'اختر كم شهرًا بين كل فاتورة والتي تليها.'
  if (!isWholeBetween(rhythm.dayOfMonth, 1, MAX_DAY_OF_MONTH)) {
    return `اليوم من 1 إلى ${MAX_DAY_OF_MONTH}، حتى تقع الفاتورة في كل شهر.`
  }
  if (cadence === 'yearly' && !isWholeBetween(rhythm.month, 1, 12)) return 'اختر شهر الفاتورة السنوية.'
  return null
}

function linesProblem({ lines, taxRate }: Pick<RecurringInput, 'lines' | 'taxRate'>): string | null {
  const named = lines.filter((line) => cleanText(line.name))
  if (named.length === 0) return 'أضف صنفًا واحدًا على الأقل.'
  if (!named.every(({ qty }) => qty > 0)) return 'كل صنف يحتاج كمية أكبر من صفر.'
  if (!named.every(({ unitPrice }) => isFiniteNumber(unitPrice) && unitPrice >= 0)) {
    return 'لا يمكن أن يكون السعر سالبًا.'
  }
  return linesLimitProblem(named, computeTotals(named, NO_DISCOUNT, undefined, taxRate).total)
}

export function recurringProblem(input: RecurringInput): string | null {
  if (!input.customerId && !cleanText(input.customerName)) return 'اختر لمن تُكتب الفاتورة أولًا.'
  const problem = rhythmProblem(input) ?? linesProblem(input)
  if (problem) return problem
  return input.nextRunOn === undefined || hasDayShape(input.nextRunOn) ? null : 'تاريخ أول فاتورة غير صالح.'
}

/** What a form of the row would write back. Its runs go on while the form is open. */
const SAVED = [
  'cadence',
  'everyWeeks',
  'everyMonths',
  'dayOfMonth',
  'month',
  'lines',
  'taxRate',
  'note',
] as const

export function isRecurringChanged(opened: RecurringInvoice, stored: RecurringInvoice): boolean {
  return SAVED.some((field) => !isEqual(opened[field], stored[field]))
}

/** Why the next run cannot be issued, or null. */
export function runProblem(row: Pick<RecurringInvoice, 'nextRunOn'>, closedThrough?: IsoDay): string | null {
  return periodLockProblem(row.nextRunOn, closedThrough)
}

/** What helps a run that the closed period holds back. */
export function heldRunHint({ nextRunOn }: Pick<RecurringInvoice, 'nextRunOn'>): string {
  return `لتصدر فاتورة ${formatDay(nextRunOn)} افتح الفترة من «بداية الدفاتر وإقفالها»، أو اكتبها بنفسك بتاريخ بعدها. وما يليها يصدر في موعده.`
}

/** The next run once that of `nextRunOn` has been issued on this day. */
export function runAfterIssue(row: RecurringInvoice, day: IsoDay): IsoDay {
  // What would have run before the row was set up was never due.
  const setUpOn = isoDay(new Date(row.createdAt ?? 0))
  const missedUntil = row.everyRun ? laterDay(row.nextRunOn, addDays(setUpOn, -1)) : day
  return nextRunAfter(row, missedUntil)
}

/**
 * The next run once the row has this rhythm. What lies before its present one is billed, so it moves within its period,
 * and stays where the new day is over already. Undefined where the row begins anew.
 */
export function runAfterChange(row: RecurringInvoice, rhythm: Rhythm, today: IsoDay): IsoDay | undefined {
  if (isSameRhythm(row, rhythm)) return row.nextRunOn
  const moved = runMovedTo(rhythm, row)
  if (!moved) return undefined

  const next = moved < today ? row.nextRunOn : moved
  // It has billed nothing, and nobody has chosen the day on which it begins.
  const isNew = !row.lastRunOn && !row.everyRun && !isLongRhythm(row)
  return isNew && firstRunOn(rhythm, today) < next ? undefined : next
}

/** The next run once the row is saved like this. One that is due by then is written at once. */
export const runOnceSaved = (
  input: Rhythm & Pick<RecurringInput, 'nextRunOn'>,
  stored: RecurringInvoice | undefined,
  today: IsoDay = isoDay(),
): IsoDay => input.nextRunOn ?? (stored && runAfterChange(stored, input, today)) ?? firstRunOn(input, today)

/**
 * The lines of a run, priced as the invoice form would begin them today: a product that still exists is sold under its
 * name and cost of the day, for what this customer pays. A price that was typed stays, also for a service that has none
 * in the catalogue.
 */
export function priceLines(
  { customerId, lines }: Pick<RecurringInput, 'customerId' | 'lines'>,
  { catalog, customers, priceLists }: Pick<Books, 'catalog' | 'customers' | 'priceLists'>,
  settings: Pick<BusinessSettings, 'decimals' | 'wholesalePrices'>,
): InvoiceLine[] {
  const { decimals } = settings
  const products = byId(catalog)
  const buyer = byId(customers).get(customerId ?? '')
  const terms = { decimals, wholesale: wholesaleMode(settings) }
  const priceOf = (product: Product) =>
    quantise(unitPriceFor(product, buyer, priceLists, terms).price, decimals)
  return lines.map(({ productId, mergedFrom, name, qty, unitPrice, priceTouched, costAtSale = 0 }) => {
    const product = productId ? products.get(productId) : undefined
    if (!product) return withoutAbsent({ productId, name, qty, unitPrice, costAtSale })
    const price = priceTouched ? unitPrice : priceOf(product) || unitPrice
    const goods = { productId, mergedFrom, name: product.name, qty, unitPrice: price }
    return withoutAbsent({ ...goods, costAtSale: product.costPrice })
  })
}

/** At the stored prices, before any discount or tax. */
export function scheduleTotal(lines: readonly Pick<RecurringLine, 'qty' | 'unitPrice'>[]): MoneyAmount {
  return sumOf(lines, ({ qty, unitPrice }) => roundHalfUp(qty * unitPrice))
}

export function nextRunLabel(row: Pick<RecurringInvoice, 'nextRunOn'>): string {
  return `الفاتورة القادمة ${formatDay(row.nextRunOn)}`
}

const salesByRow = groupedBy(
  ({ type, recurringId }: InvoiceRecord) => (type === 'sale' ? recurringId : undefined),
  oldestFirst,
)

/** The sales that a recurring row or a lease has issued, by their day. */
export function salesIssuedBy(
  recurringId: RecordId | undefined,
  invoices: Rows<InvoiceRecord>,
): readonly InvoiceRecord[] {
  return recurringId ? (salesByRow(invoices).get(recurringId) ?? NO_ROWS) : NO_ROWS
}

/**
 * A phone whose clock ran ahead may have run the row on a day that is still to come, which would stop it until then.
 * The next run is worked out anew from the day of its last sale.
 */
export function afterWrongClock(
  row: RecurringInvoice,
  invoices: Rows<InvoiceRecord>,
  today: IsoDay,
): RecurringInvoice {
  if (!row.lastRunOn || row.lastRunOn <= today) return row
  const lastSale = salesIssuedBy(row.id, invoices).findLast(({ date }) => date <= today)
  const lastRunOn = lastSale?.date
  const nextRunOn = lastRunOn
    ? nextRunAfter({ ...row, nextRunOn: lastRunOn }, lastRunOn)
    : firstRunOn(row, today)
  return { ...row, nextRunOn, lastRunOn }
}

/** Made from the schedule and the period, so that two phones which bill it at once make one sale. */
export function billId(scheduleId: RecordId, period: IsoDay): RecordId {
  return `${scheduleId}-${period}`
}

/** The period that a schedule billed with this sale, also where its date was changed since. */
export function periodBilledBy({ id, recurringId, date }: InvoiceRecord): IsoDay {
  const period = id.slice((recurringId ?? '').length + 1)
  return hasDayShape(period) && id === billId(recurringId ?? '', period) ? period : date
}
