/** What each rep, customer group or route sold and collected, and what its customers owe today. */
import { owedByCustomer, summariseDebtors } from '@/core/parties/debtors'
import { NO_ROWS } from '@/core/records/lists'
import { compareNames } from '@/core/values/arabicText'
import { sumOf } from '@/core/values/numbers'
import {
  type DistributionInput,
  type DistributionRow,
  distributionReport,
  NONE_KEY,
} from '@/core/wholesale/distribution'
import { repNames, type SalesRep } from '@/core/wholesale/reps'
import { finish } from '@/features/reports/finish'
import { qty, type Report, type ReportContext, type ReportKit } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'

/**
 * Builds one report in three forms, by rep, customer group or route. The exported builders only
 * choose the dimension; buildDistribution takes the wording from DIMENSIONS, passes the ledger and
 * the debts to distributionReport, and sums and tabulates the rows it returns. repsKnown supplies
 * the names of reps, including those who appear only in van loads or shifts. The keys here must
 * match DistributionInput['by'], as they select the wording and also name the first column.
 */
const DIMENSIONS = {
  rep: {
    title: 'المبيعات حسب المندوب',
    heading: 'المندوب',
    note: 'تُحسب الفاتورة لمن كتبها، والمتبقي على زبائن خطوطه.',
  },
  group: { title: 'المبيعات حسب فئة الزبائن', heading: 'الفئة', note: undefined },
  route: { title: 'المبيعات حسب الخط', heading: 'الخط', note: 'الزبون على خطين يُحسب في الخطين.' },
} as const

/** Whoever was ever hired as a rep, given a route or a van, or held a rep's cash. */
export function repsKnown({ ledger }: Pick<ReportContext, 'ledger'>): SalesRep[] {
  const { roster, routes, vanLoads, shifts } = ledger
  const onRoutes = repNames(
    roster?.filter(({ job }) => job === 'rep'),
    routes,
  )
  // A shift counts only if it held a rep's cash, so other people who open shifts do not become
  // reps.
  const elsewhere = [
    ...(vanLoads ?? NO_ROWS).map(({ repUid, repName }) => ({ uid: repUid, name: repName })),
    ...(shifts ?? NO_ROWS)
      .filter(({ repCash }) => repCash)
      .map(({ openedBy, openedByName }) => ({ uid: openedBy, name: openedByName ?? '' })),
  ]
  // The last entry for a uid wins in a Map, so a name from the roster or the routes replaces the
  // one written on a van load or shift. Each uid comes out once.
  const names = new Map([...repNames(elsewhere, NO_ROWS), ...onRoutes])
  return Array.from(names, ([uid, name]) => ({ uid, name })).sort((a, b) => compareNames(a.name, b.name))
}

export const buildSalesByRep = (kit: ReportKit) => buildDistribution(kit, 'rep')
export const buildSalesByGroup = (kit: ReportKit) => buildDistribution(kit, 'group')
export const buildSalesByRoute = (kit: ReportKit) => buildDistribution(kit, 'route')

function buildDistribution(kit: ReportKit, by: DistributionInput['by']): Report {
  const { ledger, period } = kit
  const { invoices, payments, entries, customers, routes } = ledger
  const { title, heading, note } = DIMENSIONS[by]
  // Sales and collections get the bounds of the period, while owed is worked out beforehand
  // without them, from the kit's rows and the entries.
  const rows = distributionReport({
    by,
    invoices,
    payments,
    entries,
    customers,
    routes,
    reps: repsKnown(kit),
    owed: owedByCustomer(summariseDebtors(kit.rows(), entries)),
    from: period.from ?? '',
    to: period.to,
  })
  // The same object as in rows, which lets the table mark it by identity below. It is undefined
  // when nothing is left unassigned, and then neither the warning tone nor the note about it
  // appears.
  const nobody = rows.find(({ key }) => key === NONE_KEY)
  const sales = sumOf(rows, (row) => row.sales)
  const collected = sumOf(rows, (row) => row.collected)
  const invoiceCount = sumOf(rows, (row) => row.invoices)

  const { text, number, money } = columnsFor<DistributionRow>(kit)
  const list = tableOf(
    rows,
    [
      text(heading, by, ({ name }) => name),
      money('المبيعات', 'sales', (row) => row.sales),
      number('الفواتير', 'invoices', (row) => row.invoices),
      money('المحصّل', 'collected', (row) => row.collected),
      money('المتبقي على الزبائن', 'owed_now', ({ owed }) => owed),
      { name: 'customers', value: (row) => row.customers },
    ],
    (row) => ({ tone: row === nobody ? 'warn' : undefined }),
  )

  return finish(
    kit,
    {
      title,
      headline: [
        { label: 'المبيعات', value: kit.money(sales) },
        { label: 'المحصّل', value: kit.money(collected) },
        { label: 'الفواتير', value: qty(invoiceCount) },
      ],
      sections: [list.view],
      notes: [note],
      href: '/reps',
    },
    {
      figures: { sales: kit.num(sales), collected: kit.num(collected), invoices: invoiceCount },
      ...list.digest,
      notes: [nobody && `«${nobody.name}» is what has no ${by}.`],
    },
  )
}
