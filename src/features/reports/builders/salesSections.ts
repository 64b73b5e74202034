/** The sales of a period, broken down in ten ways. */
import { groupBy } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import { MAX_VIEW_ROWS } from '@/core/reports/reportKinds'
import { monthLabel } from '@/core/reports/reportPeriods'
import type { DigestRow, ReportSection } from '@/core/reports/reportView'
import { type SalesSummary, shownProfit } from '@/core/reports/salesSummary'
import { bucketedSeries, type SeriesBucket } from '@/core/reports/series'
import { type TopProduct, topCustomers, topProducts } from '@/core/reports/topLists'
import type { DueInvoice } from '@/core/sales/dues'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { col, link, pctText, qty, type ReportKit, row } from '@/features/reports/kit'
import { bySummary, earliestDay, NAMELESS, seriesStart } from './trade'

export type SalesGroup = keyof typeof SECTIONS

export type BrokenDown = {
  readonly view: ReportSection
  readonly columns: readonly string[]
  readonly digest: readonly DigestRow[]
}

type Breakdown = (kit: ReportKit, rows: readonly DueInvoice[], summary: SalesSummary) => BrokenDown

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

export const SALES_GROUPS = Object.keys(SECTIONS) as readonly SalesGroup[]

export function salesSection(
  kit: ReportKit,
  group: SalesGroup,
  rows: readonly DueInvoice[],
  summary: SalesSummary,
): BrokenDown {
  return SECTIONS[group](kit, rows, summary)
}

type Sold = Pick<TopProduct, 'name' | 'qty' | 'revenue' | 'profit' | 'uncosted'> & { readonly href?: string }

function byProduct(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const { product } = kit.names()
  const sold = productSales(kit, rows).map((each) => ({
    ...each,
    href: product(each.key) && kit.href(link.product(each.key)),
  }))
  return goodsSection(kit, 'product', 'الصنف', sold, 'حسب الصنف')
}

function byCategory(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const { product, category } = kit.names()
  const byName = groupBy(
    productSales(kit, rows),
    ({ key }) => category(product(key)?.categoryId) ?? 'بدون تصنيف',
  )
  const sold = Array.from(byName, ([name, own]) => ({
    name,
    qty: roundQty(sumOf(own, (each) => each.qty)),
    revenue: sumOf(own, ({ revenue }) => revenue),
    profit: sumOf(own, ({ profit }) => profit),
    uncosted: sumOf(own, ({ uncosted }) => uncosted),
  }))
  return goodsSection(
    kit,
    'category',
    'التصنيف',
    sold.sort((a, b) => b.revenue - a.revenue),
  )
}

function productSales(kit: ReportKit, rows: readonly DueInvoice[]): TopProduct[] {
  return topProducts(rows, Number.POSITIVE_INFINITY, kit.decimals, undefined, kit.costScope())
}

function goodsSection(
  kit: ReportKit,
  column: string,
  heading: string,
  sold: readonly Sold[],
  title?: string,
): BrokenDown {
  const { seeCost } = kit.can
  const isUncosted = ({ uncosted, revenue }: Sold) => uncosted !== 0 && uncosted === revenue
  const profitText = (each: Sold) => {
    if (isUncosted(each)) return 'بلا تكلفة'
    return each.uncosted === 0 ? kit.money(each.profit) : `${kit.money(each.profit)} (جزئي)`
  }
  return {
    view: {
      ...(title && { title }),
      columns: [
        col(heading),
        col('الكمية', 'number'),
        col('المبيعات', 'money'),
        ...(seeCost ? [col('الربح', 'money')] : []),
      ],
      rows: sold.map((each) =>
        row([each.name, qty(each.qty), kit.money(each.revenue), ...(seeCost ? [profitText(each)] : [])], {
          tone: seeCost && each.profit < 0 ? 'debt' : undefined,
          href: each.href,
        }),
      ),
    },
    columns: [column, 'qty', 'revenue', ...(seeCost ? ['profit'] : [])],
    digest: sold.map((each) => [
      each.name,
      each.qty,
      kit.num(each.revenue),
      ...(seeCost ? [isUncosted(each) ? 'no_cost' : kit.num(each.profit)] : []),
    ]),
  }
}

function byCustomer(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const customers = topCustomers(rows, Number.POSITIVE_INFINITY)
  const { customer } = kit.names()
  return {
    view: {
      title: 'حسب الزبون',
      columns: [
        col('الزبون'),
        col('الفواتير', 'number'),
        col('المبيعات', 'money'),
        col('الباقي عليهم', 'money'),
      ],
      rows: customers.map(({ key, name, invoices, total, outstanding }) =>
        row([name, qty(invoices), kit.money(total), outstanding > 0 ? kit.money(outstanding) : '·'], {
          href: customer(key) === undefined ? undefined : kit.href(link.customer(key)),
        }),
      ),
    },
    columns: ['customer', 'invoices', 'net', 'outstanding'],
    digest: customers.map(({ name, invoices, total, outstanding }) => [
      name,
      invoices,
      kit.num(total),
      kit.num(outstanding),
    ]),
  }
}

function byInvoice(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const documents = [...rows].sort((a, b) => compareText(b.date, a.date))
  const nameOf = ({ customerName }: DueInvoice) => cleanText(customerName) ?? NAMELESS
  return {
    view: {
      columns: [
        col('التاريخ', 'date'),
        col('المستند'),
        col('الزبون'),
        col('القيمة', 'money'),
        col('الباقي', 'money'),
      ],
      rows: documents.map((document) => {
        const { id, type, date, number, total, due } = document
        const title = `${type === 'return' ? 'راجع' : 'فاتورة'} #${number}`
        const owed = due === 0 ? '·' : kit.money(due)
        return row([kit.day(date), title, nameOf(document), kit.money(total), owed], {
          tone: type === 'return' ? 'warn' : undefined,
          href: kit.href(link.invoice(id)),
        })
      }),
    },
    columns: ['date', 'number', 'customer', 'total', 'remaining', 'type'],
    digest: documents.map((document) => [
      document.date,
      document.number,
      nameOf(document),
      kit.num(document.total),
      kit.num(document.due),
      document.type,
    ]),
  }
}

function byProject(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const { project } = kit.names()
  return peopleSection(kit, rows, {
    column: 'project',
    heading: 'المشروع',
    title: 'حسب المشروع',
    keyOf: ({ projectId = '' }) => projectId,
    nameOf: (key) => (key ? (project(key) ?? 'مشروع محذوف') : 'بدون مشروع'),
    hrefOf: (key) => (project(key) === undefined ? undefined : kit.href(link.project(key))),
  })
}

function bySeller(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  return peopleSection(kit, rows, {
    column: 'seller',
    heading: 'البائع',
    title: 'حسب البائع',
    keyOf: ({ createdBy, createdByName }) => createdBy || createdByName || '',
    nameOf: (_key, own) => own.find(({ createdByName }) => createdByName)?.createdByName ?? 'غير معروف',
  })
}

type Grouping = {
  readonly column: string
  readonly heading: string
  readonly title: string
  keyOf(row: DueInvoice): string
  nameOf(key: string, rows: readonly DueInvoice[]): string
  hrefOf?(key: string): string | undefined
}

function peopleSection(
  kit: ReportKit,
  rows: readonly DueInvoice[],
  { column, heading, title, keyOf, nameOf, hrefOf }: Grouping,
): BrokenDown {
  const { seeCost } = kit.can
  const groups = bySummary(rows, keyOf, kit.decimals, kit.holds(), kit.costScope()).sort(
    (a, b) => b.summary.net - a.summary.net,
  )
  return {
    view: {
      title,
      columns: [
        col(heading),
        col('الفواتير', 'number'),
        col('المبيعات', 'money'),
        ...(seeCost ? [col('الربح', 'money')] : []),
      ],
      rows: groups.map(({ key, rows: own, summary }) =>
        row(
          [
            nameOf(key, own),
            qty(summary.saleCount),
            kit.money(summary.net),
            ...(seeCost ? [kit.money(shownProfit(summary))] : []),
          ],
          { href: hrefOf?.(key) },
        ),
      ),
    },
    columns: [column, 'invoices', 'net', ...(seeCost ? ['profit'] : [])],
    digest: groups.map(({ key, rows: own, summary }) => [
      nameOf(key, own),
      summary.saleCount,
      kit.num(summary.net),
      ...(seeCost ? [kit.num(shownProfit(summary))] : []),
    ]),
  }
}

const TIMES = {
  day: { heading: 'اليوم', title: 'حسب اليوم', label: (kit: ReportKit, day: IsoDay) => kit.day(day) },
  week: {
    heading: 'الأسبوع',
    title: 'حسب الأسبوع',
    label: (kit: ReportKit, day: IsoDay) => `أسبوع ${kit.day(day)}`,
  },
  month: { heading: 'الشهر', title: 'حسب الشهر', label: (_kit: ReportKit, day: IsoDay) => monthLabel(day) },
} as const

function overTime(
  bucket: SeriesBucket,
  kit: ReportKit,
  rows: readonly DueInvoice[],
  summary: SalesSummary,
): BrokenDown {
  const { heading, title, label } = TIMES[bucket]
  const { seeCost } = kit.can
  const points = bucketedSeries(
    rows,
    firstShown(kit, rows),
    kit.period.to,
    bucket,
    kit.decimals,
    kit.costScope(),
  ).reverse()
  return {
    view: {
      title,
      columns: [col(heading), col('صافي المبيعات', 'money'), ...(seeCost ? [col('الربح', 'money')] : [])],
      rows: points.map(({ date, net, profit }) =>
        row([label(kit, date), kit.money(net), ...(seeCost ? [kit.money(profit)] : [])], {
          tone: net < 0 ? 'debt' : undefined,
        }),
      ),
      total: row(
        ['الإجمالي', kit.money(summary.net), ...(seeCost ? [kit.money(shownProfit(summary))] : [])],
        { strong: true },
      ),
    },
    columns: [bucket, 'net', ...(seeCost ? ['profit'] : [])],
    digest: points
      .filter(({ net }) => net !== 0)
      .map(({ date, net, profit }) => [date, kit.num(net), ...(seeCost ? [kit.num(profit)] : [])]),
  }
}

/** A period may begin centuries before the first sale: of those empty days only as many are made as a view can show. */
function firstShown(kit: ReportKit, rows: readonly DueInvoice[]): IsoDay {
  const start = seriesStart(kit, rows)
  const needed = earliestDay(rows, addDays(kit.period.to, -MAX_VIEW_ROWS - 1))
  return kit.full || needed < start ? start : needed
}

function byMethod(kit: ReportKit, rows: readonly DueInvoice[]): BrokenDown {
  const ON_ACCOUNT = 'باقي على الحساب'
  const sales = new Map(rows.filter(({ type }) => type === 'sale').map((sale) => [sale.id, sale]))
  const byLabel = groupBy(
    kit.ledger.payments?.filter(({ invoiceId }) => sales.has(invoiceId)),
    ({ fromBalance, method }) => (fromBalance ? 'من رصيد الزبون' : kit.method(method)),
  )
  const owed = sumOf(sales.values(), ({ remaining }) => remaining)
  const parts = Array.from(byLabel, ([label, payments]) => ({
    label,
    amount: sumOf(payments, ({ amount }) => amount),
  }))
    .concat(owed === 0 ? [] : { label: ON_ACCOUNT, amount: owed })
    .sort((a, b) => b.amount - a.amount)
  const all = sumOf(parts, ({ amount }) => amount)
  return {
    view: {
      title: 'طرق دفع مبيعات الفترة',
      columns: [col('الطريقة'), col('المبلغ', 'money'), col('النسبة', 'percent')],
      rows: parts.map(({ label, amount }) =>
        row([label, kit.money(amount), pctText(all === 0 ? 0 : amount / all)], {
          tone: label === ON_ACCOUNT ? 'debt' : undefined,
        }),
      ),
    },
    columns: ['method', 'amount'],
    digest: parts.map(({ label, amount }) => [label, kit.num(amount)]),
  }
}
