/*
 * Shows a property's figures as a wrapping row of tiles. The income tile is there for everyone;
 * those who may see costs also get expenses, net income and yearly yield, and the others get the
 * occupancy instead. The sums come ready from usePropertyFigures and are only formatted here.
 */
import { StyleSheet } from 'react-native'

import type { RentalProperty } from '@/core/rentals/leases'
import { formatMoney } from '@/core/values/money'
import { OccupancyStat } from '@/features/rentals/OccupancyStat'
import { useCapabilities } from '@/store/team/capabilities'
import { usePropertyFigures } from '@/store/views/rentals'
import { useSetting } from '@/store/views/settings'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Stat } from '@/ui/panels/Stat'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What the property has earned and cost since the first of January. */
export function PropertyStats({ property }: { property: RentalProperty }) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const decimals = useSetting('decimals')
  const figures = usePropertyFigures(property)
  // Draws nothing until there are figures. It has to come after the hooks, which must run on each
  // render.
  if (!figures) return null
  // A net of exactly 0 takes the paid colour, as only a negative one counts as debt. A yield of 0
  // is shown as 0%; the dash and its hint appear only when yieldPct is undefined.
  const { income, collected, expenses, net, yieldPct, occupancy } = figures
  return (
    <TourAnchor id="property.tiles" style={styles.tiles}>
      <Stat
        label="الدخل هذا العام"
        value={formatMoney(income, decimals)}
        hint={`المحصّل ${formatMoney(collected, decimals)}`}
      />
      {seeCost ? (
        <>
          <Stat label="المصروفات" value={formatMoney(expenses, decimals)} />
          <Stat label="صافي الدخل" value={formatMoney(net, decimals)} tone={net < 0 ? c.debt : c.paid} />
          <Stat
            label="العائد السنوي"
            value={yieldPct === undefined ? '-' : `${yieldPct}%`}
            hint={yieldPct === undefined ? 'أضف القيمة التقديرية لحسابه' : undefined}
          />
        </>
      ) : (
        <OccupancyStat {...occupancy} />
      )}
    </TourAnchor>
  )
}

const styles = StyleSheet.create({ tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 } })
