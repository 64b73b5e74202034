/** What was spent on each kind of cost beside what was meant to be spent. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type BudgetRow, overBudget } from '@/core/projects/budgets'
import { costKindName } from '@/core/projects/costKinds'
import type { Project } from '@/core/projects/project'
import { formatMoney } from '@/core/values/money'
import { clamp } from '@/core/values/numbers'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useCapabilities } from '@/store/team/capabilities'
import { useBudget } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { ShareBar } from '@/ui/charts/ShareBar'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { BudgetForm } from './BudgetForm'

/**
 * Switches between three bodies: the form while editing, the bars once there are rows, and
 * otherwise an invitation to write a budget. The edit action in the header is offered only beside
 * the bars.
 */
export function BudgetPanel({ project }: { project: Project }) {
  const { seeCost } = useCapabilities()
  const mayPlan = useMayManageContracts()
  // Undefined rows hide the panel, whereas an empty list still shows it to whoever may plan.
  const rows = useBudget(project)
  const [isEditing, setEditing] = useState(false)
  // Returns only after all the hooks have run, since their order must be the same on every render.
  // Whoever may not see costs gets nothing, even with the right to plan.
  if (!seeCost || !rows || (rows.length === 0 && !mayPlan)) return null

  // Without rows, only someone who may plan gets this far, so the empty state can offer its action
  // without asking again.
  const hasRows = rows.length > 0
  const edit = () => setEditing(true)
  return (
    <Panel
      title="الميزانية"
      icon="calculator"
      action={
        hasRows && mayPlan && !isEditing
          ? { label: 'تعديل', accessibilityLabel: 'تعديل الميزانية', onPress: edit }
          : undefined
      }
    >
      {isEditing ? (
        <BudgetForm project={project} onDone={() => setEditing(false)} />
      ) : hasRows ? (
        <Bars rows={rows} />
      ) : (
        <PanelEmpty
          title="لا ميزانية بعد"
          body="اكتب ما تنوي صرفه على المواد والعمالة والمعدات، ويظهر تنبيه إذا تجاوز بند ميزانيته."
          action="اكتب الميزانية"
          onAction={edit}
        />
      )}
    </Panel>
  )
}

/**
 * Puts one notice naming all the overspent kinds above the bars, so they are seen before reading
 * each bar.
 */
function Bars({ rows }: { rows: readonly BudgetRow[] }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  // What is left is negative for an overspent kind, so the sign is turned: a left of -30 is told
  // as exceeded by 30.
  const overspent = overBudget(rows).map(
    ({ label, left }) => `تجاوز بند ${costKindName(label)} بـ ${formatMoney(-left, decimals)}`,
  )
  return (
    <View style={styles.bars}>
      <Muted size={12}>ما صُرف من كل بند، تنبيه فقط ولا يمنع أي مصروف</Muted>
      {overspent.length > 0 && (
        <View style={[styles.notice, { backgroundColor: c.debtSoft }]}>
          <Text bold size={12.5} tone={c.debt}>
            {overspent.join('، ')}
          </Text>
        </View>
      )}
      {rows.map((row) => (
        <Bar key={row.kind} row={row} decimals={decimals} />
      ))}
    </View>
  )
}

/**
 * Shows one kind of cost: spent against budget in figures, the share as a bar, and what is left or
 * exceeded below.
 */
function Bar({ row, decimals }: { row: BudgetRow; decimals: number }) {
  const { c } = useTheme()
  // The percentage is printed unclamped while the bar stops at full: a pct of 130 prints 130% and
  // fills a share of 1, and 87.6 prints 88% and fills 0.876.
  const { label, spent, budget, pct, state, left } = row
  const isOver = state === 'over'
  // The colour follows the row's state, not the percentage, so the limit for "near" is not decided
  // here. A new state would need its colour in this table.
  const colour = { ok: c.paid, near: c.warn, over: c.debt }[state]
  return (
    <View style={styles.bar}>
      <View style={styles.head}>
        <Text bold size={14} grow>
          {label}
        </Text>
        <Muted size={12.5}>{`${formatMoney(spent, decimals)} من ${formatMoney(budget, decimals)}`}</Muted>
        <Num bold size={13} tone={state === 'ok' ? c.inkSoft : colour}>
          {`${Math.round(pct)}%`}
        </Num>
      </View>
      <ShareBar share={clamp(pct / 100, 0, 1)} colour={colour} />
      <Text size={12} tone={isOver ? c.debt : c.muted}>
        {isOver ? `متجاوز بـ ${formatMoney(-left, decimals)}` : `باقي ${formatMoney(left, decimals)}`}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  bars: { gap: 16, paddingHorizontal: 14, paddingTop: 2, paddingBottom: 14 },
  notice: { paddingHorizontal: 12, paddingVertical: 10, borderRadius: 10 },
  bar: { gap: 6 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
})
