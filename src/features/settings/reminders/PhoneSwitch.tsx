import { useEffect, useState } from 'react'

import { formatDay } from '@/core/values/days'
import { remindAnew } from '@/features/notifications/followReminders'
import { lastLocalSync } from '@/features/notifications/localSync'
import { askOnce, hasPermission } from '@/features/notifications/permission'
import { remindersEnabled, setRemindersEnabled } from '@/features/notifications/reminderSwitch'
import { watchForeground } from '@/platform/device/foreground'
import { openAppSettings } from '@/platform/device/photos'
import { useSetting } from '@/store/views/settings'
import { useShops } from '@/store/views/shops'
import { Group } from '@/ui/settings/Group'
import { Row, Toggle } from '@/ui/settings/rows'

/** This phone's own switch over all reminders, and whether the phone lets them through. */
export function PhoneSwitch() {
  const dateFormat = useSetting('dateFormat')
  const { activeShopUid } = useShops()
  const [isOn, setOn] = useState(remindersEnabled)
  const [isAllowed, setAllowed] = useState<boolean>()
  const covered = isOn && isAllowed ? lastLocalSync(activeShopUid)?.coversThrough : undefined

  // He may have been to the phone's settings meanwhile.
  useEffect(() => {
    const look = () => void hasPermission().then(setAllowed, () => undefined)
    look()
    return watchForeground((isInFront) => isInFront && look())
  }, [])

  /** The system's question comes only once. After that there are the phone's own settings. */
  async function allow(): Promise<boolean> {
    const isGranted = await askOnce().catch(() => false)
    if (isGranted) await remindAnew()
    setAllowed(isGranted)
    return isGranted
  }

  async function flip(value: boolean) {
    setOn(value)
    setRemindersEnabled(value)
    if (!value) return remindAnew()
    // Nothing is known to be scheduled until the pass has ended.
    setAllowed(undefined)
    await allow()
  }

  return (
    <Group>
      <Toggle
        icon="bell"
        label="التذكيرات على هذا الجهاز"
        hint={
          covered
            ? `مجدولة حتى ${formatDay(covered, dateFormat)}، لكل أنشطتك على هذا الجهاز وحده.`
            : 'لكل أنشطتك عليه، ولا يغيّر شيئًا على الأجهزة الأخرى.'
        }
        value={isOn}
        onChange={flip}
      />
      {isOn && isAllowed === false && (
        <Row
          divided
          icon="danger-triangle"
          label="الهاتف لا يسمح بالإشعارات"
          hint="اسمح بها لتصلك التذكيرات."
          onPress={async () => (await allow()) || openAppSettings?.()}
        />
      )}
    </Group>
  )
}
