/*
 * Shows three sums side by side, what was allowed, spent and left, with a bar beneath. It adds
 * nothing up itself: the totals arrive ready, and Figure draws each in the home currency. The bar
 * appears only for a budget above zero, which also keeps the ratio from dividing by zero.
 */
import { StyleSheet, View } from 'react-native'

import type { PfBudgetTotals } from '@/core/personal/budgets'
import type { MoneyAmount } from '@/core/values/money'
import { FittedPfMoney } from '@/features/personal/pieces/PfMoney'
import { Progress } from '@/features/personal/pieces/Progress'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

type TotalsCardProps = { totals: PfBudgetTotals; home: string }

/** The month's limits together, and what is left of them. */
export function TotalsCard({ totals: { budget, spent, left }, home }: TotalsCardProps) {
  const { c } = useTheme()
  // Exactly 0 is not over. A `left` of -50 is shown as 50, since the label and the debt colour
  // already say which side of the limit it is on.
  const isOver = left < 0
  return (
    <Card style={styles.card}>
      <View style={styles.figures}>
        <Figure label="سمحت لنفسك" value={budget} home={home} tone={c.ink} />
        <Figure label="صرفت" value={spent} home={home} tone={c.ink} />
        <Figure
          label={isOver ? 'فوق الحد' : 'بقي لك'}
          value={Math.abs(left)}
          home={home}
          tone={isOver ? c.debt : c.paid}
        />
      </View>
      {budget > 0 && <Progress ratio={spent / budget} tone={c.accent} over={c.debt} />}
    </Card>
  )
}

type FigureProps = { label: string; value: MoneyAmount; home: string; tone: string }

function Figure({ label, value, home, tone }: FigureProps) {
  return (
    <View style={styles.figure}>
      <Muted size={12} numberOfLines={1}>
        {label}
      </Muted>
      <FittedPfMoney value={value} currency={home} size={17} tone={tone} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12, borderRadius: 20 },
  figures: { flexDirection: 'row', gap: 12 },
  figure: { flex: 1 },
})
