/**
 * What a sales report of an older program would bring into the books: its totals by day or month. Nothing is written.
 */

import { type Columns, claimedColumns, foundFields, type HeadingWords } from '@/core/imports/headings'
import {
  badFigure,
  EASTERN_NOTE,
  type ImportIssue,
  note,
  problem,
  quoted,
  readNumberCell,
  rowHasEasternDigits,
  tidyIssues,
} from '@/core/imports/numberCell'
import { isTotalLine, TOTAL_LINE } from '@/core/imports/totalLine'
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { type ImportMark, type RecordId, withoutAbsent } from '@/core/records/record'
import {
  type PriorFigures,
  type PriorPeriod,
  type PriorSale,
  priorNet,
  priorSaleId,
  priorSpan,
} from '@/core/sales/priorSale'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, type IsoTime, monthOf, startOfMonth } from '@/core/values/days'
import { type MoneyAmount, parseMoney } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { parsePeriodCell } from './priorPeriod'

/** The heading of each field, for whoever heads a sheet himself. */
export const PRIOR_COLUMN_LABEL = {
  date: 'التاريخ',
  sales: 'المبيعات',
  returns: 'المرتجعات',
  cost: 'التكلفة',
  profit: 'الربح',
  invoices: 'عدد الفواتير',
} as const

/**
 * Taken from the labels, so a field that is added there must get its heading words too, or the
 * types no longer agree.
 */
export type PriorField = keyof typeof PRIOR_COLUMN_LABEL

// biome-ignore format: one field to a row
export const PRIOR_COLUMN_WORDS: HeadingWords<PriorField> = {
  date: ['التاريخ', 'اليوم', 'الشهر', 'الفترة', 'تاريخ الفاتورة', 'date', 'day', 'month', 'period'],
  sales: ['المبيعات', 'إجمالي المبيعات', 'اجمالي المبيعات', 'قيمة المبيعات', 'الإجمالي', 'الاجمالي', 'المبلغ', 'القيمة', 'صافي المبيعات', 'sales', 'total', 'total sales', 'amount', 'net sales'],
  returns: ['المرتجعات', 'المردودات', 'الرواجع', 'مرتجع', 'returns', 'refunds'],
  cost: ['التكلفة', 'تكلفة المبيعات', 'تكلفة البضاعة', 'تكلفة البضاعة المباعة', 'cost', 'cogs', 'cost of sales'],
  profit: ['الربح', 'الأرباح', 'مجمل الربح', 'صافي الربح', 'profit', 'gross profit', 'margin'],
  invoices: ['عدد الفواتير', 'الفواتير', 'عدد العمليات', 'العمليات', 'invoices', 'count', 'transactions', 'receipts'],
}

/** The totals of one period, as they would be written. */
export type PriorSalesPlanRow = PriorFigures & {
  /**
   * Made from the period and its date, such as "m-2024-03" or "d-2024-03-05". The same period read
   * again gets the same id and so replaces what is stored.
   */
  readonly id: RecordId
  /** The lines of the sheet that were added up. */
  readonly lines: readonly number[]
  /**
   * "update" where the books hold a record with this id already.
   */
  readonly outcome: 'add' | 'update'
  readonly issues?: readonly ImportIssue[]
}

type SkippedLine = { readonly line: number; readonly reason: string }

export type PriorSalesPlan = {
  /** Whether it has a column of dates and one of sales. */
  readonly recognised: boolean
  /**
   * Filled even when the sheet is not recognised, so that it can be told which headings were
   * found.
   */
  readonly columns: readonly PriorField[]
  /** The oldest first. */
  readonly rows: readonly PriorSalesPlanRow[]
  readonly skippedLines: readonly SkippedLine[]
  readonly added: number
  readonly updated: number
  /** Without the lines of totals. */
  readonly skipped: number
  /**
   * Lines with at least one problem, not the problems themselves. A line that was skipped counts
   * here too if one of its cells was bad.
   */
  readonly problems: number
  /**
   * Sales less returns over the planned rows.
   */
  readonly total: MoneyAmount
  /**
   * Counts periods, not lines. Together with the uncosted ones it makes up the planned rows.
   */
  readonly costed: number
  readonly uncosted: number
  /** As the sheet's own total line says. */
  readonly printedTotal?: MoneyAmount
  readonly issues: readonly (ImportIssue & { readonly line: number })[]
}

export type PriorPlanOptions = {
  /** On which the books begin here. From then on, sales are invoices. */
  readonly startDate?: IsoDay
  /** "month" adds all up by month. Anything else keeps the days that the sheet names. */
  readonly fold?: string
  /**
   * How many decimals an amount is kept with. Three are assumed, by which "1,250.500" becomes
   * 1_250_500.
   */
  readonly decimals?: number
}

/**
 * Both the answer for a sheet without rows and the ground on which the other plans are laid.
 */
const EMPTY_PLAN: PriorSalesPlan = {
  recognised: false,
  columns: [],
  rows: [],
  skippedLines: [],
  added: 0,
  updated: 0,
  skipped: 0,
  problems: 0,
  total: 0,
  costed: 0,
  uncosted: 0,
  issues: [],
}

/**
 * Empty headings become empty text rather than being dropped, so that an index found here still
 * points at the same cell in the data rows. A field that is not found has -1.
 */
export function mapPriorColumns(header: readonly unknown[]): Columns<PriorField> {
  return claimedColumns(
    header.map((cell) => String(cell ?? '')),
    PRIOR_COLUMN_WORDS,
  )
}

/** The first row holds the headings. */
export function planPriorSalesImport(
  rows: readonly (readonly unknown[])[],
  stored: Rows<PriorSale>,
  { startDate, fold, decimals = 3 }: PriorPlanOptions = {},
): PriorSalesPlan {
  const [header, ...data] = rows
  if (!header) return EMPTY_PLAN
  const columns = mapPriorColumns(header)
  const found = { ...EMPTY_PLAN, columns: foundFields(columns) }
  // Without a date or sales there is nothing to add up. The columns that were found are still
  // handed back, with recognised left false.
  if (columns.date < 0 || columns.sales < 0) return found

  const monthsStored = monthsOf(stored)
  const read: ReadLine[] = []
  const skippedLines: SkippedLine[] = []
  const issues: (ImportIssue & { line: number })[] = []
  let printedTotal: MoneyAmount | undefined

  for (const [index, row] of data.entries()) {
    const line = index + 2
    const cells = row.map((cell) => String(cell ?? ''))
    // Asked before anything else is read, or the sum of the sheet would be reported as a line with
    // a bad date. Where several total lines have a readable amount, the last one is kept as the
    // printed total.
    if (isTotalLine(cells[columns.date] ?? '')) {
      const { value } = readNumberCell(cells[columns.sales] ?? '')
      if (value !== undefined) printedTotal = parseMoney(value, decimals)
      skippedLines.push({ line, reason: TOTAL_LINE })
      continue
    }
    const { issues: ownIssues, ...figures } = readLine(cells, columns, decimals)
    // Gathered before it is known whether the line will be used, so a skipped line still tells
    // which of its cells could not be read.
    issues.push(...(tidyIssues(ownIssues) ?? NO_ROWS).map((issue) => ({ ...issue, line })))
    // Folded before the checks below, which therefore judge the whole month. With daily sales
    // stored for March, a line of 5/3 is taken as a day but refused once it is folded into March.
    const period = foldedPeriod(parsePeriodCell(cells[columns.date]), fold)
    // The first reason found is the one told. Whether the line can be used at all comes first, as
    // its place in time can only be judged once it has a period.
    const reason =
      unusableReason(cells[columns.date] ?? '', period, figures.sales) ??
      (period && misplacedReason(period, startDate, monthsStored))
    if (reason) skippedLines.push({ line, reason })
    else if (period) read.push({ ...figures, ...period, line, issues: ownIssues })
  }

  // Waits until the whole sheet is read, since the days of a month may stand below its total.
  // Lines refused above are no longer among these, so a month keeps its total when none of its
  // days could be used. What is left out here joins the list late, which is why the list is sorted
  // by line afterwards.
  const { kept, doubled } = withoutDoubledMonths(read)
  for (const { line } of doubled) skippedLines.push({ line, reason: 'الشهر له أيام في الملف نفسه' })
  const storedIds = new Set((stored ?? NO_ROWS).map(({ id }) => id))
  const planned = periodsOf(kept, storedIds)
  return withoutAbsent({
    ...found,
    recognised: true,
    rows: planned,
    skippedLines: skippedLines.sort((a, b) => a.line - b.line),
    added: planned.filter(({ outcome }) => outcome === 'add').length,
    updated: planned.filter(({ outcome }) => outcome === 'update').length,
    skipped: skippedLines.filter(({ reason }) => reason !== TOTAL_LINE).length,
    problems: new Set(issues.filter(({ level }) => level === 'problem').map(({ line }) => line)).size,
    total: sumOf(planned, priorNet),
    costed: planned.filter(({ cost }) => cost !== undefined).length,
    uncosted: planned.filter(({ cost }) => cost === undefined).length,
    printedTotal,
    issues,
  })
}

/**
 * What one line tells. Undefined means that the sheet did not say or could not be read, which is
 * kept apart from a zero.
 */
type LineFigures = {
  readonly sales?: MoneyAmount
  readonly returns?: MoneyAmount
  readonly cost?: MoneyAmount
  readonly invoices?: number
  readonly issues: readonly ImportIssue[]
}

type ReadLine = LineFigures & PriorPeriod & { readonly line: number }

/**
 * Reads the figures of one line and works out its cost. Problems are collected along the way
 * instead of stopping, so one bad cell does not hide another.
 */
function readLine(cells: readonly string[], columns: Columns<PriorField>, decimals: number): LineFigures {
  const issues: ImportIssue[] = []
  const figure = (field: PriorField): number | undefined => {
    // A column that was not found has index -1, where no cell is, so it reads as empty.
    const cell = cells[columns[field]] ?? ''
    const { value, bad } = readNumberCell(cell)
    if (bad) issues.push(badFigure(PRIOR_COLUMN_LABEL[field], cell))
    // A bad cell counts as untold, never as zero. If it was the sales, unusableReason turns the
    // whole line away later.
    return bad ? undefined : value
  }
  const money = (field: PriorField): MoneyAmount | undefined => {
    const value = figure(field)
    return value === undefined ? undefined : parseMoney(value, decimals)
  }

  const sales = money('sales')
  // Many programs print what goes back with a minus or in brackets.
  const given = money('returns')
  // "(20)", "-20" and "20" thus all mean 20 that came back, and are taken off the sales once.
  const returns = given === undefined ? undefined : Math.abs(given)
  // The invoices are a count, so they skip the money conversion and are rounded to a whole number
  // at the end.
  const [statedCost, profit, invoices] = [money('cost'), money('profit'), figure('invoices')]
  // A profit outranks a stated cost when the sales are known as well. Sales of 100, returns of 20
  // and a profit of 30 give a cost of 50.
  const cost =
    profit === undefined || sales === undefined ? statedCost : priorNet({ sales, returns }) - profit
  // The line itself stays with its sales. Just its cost is given up, which leaves the cost of its
  // whole period unknown.
  const isImpossible = cost !== undefined && cost < 0
  if (isImpossible) issues.push(problem('الربح أكبر من المبيعات، تُركت التكلفة غير معروفة'))
  if (rowHasEasternDigits(cells)) issues.push(note(EASTERN_NOTE))
  return {
    sales,
    returns,
    cost: isImpossible ? undefined : cost,
    invoices: invoices === undefined ? undefined : Math.round(invoices),
    issues,
  }
}

/**
 * A month is dated by its first day, so days that fold into the same month end up with equal dates
 * and one id.
 */
function foldedPeriod(period: PriorPeriod | undefined, fold: string | undefined): PriorPeriod | undefined {
  return period && fold === 'month' ? { period: 'month', date: startOfMonth(period.date) } : period
}

/**
 * A missing date is told apart from one that could not be understood, and the latter quotes the
 * cell. Sales of zero pass; below zero they do not.
 */
function unusableReason(
  cell: string,
  period: PriorPeriod | undefined,
  sales: MoneyAmount | undefined,
): string | undefined {
  if (!cell.trim()) return 'بدون تاريخ'
  if (!period) return `تاريخ غير مفهوم (${quoted(cell)})`
  if (sales === undefined) return 'بدون مبلغ مبيعات'
  return sales < 0 ? 'مبلغ المبيعات سالب' : undefined
}

/**
 * Months in the form that monthOf gives them. One set is for months with single days, the other
 * for months held as a total.
 */
type StoredMonths = { readonly byDay: ReadonlySet<string>; readonly whole: ReadonlySet<string> }

/** The months of which the books hold days, and those that they hold as one total. */
export function monthsOf(rows: Rows<PriorPeriod>): StoredMonths {
  // Needs no more than a period and a date, so it serves for stored records and for lines just
  // read from a sheet alike.
  const having = (asked: PriorPeriod['period']) =>
    new Set((rows ?? NO_ROWS).filter(({ period }) => period === asked).map(({ date }) => monthOf(date)))
  return { byDay: having('day'), whole: having('month') }
}

/** Its sales would be counted twice. */
function misplacedReason(
  period: PriorPeriod,
  startDate: IsoDay | undefined,
  stored: StoredMonths,
): string | undefined {
  // Compares the last day of the period. With a start on 2024-03-15, March is refused although it
  // begins earlier, because its total cannot be split. Without a start day this check falls away.
  if (startDate && priorSpan(period).to >= startDate) {
    return period.date >= startDate ? 'بعد بداية الدفاتر، تُسجَّل فواتير' : 'يمتد إلى ما بعد بداية الدفاتر'
  }
  // Only the other kind of period stands in the way. A day may join or replace stored days, and a
  // month may replace its own stored total, which then counts as an update.
  const month = monthOf(period.date)
  if (period.period === 'day') return stored.whole.has(month) ? 'الشهر مسجّل بإجماليه من قبل' : undefined
  return stored.byDay.has(month) ? 'في هذا الشهر مبيعات يومية مسجّلة من قبل' : undefined
}

/** Of a month that stands there both as a total and by its days, the days are taken. */
function withoutDoubledMonths(lines: readonly ReadLine[]) {
  const { byDay } = monthsOf(lines)
  const isDoubled = (line: ReadLine) => line.period === 'month' && byDay.has(monthOf(line.date))
  return { kept: lines.filter((line) => !isDoubled(line)), doubled: lines.filter(isDoubled) }
}

/**
 * Adds the lines up by period. The id is the key for grouping and also decides between "add" and
 * "update", so both agree on what the same period is.
 */
function periodsOf(lines: readonly ReadLine[], storedIds: ReadonlySet<RecordId>): PriorSalesPlanRow[] {
  const periods = groupBy(lines, ({ period, date }) => priorSaleId(period, date))
  return [...periods]
    .map(([id, ofPeriod]): PriorSalesPlanRow => {
      // A group exists only because a line fell into it, so the first one is there. Its period and
      // date hold for the others too.
      const [{ period, date }] = ofPeriod as [ReadLine]
      // Untold returns count as nothing, whereas cost and invoices are left out as soon as one
      // line lacks them. Zero returns or invoices are left out as well.
      return withoutAbsent({
        id,
        period,
        date,
        sales: sumOf(ofPeriod, ({ sales = 0 }) => sales),
        returns: sumOf(ofPeriod, ({ returns = 0 }) => returns) || undefined,
        cost: sumWhereAllTell(ofPeriod, ({ cost }) => cost),
        invoices: sumWhereAllTell(ofPeriod, ({ invoices }) => invoices) || undefined,
        lines: ofPeriod.map(({ line }) => line),
        outcome: storedIds.has(id) ? 'update' : 'add',
        issues: tidyIssues(ofPeriod.flatMap(({ issues }) => issues)),
      })
    })
    .sort(oldestPeriodFirst)
}

/** A month stands before its first day. */
export function oldestPeriodFirst(a: PriorPeriod, b: PriorPeriod): number {
  // ISO days sort as text just as they do in time. On equal dates the periods are compared the
  // other way round, since "month" comes after "day" in the alphabet.
  return compareText(a.date, b.date) || compareText(b.period, a.period)
}

/**
 * A sum with a gap would look complete: a cost known for one of two lines would make the profit of
 * the period too high.
 */
function sumWhereAllTell<Row>(
  rows: readonly Row[],
  figureOf: (row: Row) => number | undefined,
): number | undefined {
  const figures = rows.map(figureOf)
  return figures.includes(undefined) ? undefined : sumOf(figures, (figure = 0) => figure)
}

const SOURCE_MAX = 120

/** Whole, so that a period which is written again loses the figures that the new totals lack. */
export function priorSaleRecord(
  { id, period, date, sales, returns, cost, invoices }: PriorSalesPlanRow,
  source: string | undefined,
  now: IsoTime,
  mark?: ImportMark,
  existing?: PriorSale,
): PriorSale {
  // The import mark and the creation time fall back separately. A stored record without a mark
  // takes the new one but keeps its own creation time.
  return withoutAbsent({
    id,
    period,
    date,
    sales,
    returns: returns || undefined,
    cost,
    invoices,
    source: source?.slice(0, SOURCE_MAX) || undefined,
    imported: existing?.imported ?? mark,
    createdAt: existing?.createdAt ?? now,
  })
}
