/** How a food business delivers: the zones and drivers of its own, and the apps that bring it orders. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { formatRate } from '@/core/money/feeRates'
import type { DeliveryZone } from '@/core/settings/areaSettings'
import { formatMoneyWithSymbol } from '@/core/values/money'
import { driverKind } from '@/features/food/delivery/sheets/DriverSheet'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { useCapabilities } from '@/store/team/capabilities'
import { type DeliveryApp, useDeliveryApps, useDrivers, useZones } from '@/store/views/food'
import { useHasModule, useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Gated } from '@/ui/page/Gated'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { AppSheet } from './AppSheet'
import { ZoneSheet } from './ZoneSheet'

/**
 * Given to the gate and to the page alike, so the heading is the same whether or not the user may
 * enter.
 */
const TITLE = 'التوصيل والتطبيقات'

export function DeliverySettings() {
  return (
    <Gated can="manageSettings" title={TITLE}>
      <SettingsPage title={TITLE}>
        <Sections />
      </SettingsPage>
    </Gated>
  )
}

/**
 * Shows only what the business has switched on: zones and drivers belong to one module, apps to
 * the other. With neither, a note stands in for the whole page, and the tour is not mounted.
 */
function Sections() {
  const delivers = useHasModule('delivery')
  const hasApps = useHasModule('deliveryApps')
  if (!delivers && !hasApps) return <Note>التوصيل وتطبيقات التوصيل غير مفعّلين لهذا النشاط.</Note>
  return (
    <>
      {delivers && (
        <>
          <Zones />
          <Drivers />
        </>
      )}
      {hasApps && <Apps />}
      <ModuleTour id="deliverySettings" />
    </>
  )
}

/**
 * Takes a plain string, so callers that combine sentences must join them first.
 */
function Note({ children }: { children: string }) {
  return (
    <Muted size={12} style={styles.note}>
      {children}
    </Muted>
  )
}

/** Which entry of a list is being edited; `undefined` inside it stands for a new one. */
function useEdited<Entry>() {
  // Each list calls this for itself and so has its own state. `edited` is undefined until
  // something is first opened, which differs from an entry that is undefined because a new one is
  // being added.
  const [edited, setEdited] = useState<{ readonly entry: Entry | undefined; readonly round: number }>()
  // Separate from `edited`, so that closing hides the sheet without emptying it: its title does
  // not switch to that of a new entry on the way out.
  const [isOpen, setOpen] = useState(false)
  return {
    // Raises the round each time, even for the same entry. Adding first gives round 1 with no
    // entry; tapping a row next gives round 2 with that entry. AppSheet uses the round as a key,
    // so a half-typed form is not carried over.
    edit: (entry?: Entry) => {
      setEdited({ entry, round: (edited?.round ?? 0) + 1 })
      setOpen(true)
    },
    sheet: { visible: isOpen, round: edited?.round ?? 0, onClose: () => setOpen(false) },
    entry: edited?.entry,
  }
}

/**
 * Lists the zones with their fees and opens the sheet for one of them. The sheet also receives the
 * whole list, not just the entry being edited.
 */
function Zones() {
  const zones = useZones()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // While another view is taken on, the list can be read but not changed: rows lose their press
  // and the row for adding is gone.
  const mayWrite = useViewAs() === null
  const { edit, entry, sheet } = useEdited<DeliveryZone>()
  // The row for adding wraps `edit` in a function of its own. Passed directly, it could receive
  // the press event as the entry to edit.
  return (
    <>
      <Section>مناطق التوصيل</Section>
      <TourAnchor id="delivery.zones">
        <Group>
          {zones.map((zone, place) => (
            <Row
              key={zone.id}
              divided={place > 0}
              label={zone.name}
              value={formatMoneyWithSymbol(zone.fee, decimals, symbol)}
              onPress={mayWrite ? () => edit(zone) : undefined}
            />
          ))}
          {mayWrite && (
            <Row divided={zones.length > 0} icon="flag" label="أضف منطقة" onPress={() => edit()} />
          )}
        </Group>
      </TourAnchor>
      <Note>
        {zones.length === 0
          ? 'لا مناطق بعد. أضف المناطق التي توصل إليها ورسم كل منطقة، فيُضاف إلى الطلب.'
          : 'تُضاف رسوم المنطقة تلقائيًا إلى طلب التوصيل، ويمكن تعديلها في كل طلب.'}
      </Note>
      <ZoneSheet {...sheet} zone={entry} zones={zones} decimals={decimals} symbol={symbol} />
    </>
  )
}

/**
 * Read-only: drivers are not kept here but come from staff and team, so the rows cannot be pressed
 * and the links below lead to those pages.
 */
function Drivers() {
  const drivers = useDrivers()
  const hasStaff = useHasModule('staff')
  const { manageExpenses } = useCapabilities()
  // Both are needed: the module, and the capability to manage expenses. Otherwise the link to
  // staff is left out and only the one to the team remains.
  const leadsToStaff = hasStaff && manageExpenses
  // The team row is always there, so its divider depends on what stands above it: with no drivers
  // and no staff link it is the first row and gets none.
  return (
    <>
      <Section>السائقون</Section>
      <TourAnchor id="delivery.drivers-list">
        <Group>
          {drivers.map((driver, place) => (
            <Row key={driver.id} divided={place > 0} label={driver.name} value={driverKind(driver)} />
          ))}
          {leadsToStaff && (
            <Row
              divided={drivers.length > 0}
              icon="user-id"
              label="الموظفون"
              onPress={() => router.push('/staff')}
            />
          )}
          <Row
            divided={drivers.length > 0 || leadsToStaff}
            icon="users-group-rounded"
            label="الفريق"
            onPress={() => router.push('/team')}
          />
        </Group>
      </TourAnchor>
      <Note>السائق موظف مسمّاه الوظيفي «سائق»، أو عضو في الفريق وظيفته «سائق».</Note>
    </>
  )
}

/**
 * Built like the zones, with its own editing state. The note gains a sentence on how to begin
 * while the list is empty and keeps the explanation of how orders are settled in both cases.
 */
function Apps() {
  const apps = useDeliveryApps()
  const mayWrite = useViewAs() === null
  // The entry is handed to AppSheet as `app`; when undefined, the sheet takes its title for adding
  // and offers no deletion.
  const { edit, entry, sheet } = useEdited<DeliveryApp>()
  return (
    <>
      <Section>تطبيقات التوصيل</Section>
      <TourAnchor id="delivery.apps">
        <Group>
          {apps.map((app, place) => (
            <Row
              key={app.id}
              divided={place > 0}
              {...appWords(app)}
              onPress={mayWrite ? () => edit(app) : undefined}
            />
          ))}
          {mayWrite && (
            <Row divided={apps.length > 0} icon="delivery" label="أضف تطبيق توصيل" onPress={() => edit()} />
          )}
        </Group>
      </TourAnchor>
      <Note>
        {(apps.length === 0 ? 'لا تطبيقات بعد. أضف التطبيق الذي يصلك منه طلبات، ونسبة عمولته. ' : '') +
          'يُسجَّل طلب التطبيق من نقطة البيع، ويبقى مبلغه مستحقًا على التطبيق حتى تسجّل استلامه في «استلام مستحقات». تُقدَّر العمولة يوم الطلب وتُصحَّح عند الاستلام.'}
      </Note>
      <AppSheet {...sheet} app={entry} />
    </>
  )
}

/**
 * The result is spread onto the Row, so its keys must be names of that component's props.
 */
function appWords({ name, rate }: DeliveryApp) {
  // Compared with undefined, not tested for truth: a commission of 0 is a rate that was set and is
  // shown as one, while only a missing rate brings the hint.
  return rate === undefined
    ? { label: name, hint: 'لم تُحدَّد العمولة بعد' }
    : { label: `${name} · العمولة ${formatRate(rate)}` }
}

const styles = StyleSheet.create({ note: { marginTop: 8, paddingHorizontal: 2 } })
