/*
 * Shows one lease that is running out, with its state and end date, and offers its renewal to
 * members who may renew. The state is worked out from the lease and the current day, and from it
 * come the label and the colour of both the row and its preview. A single renewal action feeds the
 * menu, the leading action and the visible button, so they share one label and one destination.
 */
import { StyleSheet, View } from 'react-native'

import { LEASE_STATE_LABEL, type Lease, leaseState } from '@/core/rentals/leases'
import { formatDayShort } from '@/core/values/days'
import { leaseHref, openRenewal, tenantAction } from '@/features/rentals/rentalPages'
import { useCurrentDay } from '@/store/views/currentDay'
import { HeaderPill } from '@/ui/controls/HeaderPill'
import { PanelRow } from '@/ui/panels/PanelRow'
import { preview } from '@/ui/rows/RecordPreview'
import type { RowAction } from '@/ui/rows/rowRecord'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useLeaseTitle } from './useLeaseTitle'

/** A lease that waits to be renewed or ended. */
export function EndingRow({ lease, mayRenew }: { lease: Lease; mayRenew: boolean }) {
  const { c } = useTheme()
  const { id, customerName, endOn } = lease
  const title = useLeaseTitle(lease)
  // The day comes from a hook, so the state is judged against the app's current day and not
  // against a date stored with the lease.
  const state = leaseState(lease, useCurrentDay())
  // A lease in the `overrun` state is coloured as debt; other states that reach this row get the
  // milder warning.
  const tone = state === 'overrun' ? 'debt' : 'warn'
  const renew: RowAction = {
    key: 'renew',
    label: 'تجديد العقد',
    short: 'تجديد',
    icon: 'refresh-circle',
    onPress: () => openRenewal(id),
  }
  // An empty list removes renewal from the menu and the leading side together. The button below
  // tests `mayRenew` itself, while the way to the tenant stays for everybody.
  const renewals = mayRenew ? [renew] : []
  return (
    <View style={styles.row}>
      <View style={styles.lease}>
        <PanelRow
          recordId={`ending ${id}`}
          record={{
            title: customerName,
            href: leaseHref(id),
            menu: [...renewals, tenantAction(lease)],
            leading: renewals,
            ...preview({
              icon: 'home-2',
              tone,
              kicker: title,
              title: customerName,
              date: endOn,
              status: { text: LEASE_STATE_LABEL[state], tone },
            }),
          }}
          title={customerName}
          subtitle={`${title} · ${LEASE_STATE_LABEL[state]} ${formatDayShort(endOn)}`}
          subtitleColor={c[tone]}
          subtitleLines={2}
        />
      </View>
      {mayRenew && (
        <View style={[styles.renewal, { borderColor: c.ruleSoft }]}>
          <HeaderPill
            label={renew.label}
            accessibilityLabel={`${renew.label}: ${customerName}`}
            onPress={renew.onPress}
          />
        </View>
      )}
    </View>
  )
}

// A button beside the row, which is one itself. Their upper lines meet.
const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  lease: { flex: 1 },
  renewal: { justifyContent: 'center', paddingEnd: 14, borderTopWidth: StyleSheet.hairlineWidth },
})
