/** What goes to the business's customers on WhatsApp in its name, and what has gone. */
import { StyleSheet } from 'react-native'

import { linkedNumberOf } from '@/core/messaging/ownNumber/ownNumber'
import { formatWaPhone } from '@/core/messaging/ownNumber/words'
import { reminderPolicy } from '@/core/messaging/reminderPolicy'
import { waScenariosFor } from '@/core/messaging/scenarios'
import { type NotifySwitch, notifyOf, type ReminderPolicy } from '@/core/settings/notifications'
import { OwnNumberSection } from '@/features/messaging/ownNumber/OwnNumberSection'
import { changeSettings } from '@/features/settings/changeSettings'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { getData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useWaOwnNumber } from '@/store/views/ownNumber'
import { useSetting, useSettings } from '@/store/views/settings'
import { useWaMessages } from '@/store/webService/useWaMessages'
import { useWaOwn } from '@/store/webService/useWaOwn'
import { useHasWhatsApp } from '@/store/webService/whatsapp'
import { Card } from '@/ui/page/Card'
import { Group, Section } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ReminderRows } from './ReminderRows'
import { WaMessageList } from './WaMessageList'

const MESSAGES_SHOWN = 100

/** The service reads the defaults where they are stored, so they are written along. */
const turn = (key: NotifySwitch) => (isOn: boolean) =>
  void changeSettings({ notify: { ...notifyOf(getData().settings ?? {}), [key]: isOn } })

/**
 * `ReminderRows` hands over a full policy, so the first change also stores the fields that were
 * defaults until then: turning the due day off writes 3 days before, every 7 after and at most 4
 * along with it.
 */
const setPolicy = (policy: ReminderPolicy) => void changeSettings({ whatsappReminders: policy })

/**
 * The title stands whatever the rights of the reader; `Content` decides what comes under it.
 */
export function WhatsAppSettings() {
  return (
    <SettingsPage title="رسائل واتساب" subtitle="إلى زبائنك، باسمك">
      <Content />
    </SettingsPage>
  )
}

function Content() {
  const { c } = useTheme()
  const { manageSettings } = useCapabilities()
  const hasWhatsApp = useHasWhatsApp()
  // The hooks have to run on every render, above the early returns, so the conditions of those
  // returns are passed in as a flag instead.
  const own = useWaOwn(manageSettings && hasWhatsApp)
  // Without a line the service tells nothing, but the device knows the number that it last saw.
  const lastSeen = useWaOwnNumber()
  const { state } = own
  // There are three cases. With an available state its number counts. With an unavailable one null
  // goes in, and the number last seen is not used. Only with no state at all does the number that
  // the device remembers stand in, so the page can still name it while the service has not
  // answered.
  const number = state ? linkedNumberOf(state.available ? state.number : null) : lastSeen
  // The right is checked before the server, so whoever lacks it gets this card in either case.
  if (!manageSettings) {
    return (
      <Card>
        <Muted>ما يُرسل إلى الزبائن يقرّره صاحب النشاط.</Muted>
      </Card>
    )
  }
  if (!hasWhatsApp) return <NothingIsSent />
  // The card that asks to link a number needs a state as well as a missing number: until the
  // service has answered, a missing number does not prove that none is linked. The switches and
  // the log are drawn with or without a number.
  return (
    <>
      <OwnNumberSection own={own} />
      {number && (
        <Muted style={styles.note}>
          {'تُرسل من رقمك '}
          <Num size={13} tone={c.muted}>
            {formatWaPhone(number.phone)}
          </Num>
          ، ومعها المستند PDF. ردّ الزبون بكلمة «إيقاف» يصل هاتفك، فأوقف الرسائل له من صفحته.
        </Muted>
      )}
      {state && !number && (
        <Card style={styles.card}>
          <Text bold>اربط رقم نشاطك أولًا</Text>
          <Muted>
            الفواتير والتذكيرات تخرج من رقم واتساب نشاطك أنت، فيراها زبونك منك ويردّ عليك مباشرة. رقم سابرل
            لرزمال ورسائل التطبيق فقط.
          </Muted>
        </Card>
      )}
      <Automatic isLinked={Boolean(number)} />
      <Sent />
    </>
  )
}

/** For a build without a server: its switches would promise what nobody does. */
function NothingIsSent() {
  return (
    <Card style={styles.card}>
      <Text bold>لا يُرسل شيء وحده</Text>
      <Muted>
        دفاترك محفوظة على هذا الجهاز ولا خادم لها يرسل الرسائل. تستطيع أن تكتب لزبونك بنفسك: «واتساب» في صفحته
        و«تذكير بالدفع» في قائمة فاتورته يفتحان المحادثة على هاتفك والرسالة مكتوبة فيها.
      </Muted>
    </Card>
  )
}

/**
 * `isLinked` changes only the hint under the main switch, which can be turned on before a number
 * is linked.
 */
function Automatic({ isLinked }: { isLinked: boolean }) {
  const settings = useSettings()
  const notify = useSetting('notify')
  // The main switch is off until it is stored as true, while the ones below it count as on until
  // stored as false. With just `{ waAutoOn: true }` stored, the scenarios offered here are
  // therefore all shown on.
  const isOn = notify?.waAutoOn === true
  // Turning the main switch off hides the rest but leaves its stored values, so they return as
  // they were. The timing also needs the due reminder to be on. Its rows get a policy with the
  // gaps filled by `reminderPolicy`, so a stored `{ before: 1 }` still gives each row a value.
  return (
    <>
      <Section>الإرسال التلقائي</Section>
      <Group>
        <Toggle
          label="أرسل تلقائيًا"
          hint={isLinked ? 'الفاتورة عند حفظها، والإيصال، وتذكير الدين في موعده.' : 'يبدأ عند ربط رقمك.'}
          value={isOn}
          onChange={turn('waAutoOn')}
        />
      </Group>
      {!isOn && <Note>لا يُرسل شيء وحده. تستطيع إرسال أي مستند بيدك من صفحته بزر «واتساب».</Note>}
      {isOn && (
        <>
          <Section>ما يُرسل</Section>
          <Group>
            {waScenariosFor(settings).map(({ key, label, hint }, index) => (
              <Toggle
                key={key}
                label={label}
                hint={hint}
                divided={index > 0}
                value={notify?.[key] !== false}
                onChange={turn(key)}
              />
            ))}
          </Group>
          <Note>
            لا يُرسل شيء لزبون بلا رقم، ولا لمن أوقف الرسائل. يمكنك إيقافها لزبون أو لمشروع من صفحته.
          </Note>
        </>
      )}
      {isOn && notify?.waDueReminder !== false && (
        <>
          <Section>توقيت التذكير</Section>
          <Group>
            <ReminderRows value={reminderPolicy(settings.whatsappReminders)} onChange={setPolicy} />
          </Group>
          <Note>لكل الزبائن، إلا من حدّدت له توقيتًا خاصًا من صفحته.</Note>
        </>
      )}
    </>
  )
}

function Sent() {
  // Asks without a customer, unlike the log on a customer's card, so the rows keep the list's
  // default of showing names. `refetch` is split off to be passed as `onRetry`.
  const { refetch, ...log } = useWaMessages({ limit: MESSAGES_SHOWN })
  return (
    <>
      <Section>الرسائل المرسلة</Section>
      <Group>
        <WaMessageList {...log} onRetry={refetch} />
      </Group>
    </>
  )
}

function Note({ children }: { children: string }) {
  return (
    <Muted size={12} style={styles.note}>
      {children}
    </Muted>
  )
}

const styles = StyleSheet.create({
  note: { marginTop: 10, paddingHorizontal: 2 },
  card: { gap: 6, marginTop: 14 },
})
