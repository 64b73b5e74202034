/** How the sales from before the books are told on a card: their periods, their profit and their table. */

import { type PriorFigures, priorProfit } from '@/core/sales/priorSale'
import type { BusinessSettings } from '@/core/settings/settings'
import type { CapabilitySet } from '@/core/team/capabilities'
import { counted, NOUNS } from '@/core/values/counted'
import { dayParts, type IsoDay, monthName } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { PriorSalesPlanRow } from './priorSheet'

/**
 * Both source texts also make up DEBTS_CARRIED, so new wording here changes that list as well.
 */
export const PAST_SALES_PRIOR_SOURCE = 'تقرير المنظومة السابقة'
export const REPAIRED_SOURCE = 'فواتير مرحّلة صُحّحت'

/** What customers still owed on these was moved into their opening balances already. */
export const DEBTS_CARRIED: readonly string[] = [PAST_SALES_PRIOR_SOURCE, REPAIRED_SOURCE]

export const PRIOR_WHERE = 'في المبيعات والمقارنة فقط، لا في الأرباح ولا النقدية ولا المخزون'

/** What is read here of the context in which a card is drawn. */
export type PriorContext = {
  /**
   * Settings and opening may both be missing, which the functions below allow for.
   */
  readonly ledger: {
    readonly settings?: Pick<BusinessSettings, 'decimals'> & Partial<Pick<BusinessSettings, 'opening'>>
  }
  readonly today: IsoDay
  readonly can: Pick<CapabilitySet, 'seeCost'>
}

/**
 * For a profit that cannot be worked out. A period without returns gets the dot instead, as
 * nothing is unknown there.
 */
const UNKNOWN = 'غير معروف'
const NONE = '·'

/** On which the books begin here, where that was set. */
export function startDayOf({ ledger }: Pick<PriorContext, 'ledger'>): IsoDay | undefined {
  // An empty date counts as not set.
  return ledger.settings?.opening?.date || undefined
}

/** On which opening balances are dated. */
export function openingDayOf(context: Pick<PriorContext, 'ledger' | 'today'>): IsoDay {
  return startDayOf(context) ?? context.today
}

/**
 * A month goes by its name and year, since the day in its date is merely the first and would
 * mislead.
 */
export function periodLabel({ period, date }: Pick<PriorFigures, 'period' | 'date'>): string {
  const { year, month, day } = dayParts(date)
  return period === 'month' ? `${monthName(month)} ${year}` : `${day}/${month}/${year}`
}

/**
 * Days and months are counted apart and joined with "and". A kind that does not occur is left out,
 * and an empty list still gives words.
 */
export function periodsWord(records: readonly Pick<PriorFigures, 'period'>[]): string {
  const months = records.filter(({ period }) => period === 'month').length
  const days = records.length - months
  const parts = [days > 0 && counted(days, NOUNS.day), months > 0 && counted(months, NOUNS.month)]
  return parts.filter(Boolean).join(' و') || 'لا فترة'
}

/**
 * Gives no row, one row or two, depending on how many of the records have a cost.
 */
export function priorProfitRows(
  records: readonly PriorFigures[],
  { can, ledger }: PriorContext,
): readonly (readonly [label: string, value: string])[] {
  // The sales stand openly beside it, so a profit would give the cost away to someone who may not
  // see it.
  if (!can.seeCost || records.length === 0) return []
  const costed = records.filter(({ cost }) => cost !== undefined)
  // Says that the profit is unknown rather than showing a zero that could be taken for a result.
  if (costed.length === 0) return [['الربح', 'غير معروف، التقرير بلا تكلفة']]
  const profit = formatMoney(
    sumOf(costed, (record) => priorProfit(record) ?? 0),
    ledger.settings?.decimals,
  )
  // With a cost on every record the sum needs no remark. If two of three days have one, the profit
  // is said to cover those two, and the third is named as unknown in a row of its own.
  if (costed.length === records.length) return [['الربح', profit]]
  const others = records.filter(({ cost }) => cost === undefined)
  return [
    ['الربح', `${profit} عن الفترات التي فيها تكلفة`],
    ['ربحها غير معروف', periodsWord(others)],
  ]
}

type TableColumn = { readonly label: string; readonly num?: true }

export type PriorTable = {
  readonly columns: readonly TableColumn[]
  readonly rows: readonly {
    readonly cells: readonly string[]
    readonly tone: PriorSalesPlanRow['outcome']
    /**
     * Present just on rows that replace a stored period.
     */
    readonly note?: string
  }[]
  /** How many there are in all, of which these may be the first. */
  readonly total: number
}

/**
 * The total comes from the caller, because the records handed over may be cut short and cannot
 * tell it.
 */
export function priorTable(
  records: readonly (PriorFigures & Pick<PriorSalesPlanRow, 'outcome'>)[],
  total: number,
  { can, ledger }: PriorContext,
): PriorTable {
  const money = (amount: MoneyAmount) => formatMoney(amount, ledger.settings?.decimals)
  // Decided once for the whole table. A single record with returns brings the column in, and the
  // others then show a dot.
  const hasReturns = records.some(({ returns }) => returns)
  // The columns and the cells below are built under the same conditions and in the same order.
  // Changing one without the other would put figures under the wrong heading.
  const columns: readonly (TableColumn | false)[] = [
    { label: 'الفترة' },
    { label: 'المبيعات', num: true },
    hasReturns && { label: 'المرتجعات', num: true },
    can.seeCost && { label: 'الربح', num: true },
    { label: 'النتيجة' },
  ]
  const rows = records.map((record) => {
    const profit = priorProfit(record)
    const cells = [
      periodLabel(record),
      money(record.sales),
      hasReturns && (record.returns ? money(record.returns) : NONE),
      can.seeCost && (profit === undefined ? UNKNOWN : money(profit)),
      record.outcome === 'add' ? 'جديد' : 'يُستبدل',
    ]
    // Compared with false itself, so that an empty text would keep its place instead of shifting
    // the cells after it.
    return {
      cells: cells.filter((cell) => cell !== false),
      tone: record.outcome,
      ...(record.outcome === 'update' && { note: 'الفترة مسجّلة من قبل، وتُستبدل بما في الملف' }),
    }
  })
  return { columns: columns.filter((column) => column !== false), rows, total }
}
