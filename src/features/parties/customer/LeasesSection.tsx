/*
 * Lists a customer's leases in a panel, with the unit, the state, the term and the rent as of
 * today. Leases carry only ids, so units and properties are looked up to make the titles. The
 * state and the rent are both reckoned from the current day, so they change with it.
 */
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { LEASE_STATE_LABEL, leaseLastDay, leaseState, unitTitle } from '@/core/rentals/leases'
import { rentOn } from '@/core/rentals/rentPeriods'
import { formatDayShort } from '@/core/values/days'
import { openLease } from '@/features/rentals/rentalPages'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useLeases, useProperties, useUnits } from '@/store/views/rentals'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What he rents, or has rented. */
export function LeasesSection({ customerId }: { customerId: RecordId }) {
  const { c } = useTheme()
  const { closeAccounts } = useCapabilities()
  const today = useCurrentDay()
  const leases = useLeases({ customerId })
  const [units, properties] = [byId(useUnits()), byId(useProperties())]
  // Covers a list that is not there yet as well as an empty one. It stands after the hooks, which
  // have to run on each render.
  if (!leases?.length) return null
  return (
    <Panel title="عقود الإيجار" icon="home-smile" count={leases.length}>
      {leases.map((lease) => {
        const { id, unitId, propertyId, startOn } = lease
        const state = leaseState(lease, today)
        const term = `${formatDayShort(startOn)} إلى ${formatDayShort(leaseLastDay(lease))}`
        // A lease that is ending or has run over its term needs something done, so only these two
        // states colour the subtitle.
        const isPressing = state === 'ending' || state === 'overrun'
        // The row can be pressed only by whoever may close accounts. For others it stays as plain
        // information.
        return (
          <PanelRow
            key={id}
            title={unitTitle(units.get(unitId), properties.get(propertyId))}
            subtitle={`${LEASE_STATE_LABEL[state]} · ${term}`}
            subtitleColor={isPressing ? c.warn : undefined}
            subtitleLines={2}
            trailing={<Amount value={rentOn(lease, today)} />}
            onPress={closeAccounts ? () => openLease(id) : undefined}
          />
        )
      })}
    </Panel>
  )
}
