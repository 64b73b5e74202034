/** Nine figures that tell how the business is doing, beside those of the period before. */
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { incomeStatement } from '@/core/accounting/statements/incomeStatement'
import { trialBalance } from '@/core/accounting/statements/trialBalance'
import { ACCOUNT } from '@/core/money/chart'
import { sumCreditsIn } from '@/core/parties/balances'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { sumCollected, summarise } from '@/core/reports/salesSummary'
import { paidWithReturn } from '@/core/sales/builtOn'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, roundTo, sumOf } from '@/core/values/numbers'
import { isInWindow } from '@/core/values/periods'
import { finish } from '@/features/reports/finish'
import { pct, pctText, qty, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, NOTHING, tableOf } from '@/features/reports/table'
import { earliestDay } from './trade'

/**
 * Computes ratios of profit, collection, payment speed and stock for a period, and sets them
 * beside those of the period before. One calculation runs for both periods over the journal, the
 * rows and the ledger, and leaves a figure undefined where its divisor is not positive. The
 * builder turns the two sets into a headline, a table and a digest. The kind given here decides
 * how a figure and its change are worded, and the order of the keys is the order of the table
 * rows.
 */
const KPIS = {
  gross_margin_pct: { label: 'هامش الربح الإجمالي', kind: 'pct' },
  net_margin_pct: { label: 'هامش الربح الصافي', kind: 'pct' },
  expense_pct: { label: 'المصروفات من المبيعات', kind: 'pct' },
  collection_pct: { label: 'نسبة التحصيل', kind: 'pct' },
  dso_days: { label: 'متوسط أيام التحصيل', kind: 'days' },
  dpo_days: { label: 'متوسط أيام السداد للموردين', kind: 'days' },
  stock_days: { label: 'أيام المخزون', kind: 'days' },
  current_ratio: { label: 'نسبة التداول', kind: 'ratio' },
  avg_sale: { label: 'متوسط الفاتورة', kind: 'money' },
} as const

/**
 * Taken from the keys above, so a figure added there must also be handled by the code that words
 * it.
 */
type Kpi = keyof typeof KPIS

/** One that would be divided by nothing is absent. */
type KpiSet = Partial<Record<Kpi, number>>

const KPI_NAMES = Object.keys(KPIS) as readonly Kpi[]

/** At the top of the report. */
const HEADLINE: readonly Kpi[] = ['net_margin_pct', 'collection_pct', 'dso_days', 'current_ratio']

/**
 * Flows such as sales, costs and purchases are taken between the two days, while balances are
 * taken as they stand at the end of the last day.
 */
export function kpisFor(kit: ReportKit, from: IsoDay, to: IsoDay): KpiSet {
  const { ledger } = kit
  const window = { from, to }
  // Both ends count: 1 to 31 January is 30 days apart but 31 days long. A single day gives 1, so
  // the daily flow is not divided by zero.
  const days = daysBetween(from, to) + 1
  const { netSales, grossProfit, netProfit, totalExpenses, cogs } = incomeStatement(kit.journal(), from, to)
  const rows = kit.rows().filter(({ type, date }) => type !== 'quote' && isInWindow(date, window))
  const { sales, net, saleCount } = summarise(rows, [], kit.decimals, kit.holds())

  // No first day is passed, because a balance has to carry everything since the books began, not
  // just the movements of the period.
  const balances = trialBalance(kit.journal(), undefined, to).rows
  // An account that has no row in the trial balance counts as zero.
  const closing = (id: string) => balances.find(({ accountId }) => accountId === id)?.closing ?? 0
  const { totalAssets, totalLiabilities } = balanceSheet(kit.journal(), to)

  // Serves twice: to leave out payments that paidWithReturn recognises, and to look up the type of
  // document a payment belongs to.
  const documents = byId(ledger.invoices)
  const typeById = { get: (id: RecordId) => documents.get(id)?.type }
  const received = ledger.payments?.filter(
    (payment) => isInWindow(payment.date, window) && !paidWithReturn(payment, documents),
  )
  // Adds what customers paid on documents to the credits among the party entries, so that money
  // noted outside an invoice counts as collected too.
  const collected = sumCollected(received, typeById) + sumCreditsIn(ledger.entries, from, to)
  // Goods from purchases in the period, plus supplier bills entered without one. Entries with a
  // negative amount are left out, so they do not lower the sum.
  const purchases =
    sumOf(ledger.purchases, ({ date, goodsTotal }) => (isInWindow(date, window) ? goodsTotal : 0)) +
    sumOf(ledger.entries, ({ party, kind, amount, date }) =>
      party === 'supplier' && kind === 'bill' && amount > 0 && isInWindow(date, window) ? amount : 0,
    )

  // A period with no sales, or with more returned than sold, has no meaningful share and gives
  // undefined instead of an infinite or reversed one.
  const shareOf = (part: MoneyAmount, whole: MoneyAmount) => (whole > 0 ? pct(part / whole) : undefined)
  // How many days of the flow the balance stands for: 3000 owed against 9000 sold in 30 days is
  // 300 a day, so 10 days. A negative balance, such as an overpaid account, is held at 0.
  const daysOf = (balance: MoneyAmount, flow: MoneyAmount) =>
    flow > 0 ? Math.max(0, roundHalfUp(balance / (flow / days))) : undefined
  return {
    gross_margin_pct: shareOf(grossProfit, netSales),
    net_margin_pct: shareOf(netProfit, netSales),
    expense_pct: shareOf(totalExpenses, netSales),
    collection_pct: shareOf(collected, net),
    dso_days: daysOf(closing(ACCOUNT.receivable), net),
    dpo_days: daysOf(closing(ACCOUNT.payable), purchases),
    stock_days: daysOf(closing(ACCOUNT.inventory), cogs),
    current_ratio:
      totalAssets > 0 && totalLiabilities > 0 ? roundTo(totalAssets / totalLiabilities, 2) : undefined,
    avg_sale: saleCount > 0 ? roundHalfUp(sales / saleCount) : undefined,
  }
}

export function buildKpis(kit: ReportKit): Report {
  const { from, to, previous, versus } = kit.period
  // An open start is replaced by the earliest day of the journal, since the day count needs two
  // real ends.
  const now = kpisFor(kit, from ?? earliestDay(kit.journal(), to), to)
  // Stays undefined when there is no period to compare with; the column for it and the changes
  // then show the sign for nothing.
  const before = previous && kpisFor(kit, previous.from, previous.to)
  const change = (kpi: Kpi) => changeText(kit, kpi, now[kpi], before?.[kpi])

  const { text } = columnsFor<Kpi>(kit)
  const { view } = tableOf(KPI_NAMES, [
    text('المؤشر', undefined, (kpi) => KPIS[kpi].label),
    { label: 'الفترة', kind: 'number', text: (kpi) => valueText(kit, kpi, now[kpi]) },
    { label: 'الفترة السابقة', kind: 'number', text: (kpi) => valueText(kit, kpi, before?.[kpi]) },
    text('التغيير', undefined, change),
  ])
  // The average sale is the one figure held in scaled money, so it alone is converted. The rest
  // are already plain numbers.
  const toNumbers = ({ avg_sale, ...rest }: KpiSet) => ({
    ...rest,
    avg_sale: avg_sale === undefined ? undefined : kit.num(avg_sale),
  })

  return finish(
    kit,
    {
      title: 'المؤشرات',
      headline: HEADLINE.map(
        (kpi) =>
          now[kpi] !== undefined && {
            label: KPIS[kpi].label,
            value: valueText(kit, kpi, now[kpi]),
            tone: kpi === 'net_margin_pct' ? (now[kpi] < 0 ? 'debt' : 'paid') : undefined,
            delta: before?.[kpi] === undefined ? undefined : [change(kpi), versus].filter(Boolean).join(' '),
          },
      ),
      sections: [view],
      href: '/accounting',
    },
    { figures: toNumbers(now), previous: before && toNumbers(before) },
  )
}

/**
 * Percentages are stored as 25 for a quarter, while pctText expects the fraction, hence the
 * division by 100.
 */
function valueText(kit: ReportKit, kpi: Kpi, value: number | undefined): string {
  if (value === undefined) return NOTHING
  switch (KPIS[kpi].kind) {
    case 'pct':
      return pctText(value / 100)
    case 'days':
      return counted(value, NOUNS.day)
    case 'money':
      return kit.money(value)
    case 'ratio':
      return qty(value)
  }
}

/**
 * Tells the change as a difference, not as a rate: a margin that goes from 20 to 25 percent has
 * risen by 5 points.
 */
function changeText(kit: ReportKit, kpi: Kpi, now: number | undefined, before: number | undefined): string {
  if (now === undefined || before === undefined) return NOTHING
  // Anything that rounds to zero at one decimal counts as unchanged, so a ratio going from 1.52 to
  // 1.56 is told as no change.
  const change = roundTo(now - before, 1)
  if (change === 0) return 'بدون تغيير'
  const size = Math.abs(change)
  // Kept as functions so that just the wording of the right kind is worked out. Money uses the
  // exact difference, not the one rounded for the test above.
  const texts = {
    pct: () => `${qty(size)} نقطة`,
    days: () => counted(roundHalfUp(size), NOUNS.day),
    money: () => kit.money(Math.abs(now - before)),
    ratio: () => qty(size),
  }
  return `${change > 0 ? 'زاد' : 'نقص'} ${texts[KPIS[kpi].kind]()}`
}
