/*
 * Shows what was earned in a window, from the hero's net figure down to the accounts behind it.
 * One statement feeds three sheets: the steps from sales to profit, the expenses, and other
 * revenue when there is some. Lines of single accounts open their ledger for the same window,
 * while the steps are sums and lead nowhere. Between hero and sheets a warning may stand, drawn
 * from the cost coverage, which leads to the page for typing costs.
 */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'

import type { IncomeRow, IncomeStatement } from '@/core/accounting/statements/incomeStatement'
import type { CostCoverage } from '@/core/reports/costCoverage'
import { bookedNote } from '@/core/reports/profitNotes'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { percent } from '@/core/values/percent'
import { openLedger } from '@/features/accounting/openLedger'
import { useMoneyText } from '@/store/views/moneyText'
import { useIncomeStatement } from '@/store/views/statements'
import { useCostCoverage, useUncollected } from '@/store/views/takings'
import { StatementHero } from '@/ui/panels/StatementHero'
import { RowPress } from '@/ui/rows/RecordRow'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { type AmountLine, AmountSheet, gainTone } from './AmountSheet'
import type { StatementProps } from './statementProps'
import { useFigures } from './useFigures'

export function Income({ window }: StatementProps) {
  const { from, to } = window
  const { write, symbol } = useFigures()
  const statement = useIncomeStatement(from, to)
  const coverage = useCostCoverage(from, to)
  const uncollected = useUncollected(from, to)
  // This return has to stay below the hooks above, since React needs the same hooks in the same
  // order on each render.
  if (!statement) return null

  const { netSales, grossProfit, netProfit, expenses, totalExpenses, otherRevenue } = statement
  // Only positive rows make up the whole. Amounts of 300, 100 and -50 give 400, so the first two
  // have shares of 0.75 and 0.25 and the last has none. A share is divided out only for a positive
  // row, so the divisor is then above zero.
  const spent = sumOf(expenses, ({ amount }) => Math.max(0, amount))
  // A loss has no margin badge, and sales of zero or less would make the division meaningless.
  // Earning exactly nothing on real sales still shows a margin of zero.
  const hasMargin = netProfit >= 0 && netSales > 0
  // Spread into the lines of expenses and other revenue. The account id serves as key because two
  // accounts may share a name, and AmountSheet would otherwise fall back on the label.
  const open = ({ accountId }: IncomeRow) => ({
    key: accountId,
    onPress: () => openLedger(accountId, window),
  })
  return (
    <>
      <StatementHero
        caption={netWord(netProfit)}
        value={write(Math.abs(netProfit))}
        symbol={symbol}
        badge={hasMargin ? `الهامش ${percent(netProfit / netSales)}` : undefined}
        note={uncollected ? `من مبيعات الفترة لم يُحصَّل بعد ${write(uncollected)}` : undefined}
        stats={[
          { label: 'صافي المبيعات', value: write(netSales) },
          { label: grossWord(grossProfit), value: write(Math.abs(grossProfit)) },
          { label: 'المصروفات', value: write(totalExpenses) },
        ]}
      />
      {coverage && <CostWarning coverage={coverage} />}
      <AmountSheet
        title="من المبيعات إلى الربح"
        hint="الشريط: نصيب كل بند من صافي المبيعات"
        lines={stepsToProfit(statement)}
      />
      <AmountSheet
        title="المصروفات التشغيلية"
        hint={expenses.length > 0 ? 'الأكبر أولًا، والشريط نصيبه من المجموع' : undefined}
        empty={expenses.length > 0 ? undefined : 'لا مصروفات في هذه الفترة.'}
        lines={expenses.map((row) => {
          // What a count has found more is no expense, and has no share in them.
          const share = row.amount > 0 ? row.amount / spent : undefined
          return {
            ...open(row),
            label: row.accountName,
            hint: share === undefined ? undefined : percent(share),
            amount: row.amount,
            tone: 'out',
            share,
          }
        })}
      />
      {otherRevenue.length > 0 && (
        <AmountSheet
          title="إيرادات أخرى"
          lines={otherRevenue.map((row) => ({
            ...open(row),
            label: row.accountName,
            amount: Math.abs(row.amount),
            tone: gainTone(row.amount),
          }))}
        />
      )}
    </>
  )
}

const grossWord = (amount: MoneyAmount) => (amount < 0 ? 'مجمل الخسارة' : 'مجمل الربح')
/**
 * Both words treat zero as a profit, as gainTone does, so the label and the colour agree.
 */
const netWord = (amount: MoneyAmount) => (amount < 0 ? 'صافي الخسارة' : 'صافي الربح')

/** From the sales down to what was earned. What has no bar is a sum of what stands above it. */
function stepsToProfit(statement: IncomeStatement): AmountLine[] {
  const { sales, returns, netSales, cogs, grossProfit, totalExpenses, adjustments, netProfit } = statement
  const { otherRevenue, totalOtherRevenue } = statement
  // The bars need a positive whole. With sales of 500 all returned, net sales are 0 and the bars
  // are measured against 500, so a cost of 200 fills 0.4. The floor of 1 prevents a division by
  // zero when nothing was sold.
  const whole = netSales > 0 ? netSales : Math.max(sales, 1)
  // This one keeps the sign of the amount and adds a bar, while gain drops the sign and lets the
  // tone tell it.
  const barred = (amount: MoneyAmount) => ({ amount, share: Math.abs(amount) / whole })
  const gain = (amount: MoneyAmount) => ({ amount: Math.abs(amount), tone: gainTone(amount) })

  // The order is the calculation itself, each total standing below what it sums up. Other revenue
  // spreads both helpers, and gain must come second: -50 keeps its bar but is written as 50 in the
  // 'out' tone. Steps that do not apply leave a false in their place.
  const steps: (AmountLine | false)[] = [
    { label: 'المبيعات', ...barred(sales), tone: 'in' },
    returns !== 0 && { label: 'مردودات المبيعات', ...barred(returns), tone: 'out' },
    { label: 'صافي المبيعات', amount: netSales, total: true },
    { label: 'تكلفة البضاعة المباعة', ...barred(cogs), tone: 'out' },
    { label: grossWord(grossProfit), ...gain(grossProfit), total: true },
    otherRevenue.length > 0 && {
      label: 'إيرادات أخرى',
      ...barred(totalOtherRevenue),
      ...gain(totalOtherRevenue),
    },
    { label: 'المصروفات التشغيلية', ...barred(totalExpenses), tone: 'out' },
    adjustments !== 0 && { label: 'تسويات الحسابات', ...gain(adjustments) },
    { label: netWord(netProfit), ...gain(netProfit), total: true },
  ]
  // Takes out the false places left by steps that do not apply.
  return steps.filter((step) => step !== false)
}

/** Leads to where the missing costs are typed. */
function CostWarning({ coverage }: { coverage: CostCoverage }) {
  const { c } = useTheme()
  // The inner hook runs as an argument, before the early return below, so the order of hooks stays
  // the same whether or not there is a note.
  const note = bookedNote(coverage, useMoneyText())
  if (!note) return null
  return (
    <RowPress
      onPress={() => router.push('/reports-costs')}
      style={[styles.warning, { backgroundColor: c.warnSoft }]}
      pressedStyle={styles.pressed}
    >
      <Text size={13} tone={c.warn}>
        {`${note} `}
        <Text bold size={13} tone={c.warn} style={styles.link}>
          أضف التكلفة
        </Text>
      </Text>
    </RowPress>
  )
}

const styles = StyleSheet.create({
  warning: { padding: 14, borderRadius: radius },
  pressed: { opacity: 0.7 },
  link: { textDecorationLine: 'underline' },
})
