/*
 * Sums up the rentals in three rows: occupancy, late rent and leases that are ending. One overview
 * from the store feeds all three, and they share one press handler that opens the rentals page.
 */
import { router } from 'expo-router'

import { LEASE_WARN_DAYS } from '@/core/rentals/leases'
import { counted, NOUNS } from '@/core/values/counted'
import { occupancyWords } from '@/shell/home/rowLines'
import { useCapabilities } from '@/store/team/capabilities'
import { useRentalsOverview } from '@/store/views/rentals'
import { useHasModule } from '@/store/views/settings'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** How much is let, who is late with his rent, and which leases run out. */
export function RentalsPanel() {
  const { c } = useTheme()
  const { closeAccounts } = useCapabilities()
  const hasRentals = useHasModule('rentals')
  const overview = useRentalsOverview()
  // Nothing is drawn without the module, before the overview has loaded, or when there are no
  // units to count.
  if (!hasRentals || !overview || overview.occupancy.total === 0) return null

  const { occupancy, late, lateTotal, ending } = overview
  // Without the right to close accounts the figures stay visible, but this is undefined, so the
  // rows get no handler and the title loses its action.
  const open = closeAccounts ? () => router.push('/rentals') : undefined
  // Serves as both the colour and the flag: when no lease is ending it is undefined, which also
  // switches the subtitle to the calm wording.
  const warning = ending.length > 0 ? c.warn : undefined
  return (
    <Panel
      title="العقارات"
      icon="home-smile"
      action={open && { label: 'الكل', accessibilityLabel: 'كل العقارات', onPress: open }}
    >
      <PanelRow
        onPress={open}
        title="نسبة الإشغال"
        subtitle={occupancyWords(occupancy)}
        trailing={<Num bold>{`${occupancy.rate}%`}</Num>}
      />
      <PanelRow
        onPress={open}
        title="الإيجار المتأخر"
        subtitle={late.length > 0 ? `على ${counted(late.length, NOUNS.tenant)}` : 'لا إيجار متأخر'}
        subtitleColor={late.length > 0 ? c.debt : undefined}
        trailing={<Amount value={lateTotal} tone={lateTotal > 0 ? c.debt : undefined} />}
      />
      <PanelRow
        onPress={open}
        title="عقود تنتهي قريبًا"
        subtitle={warning ? `خلال ${LEASE_WARN_DAYS} يومًا، أو انتهت مدتها` : 'لا عقود تنتهي قريبًا'}
        subtitleColor={warning}
        trailing={
          <Num bold tone={warning}>
            {ending.length}
          </Num>
        }
      />
    </Panel>
  )
}
