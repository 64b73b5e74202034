/** The fingerprint clocks of the business, and how each of them is doing. */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import {
  DEVICE_BRAND_LABEL,
  DEVICE_DOOR_SHORT,
  type DeviceSummary,
  deviceBrand,
  deviceDoor,
  deviceName,
  deviceSeenState,
  driftLabel,
} from '@/core/staff/attendance/devices'
import { clockOf, tripoliToUtc, utcToTripoli } from '@/core/staff/tripoliClock'
import { type DateFormat, formatDay, type IsoTime } from '@/core/values/days'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { ManagersOnly } from '@/features/staff/attendance/ManagersOnly'
import { ago } from '@/store/sync/words'
import { useAttendanceDevices, useTripoliNow } from '@/store/views/attendance'
import { useSetting } from '@/store/views/settings'
import { IconTile } from '@/ui/icons/IconTile'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useTheme } from '@/ui/theme/ThemeProvider'

const TITLE = 'أجهزة البصمة'

/**
 * The device list is read in the child, so the read starts only once ManagersOnly renders it.
 */
export function Devices() {
  return (
    <ManagersOnly title={TITLE} locked="أجهزة البصمة لصاحب النشاط ومن يدير الموظفين">
      <DevicesPage />
    </ManagersOnly>
  )
}

function DevicesPage() {
  const { bottom } = useSafeAreaInsets()
  const devices = useAttendanceDevices()
  // The ticking clock gives Tripoli local time, while the rows measure how long ago a device was
  // seen against UTC. Converting once here gives every row the same moment.
  const now = tripoliToUtc(useTripoliNow())
  // An undefined list means still loading, so it falls through to the panel with its loading line;
  // the empty state needs a list that is known to have no devices. The first row is the anchor of
  // the tour, which is why the tour is mounted only when there is at least one row.
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="متى اتصل كل جهاز، وساعته" back />
      <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}>
        {devices?.length === 0 ? (
          <EmptyState
            icon="mobile"
            title="لا أجهزة بصمة بعد"
            body="يُضاف جهاز البصمة من الكمبيوتر، أو يسجّل المدير الحضور بيده."
          />
        ) : (
          <Panel title={TITLE} icon="smartphone-2" count={devices?.length}>
            {devices?.map((summary, place) =>
              place === 0 ? (
                <TourAnchor key={summary.device.id} id="attendanceDevices.list">
                  <DeviceRow summary={summary} now={now} />
                </TourAnchor>
              ) : (
                <DeviceRow key={summary.device.id} summary={summary} now={now} />
              ),
            )}
            <Quiet>
              {devices ? 'إضافة جهاز واستيراد ملف البصمات من سابرل على الكمبيوتر.' : 'جارٍ التحميل…'}
            </Quiet>
          </Panel>
        )}
      </FormScroll>
      {devices && devices.length > 0 && <ModuleTour id="attendanceDevices" />}
    </Screen>
  )
}

/**
 * The icon's tone and the subtitle's colour come from the same health value, so they cannot
 * disagree. The row can be pressed only when it has punches under unknown numbers, and then it
 * leads to the attendance page.
 */
function DeviceRow({ summary, now }: { summary: DeviceSummary; now: IsoTime }) {
  const { c } = useTheme()
  const dateFormat = useSetting('dateFormat')
  const { device, unknownPins } = summary
  const health = healthOf(summary, now)
  return (
    <PanelRow
      leading={<IconTile name="smartphone-2" tone={health} />}
      title={deviceName(device)}
      subtitle={factsOf(summary, now, dateFormat).join(' · ')}
      subtitleColor={health === 'accent' ? undefined : c[health]}
      subtitleLines={4}
      onPress={unknownPins > 0 ? () => router.push('/attendance') : undefined}
    />
  )
}

/**
 * The worst news wins: a stale device is shown as debt even if its clock has also drifted. An
 * undefined drift means there is nothing to say about the clock.
 */
function healthOf({ device, drift, unknownPins }: DeviceSummary, now: IsoTime): 'debt' | 'warn' | 'accent' {
  if (deviceSeenState(device, now) === 'stale') return 'debt'
  return drift !== undefined || unknownPins > 0 ? 'warn' : 'accent'
}

/** Only a device that sends by itself ever calls in. */
function contactOf({ device }: DeviceSummary, now: IsoTime): string | undefined {
  if (deviceDoor(device) !== 'push') return undefined
  // Has to come before the parsing below, which needs a time to work on.
  if (!device.lastSeenAt) return 'لم يتصل بعد'
  // Both times are parsed to milliseconds, so the gap does not depend on the phone's time zone.
  const since = ago(Date.parse(device.lastSeenAt), Date.parse(now))
  return deviceSeenState(device, now) === 'stale' ? `متوقف، آخر اتصال ${since}` : `آخر اتصال ${since}`
}

/**
 * Builds the subtitle in a fixed order, from what the device is to what needs attention. Facts
 * that do not apply come out as undefined or false and are filtered away, so the joined line has
 * no stray separators.
 */
function factsOf(summary: DeviceSummary, now: IsoTime, dateFormat: DateFormat | undefined): string[] {
  const { device, lastPunchAt, drift, unknownPins } = summary
  // Converted before the date is cut out, because a punch late in the UTC evening can already
  // belong to the next day in Tripoli.
  const last = lastPunchAt && utcToTripoli(lastPunchAt)
  // One number has its own wording. The text is also built for zero, but the list below uses it
  // only above zero.
  const strangers = unknownPins === 1 ? 'رقم بلا صاحب' : `${unknownPins} أرقام بلا صاحب`
  return [
    DEVICE_BRAND_LABEL[deviceBrand(device)],
    DEVICE_DOOR_SHORT[deviceDoor(device)],
    contactOf(summary, now),
    last && `آخر بصمة ${formatDay(last.slice(0, 10), dateFormat)} ${clockOf(last)}`,
    drift !== undefined && driftLabel(drift),
    unknownPins > 0 && strangers,
  ].filter((fact) => typeof fact === 'string')
}

const styles = StyleSheet.create({ page: { paddingHorizontal: 16 } })
