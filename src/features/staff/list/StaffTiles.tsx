/*
 * Draws three figures above the staff list: a month's salaries, the advances still owed, and the
 * number of employees. The props are partial because the list spreads its summary in only once
 * everything is loaded; until then the count shows an ellipsis.
 */
import { StyleSheet, View } from 'react-native'

import type { StaffSummary } from '@/core/staff/payroll'
import { formatCount } from '@/core/values/counted'
import { Card } from '@/ui/page/Card'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Labelled } from '@/ui/panels/figures'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What the staff earn in a month, and what they still owe. Each figure is absent while it loads. */
export function StaffTiles({ monthlyPayroll, outstandingAdvances, headcount }: Partial<StaffSummary>) {
  // Advances of zero, or not loaded yet, take the plain ink; a sum that is owed takes the warning
  // tone.
  const { c } = useTheme()
  return (
    <TourAnchor id="staff.tiles">
      <Card style={styles.tiles}>
        <Labelled label="رواتب الشهر">
          <FittedMoney value={monthlyPayroll} size={SIZE} align="center" />
        </Labelled>
        <Labelled label="سلف متبقية">
          <FittedMoney
            value={outstandingAdvances}
            size={SIZE}
            align="center"
            tone={outstandingAdvances ? c.warn : c.ink}
          />
        </Labelled>
        <View style={styles.count}>
          <Labelled label="الموظفون">
            <Num bold size={SIZE}>
              {headcount === undefined ? '…' : formatCount(headcount)}
            </Num>
          </Labelled>
        </View>
      </Card>
    </TourAnchor>
  )
}

/**
 * Shared by the three figures so that they match. It may stand below the component, which reads it
 * only when rendering.
 */
const SIZE = 18

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', gap: 8, paddingHorizontal: 12 },
  // The amounts need the room.
  count: { flex: 0.6 },
})
