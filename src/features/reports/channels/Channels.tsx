/** How the sales of a food business split by the way the orders came in, and what the delivery apps keep. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { formatRate } from '@/core/money/feeRates'
import { type ChannelRow, channelSales, NO_CHANNEL } from '@/core/reports/channelSales'
import { addDays, formatDayShort, type IsoDay, startOfMonth } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { REPORTS_LOCKED } from '@/features/reports/reportsLocked'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { viewHook } from '@/store/views/view'
import { Segmented } from '@/ui/controls/Segmented'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Stat } from '@/ui/panels/Stat'
import { Sheet, StatementRow } from '@/ui/panels/statement'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

const PAGE = 'المبيعات حسب نوع الطلب'

type Days = 'today' | 'days7' | 'days30' | 'month'

/**
 * The order here is the order of the choices on the page. Each value needs its entry in FIRST_DAY,
 * which the type of that record enforces.
 */
const DAYS: readonly { value: Days; label: string }[] = [
  { value: 'today', label: 'اليوم' },
  { value: 'days7', label: '7 أيام' },
  { value: 'days30', label: '30 يومًا' },
  { value: 'month', label: 'هذا الشهر' },
]

/**
 * The last day is always today and counts as one of the days, so a span of 7 begins 6 days back:
 * on the 20th it starts with the 14th.
 */
const FIRST_DAY: Readonly<Record<Days, (today: IsoDay) => IsoDay>> = {
  today: (today) => today,
  days7: (today) => addDays(today, -6),
  days30: (today) => addDays(today, -29),
  month: startOfMonth,
}

/**
 * Gives no report until both invoices and payments are there, and the page takes that for loading.
 * Settlements and settings are handed on without such a test, so they don't hold the page back.
 */
const useChannelSales = viewHook((books, from: IsoDay, to: IsoDay) => {
  const { invoices, payments, settlements, settings } = books
  return invoices && payments && channelSales({ invoices, payments, settlements, settings, from, to })
})

/**
 * The figures are read in a child of the gate, so its hooks run only if the gate puts it on the
 * page.
 */
export function Channels() {
  return (
    <Gated can="seeReports" title={PAGE} locked={REPORTS_LOCKED}>
      <ChannelsOfDays />
    </Gated>
  )
}

/**
 * Only the chosen span is kept as state. The first day is worked out from it on each render, so
 * the span moves along when the current day changes.
 */
function ChannelsOfDays() {
  const today = useCurrentDay()
  const [days, setDays] = useState<Days>('today')
  const from = FIRST_DAY[days](today)
  const report = useChannelSales(from, today)
  // The set drops the second day when both are the same, as for today or on the first of a month.
  // One date then stands alone, without the word between two.
  const covered = [...new Set([from, today])].map(formatDayShort).join(' إلى ')
  return (
    <Screen>
      <PageHeader title={PAGE} subtitle={covered} back />
      <ColumnScroll underHeader>
        <View style={styles.page}>
          <Segmented options={DAYS} value={days} onChange={setDays} />
          {!report ? (
            <Muted align="center">جارٍ التحميل…</Muted>
          ) : report.rows.length === 0 ? (
            <EmptyState icon="chart" title="لا مبيعات في هذه الفترة" />
          ) : (
            <ChannelFigures {...report} />
          )}
        </View>
      </ColumnScroll>
    </Screen>
  )
}

/**
 * Gets the report spread into its props, and only with at least one row: the loading and the empty
 * page are settled before it.
 */
function ChannelFigures({ rows, total }: ReturnType<typeof channelSales>) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const written = (amount: MoneyAmount) => formatMoney(amount, decimals)
  // Asks for undefined and not for 0: a commission of 0 still brings up both the commission and
  // the net. If no row has one, the net would tell nothing new beside the sales, and both stay
  // away.
  const hasCommission = rows.some(({ commission }) => commission !== undefined)
  return (
    <>
      <View style={styles.stats}>
        <Stat label="المبيعات قبل الرواجع" value={written(total.sales)} symbol={symbol} />
        <Stat label="الطلبات" value={String(total.orders)} />
        {hasCommission && (
          <>
            <Stat label="عمولة التطبيقات" value={written(total.commission)} symbol={symbol} tone={c.debt} />
            <Stat label="الصافي" value={written(total.net)} symbol={symbol} tone={c.paid} />
          </>
        )}
      </View>
      {rows.map((row) => (
        <ChannelCard key={row.key} row={row} />
      ))}
      {rows.some(({ estimated }) => estimated) && (
        <Muted size={12}>العمولة تقديرية حتى استلام المستحقات.</Muted>
      )}
      {rows.some(({ key }) => key === NO_CHANNEL) && (
        <Muted size={12}>«غير محدد»: مبيعات من خارج نقطة البيع.</Muted>
      )}
    </>
  )
}

function ChannelCard({ row }: { row: ChannelRow }) {
  // A row may come without a rate, and 0 stands in for it. The rate is written only beside a
  // commission on sales above 0. The net is shown in either case.
  const { label, orders, sales, commission, commissionRate = 0, net } = row
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const written = (amount: MoneyAmount) => formatMoney(amount, decimals)
  return (
    <Sheet title={label}>
      <StatementRow label="الطلبات" value={String(orders)} divided />
      <StatementRow label="المبيعات" value={written(sales)} symbol={symbol} divided />
      {commission !== undefined && (
        <StatementRow
          label={sales > 0 ? `العمولة (${formatRate(commissionRate)})` : 'العمولة'}
          value={written(commission)}
          symbol={symbol}
          tone="out"
          divided
        />
      )}
      <StatementRow label="الصافي" value={written(net)} symbol={symbol} total divided />
    </Sheet>
  )
}

/**
 * Two or four figures stand in the row of stats, so it has to wrap on a narrow screen.
 */
const styles = StyleSheet.create({
  page: { gap: 12 },
  stats: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
