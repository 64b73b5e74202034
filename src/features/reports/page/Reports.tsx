/** How the business does over the days that are picked, and every report that this member may read. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { IncomeRow } from '@/core/accounting/statements/incomeStatement'
import { ACCOUNT } from '@/core/money/chart'
import { PRIOR_SALES_LABEL, PRIOR_SALES_TOGGLE } from '@/core/reports/priorSales'
import { sharePercent } from '@/core/reports/profitNotes'
import { formatDayShort } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { formatNumber, sumOf } from '@/core/values/numbers'
import { type Period, periodLabel, REPORT_PERIODS, windowOf } from '@/core/values/periods'
import { allowedReportKinds } from '@/features/reports/registry'
import { REPORTS_LOCKED } from '@/features/reports/reportsLocked'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { useIncomeStatement } from '@/store/views/statements'
import { viewHook } from '@/store/views/view'
import { BarChart } from '@/ui/charts/BarChart'
import { IconButton } from '@/ui/controls/IconButton'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { Gated } from '@/ui/page/Gated'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Stat } from '@/ui/panels/Stat'
import { PeriodPicker } from '@/ui/pickers/PeriodPicker'
import { Toggle } from '@/ui/settings/rows'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { LISTED_REPORTS, type ListedKind, REPORT_FAMILIES } from './offeredReports'
import { shareSeries } from './shareSeries'
import { useSalesFigures } from './useSalesFigures'

const PAGE = 'التقارير'

const useReportKinds = viewHook((books, can: ReturnType<typeof useCapabilities>) =>
  allowedReportKinds(can, books),
)

/**
 * Overview is a component of its own, so its hooks run only if Gated renders what it wraps.
 */
export function Reports() {
  return (
    <Gated can="seeReports" title={PAGE} locked={REPORTS_LOCKED}>
      <Overview />
    </Gated>
  )
}

function Overview() {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const today = useCurrentDay()
  // The period and the choice about earlier sales are held here and not in Figures, because the
  // export reads them too. What is shared therefore covers the same days and the same sales as the
  // figures on the page.
  const [period, setPeriod] = useState<Period>({ kind: 'month' })
  const [withPrior, setWithPrior] = useState(true)

  const share = async () => {
    // A period without a window falls back to one with no first day that ends today, so it takes
    // in whatever came before. Figures does the same, and the two must stay alike or the workbook
    // would differ from the page.
    const { from, to } = windowOf(period, today) ?? { to: today }
    // This runs on a press, outside rendering, so it takes the figures once through read instead
    // of calling the hook. They are undefined while the invoices or the expenses load, and then
    // the press does nothing.
    const figures = useSalesFigures.read(from, to, withPrior)
    if (!figures) return
    const profit = figures.profitIsEstimate ? 'estimate' : 'known'
    try {
      // With profit undefined, shareSeries leaves the whole column out, so a member who may not
      // see costs gets a workbook of dates and net sales. Otherwise the word picks the heading,
      // which says whether the profit is an estimate. The await is needed for a failed export to
      // reach the catch.
      await shareSeries({ points: figures.points, from, to, profit: seeCost ? profit : undefined })
    } catch (error) {
      alertRefusal(error, 'تعذّر تصدير الملف')
    }
  }

  return (
    <Screen>
      <PageHeader
        title={PAGE}
        subtitle={periodLabel(period) ?? undefined}
        back
        action={
          <IconButton label="تصدير المبيعات إلى Excel" onPress={share}>
            <LineIcon name="share" size={20} color={c.inkSoft} />
          </IconButton>
        }
      />
      <ColumnScroll underHeader>
        <View style={styles.page}>
          <PeriodPicker value={period} onChange={setPeriod} kinds={REPORT_PERIODS} />
          <Figures period={period} withPrior={withPrior} onPriorChange={setWithPrior} />
          <AllReports />
        </View>
      </ColumnScroll>
    </Screen>
  )
}

/** What lowers the expenses, even to below 0. */
const GAINS: ReadonlyMap<string, string> = new Map([
  [ACCOUNT.inventoryLoss, 'زيادة في المخزون'],
  [ACCOUNT.cashVariance, 'زيادة في الصندوق'],
  [ACCOUNT.fxDifference, 'ربح من فروق الصرف'],
])

type FiguresProps = {
  period: Period
  /** Whether the sales from before the books began are counted. */
  withPrior: boolean
  /**
   * The choice belongs to Overview. The switch here only reports the new value, which then comes
   * back as withPrior.
   */
  onPriorChange: (withPrior: boolean) => void
}

/**
 * Joins two views of one window: the sales figures give the sales, the profit and the expenses
 * that were entered, and the income statement gives the wider total of expenses with its accounts.
 */
function Figures({ period, withPrior, onPriorChange }: FiguresProps) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const today = useCurrentDay()
  const { from, to } = windowOf(period, today) ?? { to: today }
  const figures = useSalesFigures(from, to, withPrior)
  const statement = useIncomeStatement(from, to)
  // Either view can be undefined while its lists load. This return has to stay below the hooks,
  // since React needs the same hooks to run in each render.
  if (!figures || !statement) return <LoadingCard />

  // Here prior is what the earlier sales come to in the window whether they are counted or not, so
  // the switch stays on the page after it is turned off. What the headline gains from them is
  // added.
  const { summary, profitIsEstimate, points, prior, added } = figures
  const { net, tax, returns, expenses, saleCount, coverage } = summary
  const spent = statement.totalExpenses
  // An account below 0 lowered the expenses, such as stock that was counted higher than the books
  // had it. These are named apart in the hint, after what the total includes.
  const gains = statement.expenses.filter(({ amount }) => amount < 0)
  // An account that is missing from the statement counts as 0, and so does one below 0, because
  // that one is already among the gains.
  const spentOn = (id: string) =>
    Math.max(0, statement.expenses.find(({ accountId }) => accountId === id)?.amount ?? 0)
  const lost = spentOn(ACCOUNT.inventoryLoss)
  const salaries = spentOn(ACCOUNT.salaries)
  // The gains are negative, so subtracting their sum adds them back before the known parts are
  // taken off. With 100 entered, salaries of 50, a stock loss of 20, an exchange loss of 10 and a
  // cash gain of -5, spent is 175, and 175 + 5 - 20 - 50 - 100 leaves 10.
  const others = spent - sumOf(gains, ({ amount }) => amount) - lost - salaries - expenses
  const money = (amount: number) => formatMoney(amount, decimals)
  const inCurrency = (amount: number) => `${money(amount)} ${symbol}`
  // The report of expenses has only those that were entered as such.
  const unentered = [
    lost > 0 && `خسائر مخزون ${inCurrency(lost)}`,
    salaries > 0 && `رواتب ${inCurrency(salaries)}`,
    others > 0 && `بنود أخرى ${inCurrency(others)}`,
  ].filter(Boolean)
  // The amount is below 0 here, so its sign is turned for the hint. An account that GAINS does not
  // hold keeps its own name.
  const gainText = ({ accountId, accountName, amount }: IncomeRow) =>
    `${GAINS.get(accountId) ?? accountName} ${inCurrency(-amount)}`
  // The profit and the button for adding costs both depend on seeCost, and the button also needs
  // the profit to be an estimate. Conditions that fail leave false in the hint lists, which
  // filter(Boolean) drops before the parts are joined.
  return (
    <>
      <View style={styles.stats}>
        <Stat
          label="صافي المبيعات"
          value={money(net + added)}
          symbol={symbol}
          hint={[
            // The report of sales has it without the tax, under the same name.
            tax !== 0 && `مع ضريبة ${inCurrency(tax)}`,
            returns > 0 && `بعد رواجع ${inCurrency(returns)}`,
            added !== 0 && `منها ${PRIOR_SALES_LABEL} ${inCurrency(added)}`,
          ]
            .filter(Boolean)
            .join('، ')}
        />
        {seeCost && (
          <Stat
            label="الربح قبل المصروفات"
            value={money(coverage.profit)}
            symbol={symbol}
            tone={coverage.profit < 0 ? c.debt : c.paid}
            hint={profitIsEstimate ? `تقديري، من ${sharePercent(coverage.share)} من المبيعات` : undefined}
          />
        )}
        <Stat
          label="المصروفات"
          value={money(spent)}
          symbol={symbol}
          hint={[
            unentered.length > 0 && `منها ${unentered.join('، و')}`,
            gains.length > 0 && `بعد ${gains.map(gainText).join('، و')}`,
          ]
            .filter(Boolean)
            .join('، ')}
        />
        <Stat label="عدد الفواتير" value={formatNumber(saleCount)} />
      </View>
      <Panel
        title="صافي المبيعات"
        action={
          seeCost && profitIsEstimate
            ? { label: 'أضف التكلفة', onPress: () => router.push('/reports-costs') }
            : undefined
        }
      >
        <View style={styles.chart}>
          <BarChart
            bars={points.map(({ date, net: value }) => ({ label: formatDayShort(date), value }))}
            format={inCurrency}
          />
        </View>
        {prior !== 0 && (
          <Toggle
            divided
            label={PRIOR_SALES_TOGGLE}
            hint={`${inCurrency(prior)} من قبل بداية دفاترك هنا`}
            value={withPrior}
            onChange={onPriorChange}
          />
        )}
      </Panel>
    </>
  )
}

/** What came in by each channel has a page of its own. */
function openReport(kind: ListedKind): void {
  // The other kinds share one route and are told apart by its kind parameter.
  if (kind === 'channels') router.push('/channels')
  else router.push({ pathname: '/reports/[kind]', params: { kind } })
}

function AllReports() {
  const { c } = useTheme()
  // The kinds this member may read, worked out from the books as well as the capabilities, so the
  // list can change as the books do.
  const kinds = useReportKinds(useCapabilities())
  return REPORT_FAMILIES.map(({ title, kinds: ofFamily }) => {
    // Filtering the family, and not the allowed kinds, keeps the order that REPORT_FAMILIES gives.
    const offered = ofFamily.filter((kind) => kinds.includes(kind))
    // A family with nothing to offer is left out, title and all.
    if (offered.length === 0) return null
    return (
      <Panel key={title} title={title}>
        {offered.map((kind) => {
          const report = LISTED_REPORTS[kind]
          return (
            <PanelRow
              key={kind}
              leading={<IconTile name={report.icon} />}
              title={report.title}
              subtitle={report.hint}
              trailing={<LineIcon name="forward" size={16} color={c.muted} />}
              onPress={() => openReport(kind)}
            />
          )
        })}
      </Panel>
    )
  })
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  stats: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  chart: { paddingHorizontal: 14, paddingBottom: 12 },
})
