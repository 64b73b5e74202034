/** What a machine ran, what it charged its projects, and what it cost. */
import { StyleSheet, View } from 'react-native'

import { formatCount } from '@/core/values/counted'
import { formatDayShort } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { roundTo } from '@/core/values/numbers'
import { useCapabilities } from '@/store/team/capabilities'
import type { MachineView } from '@/store/views/machines'
import { useSettings } from '@/store/views/settings'
import { Stat } from '@/ui/panels/Stat'
import { Sheet, StatementRow } from '@/ui/panels/statement'

/**
 * The costs need the right to see them, while the work is shown without it, along with what was
 * charged to projects.
 */
export function MachineFigures({ view }: { view: MachineView }) {
  const { seeCost } = useCapabilities()
  return (
    <>
      <Work view={view} />
      {seeCost && <Costs view={view} />}
    </>
  )
}

/**
 * The rate per hour stands as a hint under the charged total, and is left out where the history
 * has none.
 */
function Work({ view: { history, meter } }: { view: MachineView }) {
  const { decimals, currencySymbol } = useSettings()
  const { hours, days, charged, chargedPerHour } = history
  // Keeps a meter that reads 0 apart from one with no reading. The first is written as 0 with its
  // unit, the second as a dash without one.
  const isRead = meter.meter !== undefined
  return (
    <View style={styles.tiles}>
      <Stat label="أيام العمل" value={formatCount(days)} symbol="يوم" />
      <Stat label="ساعات التشغيل" value={formatCount(hours)} symbol="ساعة" />
      <Stat
        label="حُمّل على المشاريع"
        value={formatMoney(charged, decimals)}
        symbol={currencySymbol}
        hint={chargedPerHour === undefined ? undefined : `${formatMoney(chargedPerHour, decimals)} للساعة`}
      />
      <Stat
        label="العداد"
        value={isRead ? formatCount(roundTo(meter.meter, 2)) : '-'}
        symbol={isRead ? 'ساعة' : undefined}
        hint={meter.readOn && `قُرئ ${formatDayShort(meter.readOn)}`}
      />
    </View>
  )
}

/**
 * A rented machine gets two more lines than an owned one: its running cost, and the charge for its
 * days, which stands here as its rent. The total is taken from the history as it is and not added
 * up from the lines, so a new line here does not change it.
 */
function Costs({ view: { machine, history } }: { view: MachineView }) {
  const { decimals, currencySymbol } = useSettings()
  const { fuel, service, repair, running, charged, cost, costPerHour } = history
  // An amount of exactly 0 becomes a dot without a currency, so the lines that carry money stand
  // out. The extras are spread last and can mark the line as the total or add a hint.
  const line = (label: string, amount: MoneyAmount, more: { total?: boolean; hint?: string } = {}) => (
    <StatementRow
      label={label}
      value={amount === 0 ? '·' : formatMoney(amount, decimals)}
      symbol={amount === 0 ? undefined : currencySymbol}
      divided
      {...more}
    />
  )
  return (
    <Sheet title="كم كلّفت؟">
      {line('وقود', fuel)}
      {line('صيانة دورية', service)}
      {line('إصلاح', repair)}
      {!machine.owned && line('تكلفة التشغيل', running)}
      {!machine.owned && line('إيجار أيامها', charged)}
      {line('التكلفة كلها', cost, {
        total: true,
        hint: costPerHour === undefined ? undefined : `${formatMoney(costPerHour, decimals)} لساعة التشغيل`,
      })}
    </Sheet>
  )
}

const styles = StyleSheet.create({ tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 } })
