/** The sales of a period, broken down in ten ways. */
import type { Product } from '@/core/catalogue/product'
import { addTo, groupBy } from '@/core/records/lists'
import { oldestFirst } from '@/core/records/record'
import { MAX_VIEW_ROWS } from '@/core/reports/reportKinds'
import { monthLabel } from '@/core/reports/reportPeriods'
import { type SalesSummary, shownProfit } from '@/core/reports/salesSummary'
import { bucketedSeries, type SeriesBucket, type SeriesPoint } from '@/core/reports/series'
import { type TopCustomer, type TopProduct, topCustomers } from '@/core/reports/topLists'
import type { DueInvoice } from '@/core/sales/dues'
import { withGoodsApart } from '@/core/sales/exchangedGoods'
import { paymentsByInvoice, stillPaying } from '@/core/sales/payment'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import type { BuiltSection } from '@/features/reports/finish'
import { link, type ReportKit, row } from '@/features/reports/kit'
import { columnsFor, type Table, tableOf } from '@/features/reports/table'
import { bySummary, customerNameOf, earliestDay, type SummaryGroup, seriesStart, soldProducts } from './trade'

/**
 * Taken from the keys of SECTIONS, so a new entry there widens this type and SALES_GROUPS
 * together.
 */
export type SalesGroup = keyof typeof SECTIONS

type BrokenDown = Pick<Table, 'digest'> & { readonly view: BuiltSection }

/**
 * The title is spread in before the view, so a title that the view itself carried would replace
 * it.
 */
const titled = (title: string, { view, digest }: Table): BrokenDown => ({ view: { title, ...view }, digest })

/**
 * A breakdown may declare fewer parameters than this. Only overTime reads the summary; the others
 * work from the rows.
 */
type Breakdown = (kit: ReportKit, rows: readonly DueInvoice[], summary: SalesSummary) => BrokenDown

/**
 * The function declarations named here are hoisted, so they can be listed above their bodies.
 * `satisfies` checks each entry against Breakdown yet keeps the exact keys, which SalesGroup
 * needs; a plain Record annotation would widen them to string.
 */
const SECTIONS = {
  product: byProduct,
  customer: byCustomer,
  category: byCategory,
  invoice: byInvoice,
  day: (...asked) => overTime('day', ...asked),
  week: (...asked) => overTime('week', ...asked),
  month: (...asked) => overTime('month', ...asked),
  method: byMethod,
  project: byProject,
  seller: bySeller,
} satisfies Record<string, Breakdown>

/**
 * Object.keys is typed as string[], hence the cast. The groups come out in the order written in
 * SECTIONS, so moving an entry there moves it here.
 */
export const SALES_GROUPS = Object.keys(SECTIONS) as readonly SalesGroup[]

export function salesSection(
  kit: ReportKit,
  group: SalesGroup,
  rows: readonly DueInvoice[],
  summary: SalesSummary,
): BrokenDown {
  return SECTIONS[group](kit, rows, summary)
}

/**
 * What goodsTable needs of a line, whether it stands for one product or a whole category. A
 * category has neither href nor product, so both are optional.
 */
type Sold = Pick<TopProduct, 'name' | 'qty' | 'revenue' | 'profit' | 'uncosted'> & {
  readonly href?: string
  readonly product?: Product
}

function byProduct(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const { product } = kit.names()
  // A key whose product is no longer found still gets its row, with its sales counted, but without
  // a link.
  const sold = soldProducts(kit, rows).map((each) => ({
    ...each,
    product: product(each.key),
    href: product(each.key) && link.product(each.key),
  }))
  return titled('حسب الصنف', goodsTable(kit, 'product', 'الصنف', sold))
}

function byCategory(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const { product, category } = kit.names()
  // Grouping goes by the category's name, so two categories of the same name share one row. Goods
  // whose product or category is not found fall together under the "no category" label.
  const byName = groupBy(
    soldProducts(kit, rows),
    ({ key }) => category(product(key)?.categoryId) ?? 'بدون تصنيف',
  )
  // Quantities are rounded once, after adding up, because sums of fractions drift: 0.1 + 0.2 is
  // not exactly 0.3. Revenue, profit and uncosted revenue are added as they are, and the largest
  // revenue comes first.
  const sold = Array.from(byName, ([name, own]) => ({
    name,
    qty: roundQty(sumOf(own, (each) => each.qty)),
    revenue: sumOf(own, ({ revenue }) => revenue),
    profit: sumOf(own, ({ profit }) => profit),
    uncosted: sumOf(own, ({ uncosted }) => uncosted),
  })).sort((a, b) => b.revenue - a.revenue)
  return goodsTable(kit, 'category', 'التصنيف', sold)
}

function goodsTable(kit: ReportKit, column: string, heading: string, sold: readonly Sold[]): Table {
  const { seeCost } = kit.can
  // True when the whole revenue lacks a cost: 50 sold with 50 uncosted. The test against zero
  // keeps a line with no revenue and nothing uncosted from matching as 0 === 0.
  const isUncosted = ({ uncosted, revenue }: Sold) => uncosted !== 0 && uncosted === revenue
  const { text, goods, money } = columnsFor<Sold>(kit)
  return tableOf(
    sold,
    [
      text(heading, column, ({ name }) => name),
      goods('الكمية', 'qty', (each) => each),
      money('المبيعات', 'revenue', ({ revenue }) => revenue),
      seeCost && {
        ...money('الربح', 'profit', ({ profit }) => profit),
        // Stands after the spread so that it replaces the plain money text. With revenue 50,
        // uncosted 50 reads "no cost", uncosted 20 shows the profit marked as partial, and
        // uncosted 0 shows the profit alone.
        text(each) {
          if (isUncosted(each)) return 'بلا تكلفة'
          return each.uncosted === 0 ? kit.money(each.profit) : `${kit.money(each.profit)} (جزئي)`
        },
        // A word stands in for the number when no cost is known, so that the profit is not read as
        // a real figure. A partly costed line still gives its number.
        value: (each) => (isUncosted(each) ? 'no_cost' : kit.num(each.profit)),
      },
    ],
    ({ profit, href }) => ({ tone: seeCost && profit < 0 ? 'debt' : undefined, href: kit.href(href) }),
  )
}

function byCustomer(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const { customer } = kit.names()
  const { text, number, money, owed } = columnsFor<TopCustomer>(kit)
  // Infinity is passed where a top list would give its limit, so that every customer gets a row. A
  // customer whose name is not found has no link.
  const table = tableOf(
    topCustomers(rows, Number.POSITIVE_INFINITY),
    [
      text('الزبون', 'customer', ({ name }) => name),
      number('الفواتير', 'invoices', ({ invoices }) => invoices),
      money('المبيعات', 'net', ({ total }) => total),
      owed('الباقي عليهم', 'outstanding', ({ outstanding }) => outstanding),
    ],
    ({ key }) => ({ href: customer(key) === undefined ? undefined : kit.href(link.customer(key)) }),
  )
  return titled('حسب الزبون', table)
}

function byInvoice(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const { text, money, owed, day } = columnsFor<DueInvoice>(kit)
  // The rows are read-only and shared with the caller, so a copy is sorted. The swapped arguments
  // put the newest first, and invoices of one day keep their given order.
  return tableOf(
    [...rows].sort((a, b) => compareText(b.date, a.date)),
    [
      day('التاريخ', 'date', ({ date }) => date),
      {
        ...text('المستند', 'number', ({ number }) => number),
        // Replaces just the displayed text with the kind of document and its number; the value
        // from the spread remains the bare number.
        text: ({ type, number }) => `${type === 'return' ? 'راجع' : 'فاتورة'} #${number}`,
      },
      text('الزبون', 'customer', customerNameOf),
      money('القيمة', 'total', ({ total }) => total),
      owed('الباقي', 'remaining', ({ due }) => due),
      { name: 'type', value: ({ type }) => type },
    ],
    ({ id, type }) => ({
      tone: type === 'return' ? 'warn' : undefined,
      href: kit.href(link.invoice(id)),
    }),
  )
}

function byProject(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const { project } = kit.names()
  const table = summaryTable(kit, rows, {
    column: 'project',
    heading: 'المشروع',
    // Invoices without a project share the empty key, which nameOf tells apart from a key whose
    // project is no longer found.
    keyOf: ({ projectId = '' }) => projectId,
    nameOf: ({ key }) => (key ? (project(key) ?? 'مشروع محذوف') : 'بدون مشروع'),
    hrefOf: ({ key }) => (project(key) === undefined ? undefined : link.project(key)),
  })
  return titled('حسب المشروع', table)
}

function bySeller(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const table = summaryTable(kit, rows, {
    column: 'seller',
    heading: 'البائع',
    // `||` rather than `??`, so an empty id also falls through to the name. Going by id first
    // keeps two sellers of the same name apart; rows with neither share the empty key.
    keyOf: ({ createdBy, createdByName }) => createdBy || createdByName || '',
    // Some rows of a seller may lack the name, so the first row that has one names the group.
    nameOf: (own) => own.rows.find(({ createdByName }) => createdByName)?.createdByName ?? 'غير معروف',
  })
  return titled('حسب البائع', table)
}

/**
 * What differs between the summary tables: keyOf decides which rows belong together, and nameOf
 * and hrefOf then describe the finished group. Without hrefOf the rows have no link.
 */
type Grouping = {
  readonly column: string
  readonly heading: string
  keyOf(row: DueInvoice): string
  nameOf(group: SummaryGroup): string
  hrefOf?(group: SummaryGroup): string | undefined
}

function summaryTable(kit: ReportKit, rows: readonly DueInvoice[], grouping: Grouping): Table {
  const { column, heading, keyOf, nameOf, hrefOf } = grouping
  // The sort below reorders this array in place, so bySummary must hand over one that nobody else
  // relies on.
  const groups = bySummary(rows, keyOf, kit.decimals, kit.holds(), kit.costScope())
  const { text, number, money } = columnsFor<SummaryGroup>(kit)
  return tableOf(
    groups.sort((a, b) => b.summary.net - a.summary.net),
    [
      text(heading, column, nameOf),
      number('الفواتير', 'invoices', ({ summary }) => summary.saleCount),
      money('المبيعات', 'net', ({ summary }) => summary.net),
      kit.can.seeCost && money('الربح', 'profit', ({ summary }) => shownProfit(summary)),
    ],
    (group) => ({ href: kit.href(hrefOf?.(group)) }),
  )
}

const TIMES = {
  day: { heading: 'اليوم', title: 'حسب اليوم', labelOf: (kit: ReportKit, day: IsoDay) => kit.day(day) },
  week: {
    heading: 'الأسبوع',
    title: 'حسب الأسبوع',
    labelOf: (kit: ReportKit, day: IsoDay) => `أسبوع ${kit.day(day)}`,
  },
  month: {
    heading: 'الشهر',
    title: 'حسب الشهر',
    // The kit is unused but keeps the three labelOf signatures alike, so overTime can call
    // whichever the bucket selects.
    labelOf: (_kit: ReportKit, day: IsoDay) => monthLabel(day),
  },
} as const

function overTime(
  bucket: SeriesBucket,
  kit: ReportKit,
  rows: readonly DueInvoice[],
  summary: SalesSummary,
): BrokenDown {
  const { heading, title, labelOf } = TIMES[bucket]
  const { seeCost } = kit.can
  const from = firstShown(kit, rows, bucket)
  // Reversed in place so that the newest bucket is on top.
  const points = bucketedSeries(rows, from, kit.period.to, bucket, kit.decimals, kit.costScope()).reverse()

  const { text, money } = columnsFor<SeriesPoint>(kit)
  // The date stays the column's value while its text becomes a label. The same columns serve both
  // tables below, which keeps view and digest in step.
  const columns = [
    { ...text(heading, bucket, ({ date }) => date), text: ({ date }: SeriesPoint) => labelOf(kit, date) },
    money('صافي المبيعات', 'net', ({ net }) => net),
    seeCost && money('الربح', 'profit', ({ profit }) => profit),
  ]
  // Taken from the summary instead of adding up the points. It must have as many cells as there
  // are columns: three with seeCost, two without.
  const total = ['الإجمالي', kit.money(summary.net), ...(seeCost ? [kit.money(shownProfit(summary))] : [])]
  const { view } = tableOf(points, columns, ({ net }) => ({ tone: net < 0 ? 'debt' : undefined }))
  // The view keeps empty buckets so that time runs without gaps; the digest drops those whose net
  // is zero, including one where sales and returns cancel out.
  const sold = points.filter(({ net }) => net !== 0)
  return {
    view: { title, ...view, total: row(total, { strong: true }) },
    digest: tableOf(sold, columns).digest,
  }
}

/**
 * The most days a bucket can span. Rounding up is what matters: stepping back 31 days per month
 * reaches at least as many months as counted, whereas 30 could fall short.
 */
const LONGEST: Readonly<Record<SeriesBucket, number>> = { day: 1, week: 7, month: 31 }

/** A period may begin centuries before the first sale: of those empty days only as many are made as a view can show. */
function firstShown(kit: ReportKit, rows: readonly DueInvoice[], bucket: SeriesBucket): IsoDay {
  const start = seriesStart(kit, rows)
  // Reaches one bucket further back than the view's limit. If that limit were 100, days would go
  // back 101 days and weeks 707.
  const needed = earliestDay(rows, addDays(kit.period.to, -(MAX_VIEW_ROWS + 1) * LONGEST[bucket]))
  // A full report begins at the series' own start, and the shortened one never begins before it.
  // Days compare correctly as ISO text.
  return kit.full || needed < start ? start : needed
}

/**
 * These labels are also the keys of the amounts in byMethod, and the debt tone is found by
 * comparing with this one.
 */
const ON_ACCOUNT = 'باقي على الحساب'
const FROM_CREDIT = 'من رصيد الزبون'

/**
 * Splits the price of each sale among the ways it was settled: its payments up to the price, then
 * credit set off against it, then what is still due. Returns are left out.
 */
function byMethod(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const sales = rows.filter(({ type }) => type === 'sale')
  const amounts = new Map<string, MoneyAmount>()
  // Skipping what is not positive does more than hide zeros: once a sale is overpaid `open` is
  // negative, and later payments must add nothing.
  const add = (way: string, amount: MoneyAmount) => amount > 0 && addTo(amounts, way, amount)
  for (const { id, total, offset, due } of sales) {
    // What was paid beyond its price is credit, and pays others.
    let open = total
    // The order decides which payment is cut. On a price of 100, cash 70 and then card 50 count as
    // 70 and 30, leaving `open` at -20; the other way round they would be 50 and 50.
    const payments = stillPaying(paymentsByInvoice(kit.ledger.payments).get(id)).sort(oldestFirst)
    for (const { fromBalance, method, amount } of withGoodsApart(payments, kit.ledger)) {
      add(fromBalance ? FROM_CREDIT : kit.method(method), Math.min(open, amount))
      open -= amount
    }
    // Shares its label with payments made from the balance, so both end up in one row.
    add(FROM_CREDIT, offset)
    add(ON_ACCOUNT, due)
  }
  // The shares are parts of this sum of the listed amounts, not of the net sales. It is zero when
  // nothing was sold, which the share column guards against dividing by.
  const all = sumOf(amounts.values(), (amount) => amount)

  const { text, money, share } = columnsFor<readonly [string, MoneyAmount]>(kit)
  const table = tableOf(
    [...amounts].sort(([, a], [, b]) => b - a),
    [
      text('الطريقة', 'method', ([label]) => label),
      money('المبلغ', 'amount', ([, amount]) => amount),
      share('النسبة', undefined, ([, amount]) => (all === 0 ? 0 : amount / all)),
    ],
    ([label]) => ({ tone: label === ON_ACCOUNT ? 'debt' : undefined }),
  )
  return titled('طرق دفع مبيعات الفترة', table)
}
