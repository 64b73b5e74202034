/** What a customer, or one project of his, is sent on WhatsApp: by itself, when, and what went out so far. */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveCustomerWaAuto, saveProjectWaAuto } from '@/books/messaging/waAuto'
import { upsertCustomer } from '@/books/parties/customers'
import { reminderPolicy, reminderSummary } from '@/core/messaging/reminderPolicy'
import type { CustomerRecord } from '@/core/parties/parties'
import type { Project } from '@/core/projects/project'
import type { WaAutoOverride } from '@/core/settings/notifications'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting, useWords } from '@/store/views/settings'
import { useWaMessages } from '@/store/webService/useWaMessages'
import { useHasWhatsApp } from '@/store/webService/whatsapp'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { Caution } from '@/ui/notices/Caution'
import { alertRefusal } from '@/ui/notices/refusals'
import { Panel } from '@/ui/panels/Panel'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ReminderRows } from './ReminderRows'
import { WaMessageList } from './WaMessageList'

type WaAutoCardProps = {
  customer: CustomerRecord
  /** One of his projects: then the card is about its documents alone. */
  project?: Project
}

const MESSAGES_SHOWN = 50

/** Who may not change the settings only reads it. Where nothing can be sent there is no card. */
export function WaAutoCard({ customer, project }: WaAutoCardProps) {
  // The parts below run their own hooks once they are drawn, so without WhatsApp the log of
  // messages is not asked for.
  if (!useHasWhatsApp()) return null
  // A project's card leaves out the switch over all messages and the log, since both concern the
  // whole customer. On the customer's card `Stopped` and `StopAll` take turns by `whatsappOptOut`,
  // so each offers the way into the other state.
  return (
    <Panel title="واتساب" icon="chat-round-dots">
      {project ? (
        <ProjectStopped customer={customer} />
      ) : (
        customer.whatsappOptOut && <Stopped customer={customer} />
      )}
      <Automatic customer={customer} project={project} />
      {!project && (
        <>
          {!customer.whatsappOptOut && <StopAll customer={customer} />}
          <Sent customer={customer} />
        </>
      )}
    </Panel>
  )
}

function Ruled({ children }: PropsWithChildren) {
  const { c } = useTheme()
  return <View style={[styles.ruled, { borderColor: c.ruleSoft }]}>{children}</View>
}

/** Stops all that would reach him, or lets it go on. */
function useStopping({ id, name }: CustomerRecord) {
  const { isBusy, run } = useOneAtATime()
  // Hands over the flag with the id and name alone, not the whole record. The catch is inside the
  // work given to `run`, so a refused save is told to the user and does not reach `run` as a
  // failure.
  const stop = (whatsappOptOut: boolean) =>
    run(() => upsertCustomer({ id, name, whatsappOptOut }).catch((error) => alertRefusal(error)))
  return { isBusy, stop }
}

/**
 * Whoever may not change the settings still sees why nothing arrives, just without the button.
 * Once the flag is lifted, the card draws `StopAll` instead.
 */
function Stopped({ customer }: { customer: CustomerRecord }) {
  const { manageSettings } = useCapabilities()
  const { isBusy, stop } = useStopping(customer)
  return (
    <Ruled>
      <Caution>
        رسائل واتساب موقوفة لهذا الزبون، بردّه بكلمة «إيقاف» أو بإيقافها له من قبل، فلا يصله شيء من سابرل ولا
        حتى ما ترسله بالزر.
      </Caution>
      {manageSettings && (
        <Button variant="secondary" busy={isBusy} onPress={() => stop(false)}>
          أعد تشغيل الرسائل له
        </Button>
      )}
    </Ruled>
  )
}

/**
 * Drawn only while the customer is not opted out, so the switch always stands on and a press can
 * only mean stop. That is why the new value is ignored. After the save this part gives way to
 * `Stopped`, which has the button that undoes it.
 */
function StopAll({ customer }: { customer: CustomerRecord }) {
  const { manageSettings } = useCapabilities()
  const { stop } = useStopping(customer)
  if (!manageSettings) return null
  return (
    <Toggle
      divided
      label="كل رسائل واتساب له"
      hint="أطفئها إن طلب ألّا تصله رسائل منك. ردّه بكلمة «إيقاف» على رقمك يصل هاتفك لا إلينا."
      value
      onChange={() => stop(true)}
    />
  )
}

function useCustomerWord(): string {
  // Joins the Arabic article to the word that the business uses: زبون gives الزبون.
  return `ال${useWords().customer}`
}

function ProjectStopped({ customer }: { customer: CustomerRecord }) {
  const { projectThe } = useWords()
  const customerWord = useCustomerWord()
  // Looks at the customer's own override, not the project's, whose switch is drawn further down.
  // An absent override counts as not stopped.
  if (!customer.waAuto?.off) return null
  return (
    <Ruled>
      <Muted>{`الرسائل التلقائية موقوفة لهذا ${customerWord} كله، ومنها فواتير هذا ${projectThe}.`}</Muted>
    </Ruled>
  )
}

/**
 * `own` is the override of the record that the card is about. `onChange` takes a whole override,
 * so callers spread `own` first; without that, a change of the timing would drop `off`, and the
 * other way round.
 */
type ChangingProps = WaAutoCardProps & { own: WaAutoOverride; onChange: (override: WaAutoOverride) => void }

function Automatic({ customer, project }: WaAutoCardProps) {
  const { manageSettings } = useCapabilities()
  const { projectThe } = useWords()
  const customerWord = useCustomerWord()
  // A project without an override gives an empty one here, not the customer's, so that its switch
  // and its choice of timing tell only what was set on the project itself.
  const own = (project ?? customer).waAuto ?? {}
  const change = (override: WaAutoOverride) => {
    // The save goes to the record that `own` was read from. Its promise is not awaited, so a
    // refusal is caught here and shown.
    const saved = project ? saveProjectWaAuto(project, override) : saveCustomerWaAuto(customer, override)
    saved.catch((error) => alertRefusal(error))
  }
  // A project is silent by its own `off` or by its customer's. With the customer off and the
  // project untouched this is true and the timing is hidden, while the project's switch, which
  // reads `own.off` alone, stays on.
  const isSilent = own.off === true || (project && customer.waAuto?.off === true)
  return (
    <>
      {manageSettings ? (
        <Toggle
          divided
          label={`رسائل تلقائية لهذا ${project ? projectThe : customerWord}`}
          hint="الفواتير والإيصالات والتذكيرات. زر الإرسال على واتساب يعمل في الحالتين."
          value={own.off !== true}
          onChange={(isOn) => change({ ...own, off: !isOn })}
        />
      ) : (
        <Ruled>
          <Text>{own.off === true ? 'الرسائل التلقائية موقوفة' : 'الرسائل التلقائية تعمل'}</Text>
        </Ruled>
      )}
      {!isSilent && <Timing customer={customer} project={project} own={own} onChange={change} />}
    </>
  )
}

/** His own timing begins as the one that he had until then. */
function Timing({ customer, project, own, onChange }: ChangingProps) {
  const { manageSettings } = useCapabilities()
  const { projectThe } = useWords()
  // Undefined on the customer's card, and for a project whose customer has no timing of his own.
  // The first choice then reads as following the general setting instead of the customer.
  const hisTiming = project && customer.waAuto?.reminders
  // The nearer timing wins: with 5 days for the business and 1 for the customer, a project without
  // its own gets 1.
  const policy = reminderPolicy(useSetting('whatsappReminders'), hisTiming, own.reminders)
  // The choice is not stored as such: having `reminders` of its own is what makes the mode `own`.
  const mode = own.reminders ? 'own' : 'follow'
  // Without the right to change settings even an own timing is shown as a summary, not as rows.
  const isChanged = manageSettings && mode === 'own'
  const options = [
    { value: 'follow', label: hisTiming ? 'مثل الزبون' : 'الإعداد العام' },
    { value: 'own', label: project ? `خاص ب${projectThe}` : 'خاص به' },
  ] as const
  return (
    <>
      <Ruled>
        <Text bold>توقيت التذكير</Text>
        {manageSettings && (
          <Segmented
            options={options}
            value={mode}
            onChange={(chosen) => {
              // Pressing the choice that already stands writes nothing, so an own timing is not
              // copied over again. Choosing `own` stores the policy in force, say 5 days before
              // and every 7 after, so nothing shifts until a row is changed. Going back hands over
              // undefined for `reminders` and keeps `off`.
              if (chosen !== mode) onChange({ ...own, reminders: chosen === 'own' ? policy : undefined })
            }}
          />
        )}
        {!isChanged && <Muted>{reminderSummary(policy)}</Muted>}
      </Ruled>
      {isChanged && (
        <ReminderRows divided value={policy} onChange={(reminders) => onChange({ ...own, reminders })} />
      )}
    </>
  )
}

function Sent({ customer }: { customer: CustomerRecord }) {
  const { c } = useTheme()
  // `refetch` is taken out because the list knows it as `onRetry`; the rest of the answer goes on
  // to the list as it is.
  const { refetch, ...log } = useWaMessages({ customerId: customer.id, limit: MESSAGES_SHOWN })
  return (
    <>
      <View style={[styles.ruled, styles.heading, { borderColor: c.ruleSoft }]}>
        <Text bold>ما أرسلته سابرل له</Text>
      </View>
      <WaMessageList {...log} onRetry={refetch} showCustomer={false} empty="لم يُرسل له شيء بعد." />
    </>
  )
}

const styles = StyleSheet.create({
  heading: { paddingBottom: 4 },
  ruled: { gap: 10, paddingHorizontal: 14, paddingVertical: 12, borderTopWidth: StyleSheet.hairlineWidth },
})
