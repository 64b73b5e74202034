/*
 * Shows which reminders and notices there are, and when they come. The top part belongs to the
 * device, or says that none arrive where the platform gives no notices. Everything below is read
 * from the business's settings and written back through changeSettings. Members without
 * manageSettings see the same choices but cannot alter them.
 */
import { StyleSheet } from 'react-native'

import { notifyOf } from '@/core/settings/notifications'
import { isPersonal } from '@/core/trade/businessTypes'
import { changeSettings } from '@/features/settings/changeSettings'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { GIVES_NOTICES } from '@/platform/device/notifications'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { Group, Section } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { type NoticeRow, PERSONAL_REMINDER_ROWS, REMINDER_ROWS, TEAM_NOTICE_ROWS } from './noticeRows'
import { PhoneSwitch } from './PhoneSwitch'
import { HourChoice, LateDaysChoice } from './timingChoices'

/** The first switch is this phone's, and anybody's to turn. All others hold for the whole business. */
export function RemindersScreen() {
  const { manageSettings } = useCapabilities()
  // Decides three things at once: which list of reminders is shown, whether the late-days choice
  // is offered, and whether the team's notices appear. A personal space gets the shorter list and
  // neither of the other two.
  const isBusiness = !isPersonal({ businessType: useSetting('businessType') })
  return (
    <SettingsPage title="التذكيرات" subtitle="ما ينبّهك إليه التطبيق، ومتى">
      {GIVES_NOTICES ? <PhoneSwitch /> : <NoneComesHere />}
      {!manageSettings && (
        <Muted size={12} style={styles.note}>
          ما يلي يسري على كل أجهزة النشاط، ويغيّره صاحب النشاط.
        </Muted>
      )}

      <Section>ذكّرني</Section>
      <NoticeSwitches rows={isBusiness ? REMINDER_ROWS : PERSONAL_REMINDER_ROWS} />

      <Section>التوقيت</Section>
      <Group>
        <HourChoice />
        {isBusiness && <LateDaysChoice />}
      </Group>

      {isBusiness && (
        <>
          <Section>ما يحدث في النشاط</Section>
          <NoticeSwitches rows={TEAM_NOTICE_ROWS} />
        </>
      )}
    </SettingsPage>
  )
}

/** For the browser. The switches below hold for the phones. */
function NoneComesHere() {
  return (
    <Card style={styles.card}>
      <Text bold>لا تصل التذكيرات إلى المتصفح</Text>
      <Muted>يصلك ما تختاره هنا على هاتفك، بعد أن تفتح فيه هذا الدفتر من تطبيق سابرل.</Muted>
    </Card>
  )
}

/**
 * Draws one switch for each row of the table it is given. A row's key both reads the current value
 * and names the field that is written, so it has to be a real key of the notify setting.
 */
function NoticeSwitches({ rows }: { rows: readonly NoticeRow[] }) {
  const { manageSettings } = useCapabilities()
  // Read through notifyOf and not from the stored setting, which may lack a key. In the tests
  // control is not stored, yet one press writes false, so it counted as on. A change sends its own
  // key alone, and the other stored keys stay as they were.
  const chosen = notifyOf({ notify: useSetting('notify') })
  return (
    <Group>
      {rows.map(({ key, label, hint }, index) => (
        <Toggle
          key={key}
          label={label}
          hint={hint}
          divided={index > 0}
          disabled={!manageSettings}
          value={chosen[key]}
          onChange={(isOn) => changeSettings({ notify: { [key]: isOn } })}
        />
      ))}
    </Group>
  )
}

const styles = StyleSheet.create({ note: { marginTop: 14 }, card: { gap: 8 } })
