/*
 * Draws the employee's advance balance, with small chips below it for his salary, his last salary
 * day and, if he is no longer active, his having left. The amounts arrive already worked out; this
 * card only chooses words and colours and writes figures by the business's settings.
 */
import { StyleSheet, View } from 'react-native'

import type { Employee } from '@/core/staff/employee'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { BalanceCard } from '@/ui/panels/figures'
import { useTheme } from '@/ui/theme/ThemeProvider'

type AdvanceCardProps = { employee: Employee; outstanding: MoneyAmount; lastPaid: IsoDay | null }

/** What he still owes of his advances, with his salary and when he was last paid one. */
export function AdvanceCard({ employee, outstanding, lastPaid }: AdvanceCardProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const dateFormat = useSetting('dateFormat')
  // Zero counts as owing nothing. The test picks the label and the tone together, so the two
  // cannot disagree.
  const owes = outstanding > 0
  return (
    <BalanceCard
      label={owes ? 'سلفة متبقية عليه' : 'لا سلفة عليه'}
      amount={outstanding}
      tone={owes ? c.warn : c.paid}
    >
      <View style={styles.chips}>
        <Chip tone="accent">{`الراتب ${formatMoney(employee.salary, decimals)}`}</Chip>
        <Chip>{lastPaid ? `آخر راتب ${formatDay(lastPaid, dateFormat)}` : 'لم يُصرف راتب بعد'}</Chip>
        {!employee.active && <Chip tone="warn">غادر</Chip>}
      </View>
    </BalanceCard>
  )
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 6, marginTop: 4 },
})
