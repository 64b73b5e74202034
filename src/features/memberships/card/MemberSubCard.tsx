/** What a customer has subscribed to, and all that can be done about it. */
import { StyleSheet, View } from 'react-native'

import { setMemberSubAutoBill } from '@/books/memberships/autoBilling'
import { checkIn } from '@/books/memberships/checkIns'
import {
  deleteMemberSub,
  freezeMemberSub,
  resumeMemberSub,
  undeleteMemberSub,
} from '@/books/memberships/terms'
import { type MemberSubscription, planLength } from '@/core/memberships/memberships'
import type { MemberSubView } from '@/core/memberships/subscriptionState'
import { canRenewItself } from '@/core/memberships/termSale'
import { buildRenewalText } from '@/core/messaging/renewalText'
import type { RecordId } from '@/core/records/record'
import { whatsappTarget } from '@/core/sales/partyDetails'
import { runProblem } from '@/core/sales/recurring'
import { formatDayShort } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { AutoBillToggle } from '@/features/memberships/AutoBillToggle'
import { openNewSubscription } from '@/features/memberships/memberPages'
import { SubStateChip, SubSummary } from '@/features/memberships/termParts'
import { showAlert } from '@/platform/device/alerts'
import { storedRow, useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { type MemberFile, useMemberFile } from '@/store/views/memberships'
import { useHasModule, useSetting } from '@/store/views/settings'
import { sendViaWhatsApp, useWhatsAppAuto } from '@/store/webService/whatsapp'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { TextLink } from '@/ui/forms/TextLink'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { FigureRow, Labelled } from '@/ui/panels/figures'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { whatsappAction } from '@/ui/rows/rowActions'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

const TITLE = 'الاشتراك'
/**
 * The current term isn't counted, so a card shows six terms at the most.
 */
const MOST_OTHERS = 5

/**
 * Without the module or a member file nothing is drawn. A user who may not sell still sees a
 * current term, but gets no empty panel, since all it offers is the sale of a subscription.
 */
export function MemberSubCard({ customerId }: { customerId: RecordId }) {
  const file = useMemberFile(customerId)
  const hasMemberships = useHasModule('memberships')
  const { sell } = useCapabilities()
  if (!hasMemberships || !file) return null
  if (file.current) return <CurrentTerm view={file.current} file={file} />
  if (!sell) return null
  return (
    <Panel title={TITLE} icon="ticket" hint="لا يوجد اشتراك لهذا المشترك بعد.">
      <View style={styles.body}>
        <Button onPress={() => openNewSubscription(customerId)}>اشتراك جديد</Button>
      </View>
    </Panel>
  )
}

/**
 * Draws the term and holds what its parts share. Pausing, check-in, the sent reminder, auto
 * billing and deleting all go through the one `run` and are disabled by the one isBusy, so a new
 * action that writes belongs in `write` too.
 */
function CurrentTerm({ view, file }: { view: MemberSubView; file: MemberFile }) {
  // The two rights are separate: sell opens the actions and the auto billing, deleteDocuments the
  // delete link. A user may have either without the other.
  const { deleteDocuments, sell } = useCapabilities()
  // Any value but null hides every part that writes, whatever the user's rights are. The figures
  // and the other terms stay readable.
  const mayWrite = useViewAs() === null
  const { isBusy, run } = useOneAtATime()
  // The current term is taken out before the cut. Of seven terms in the file six are others, five
  // of them are drawn and one is left out, in the order that the file has them.
  const others = file.terms.filter(({ sub }) => sub.id !== view.sub.id).slice(0, MOST_OTHERS)
  // The catch sits inside what `run` is given, so a refused operation becomes an alert here and
  // the buttons need no error handling of their own.
  const write = (operation: () => Promise<unknown>) =>
    run(() => operation().catch((error) => alertRefusal(error, 'تعذّر الحفظ', 'تعذّر الحفظ. حاول مجددًا.')))
  const acting = { view, file, isBusy, write }

  return (
    <Panel title={TITLE} icon="ticket">
      <View style={styles.body}>
        <View style={styles.head}>
          <SubSummary view={view} />
          <SubStateChip view={view} />
        </View>
        <TermFigures view={view} />
        {sell && mayWrite && <TermActions {...acting} />}
      </View>
      {sell && mayWrite && <AutoBilling {...acting} />}
      {others.map(({ sub, endOn, ...other }) => (
        <PanelRow
          key={sub.id}
          title={sub.planName}
          subtitle={termText({ sub, endOn })}
          trailing={<SubStateChip view={{ sub, endOn, ...other }} />}
        />
      ))}
      {deleteDocuments && mayWrite && (
        <View style={styles.foot}>
          <TextLink
            label="حذف الاشتراك"
            tone="debt"
            disabled={isBusy}
            onPress={() => askToDelete(view, file, () => write(() => remove(view.sub)))}
          />
        </View>
      )}
    </Panel>
  )
}

/**
 * A view may come without visitsLeft. The 0 that stands in for it is shown only for a term of kind
 * visits.
 */
function TermFigures({ view: { sub, endOn, visitsLeft = 0 } }: { view: MemberSubView }) {
  const decimals = useSetting('decimals')
  // A term sold by visits shows how many are left, and any other kind shows its price, written
  // with the decimals from the settings.
  const third =
    sub.kind === 'visits'
      ? { label: 'الزيارات المتبقية', value: String(visitsLeft) }
      : { label: 'السعر', value: formatMoney(sub.price, decimals) }
  const figures = [
    { label: 'من', value: formatDayShort(sub.startOn) },
    { label: 'إلى', value: formatDayShort(endOn) },
    third,
  ]
  // Without a card code this is empty, and the line below ends after the length of the term.
  const card = sub.cardCode ? ` · رقم البطاقة ${sub.cardCode}` : ''
  return (
    <>
      <FigureRow>
        {figures.map(({ label, value }) => (
          <Labelled key={label} label={label}>
            <FittedNum bold size={14} align="center" style={styles.figure}>
              {value}
            </FittedNum>
          </Labelled>
        ))}
      </FigureRow>
      <Muted size={13}>{`المدة: ${planLength(sub)}${card}`}</Muted>
    </>
  )
}

/**
 * `write` gives back nothing to wait for: a failure reaches the user as an alert, and progress
 * shows through isBusy.
 */
type ActingProps = {
  view: MemberSubView
  file: MemberFile
  isBusy: boolean
  write: (operation: () => Promise<unknown>) => void
}

function TermActions({ view, file, isBusy, write }: ActingProps) {
  const { sub, state } = view
  const { id, customerId } = sub
  // The name comes from the customer's record, so a changed name is used at once. The name kept on
  // the subscription serves where there is no record.
  const member = useRecord('customers', customerId)
  const text = buildRenewalText(view, member?.name ?? sub.customerName, {
    merchantName: useSetting('merchantName'),
  })
  const { canSend } = useWhatsAppAuto()
  // This is a list, so an empty one draws no button. Where canSend holds, the action's own onPress
  // is passed over and the reminder goes through sendRenewalReminder.
  const reminder = whatsappAction(whatsappTarget(member) ?? undefined, text, 'إرسال تذكير بالتجديد')
  const today = useCurrentDay()
  // One visit dated today is enough to close the check-in button. It opens again when
  // useCurrentDay moves on to the next day.
  const hasCome = file.visits.some(({ date }) => date === today)
  const isFrozen = state === 'frozen'
  // An active or upcoming term can be paused and a frozen one resumed. Expired and used terms
  // leave the button disabled.
  const mayPause = isFrozen || state === 'active' || state === 'upcoming'
  // Renewal is open in every state. The check-in passes no `outside`, so it asks for an active
  // term, unlike the one at the door.
  return (
    <>
      <Button onPress={() => openNewSubscription(customerId)}>تجديد الاشتراك</Button>
      <View style={styles.pair}>
        <Button
          variant="secondary"
          busy={isBusy}
          disabled={!mayPause}
          onPress={() => write(() => (isFrozen ? resumeMemberSub(id) : freezeMemberSub(id)))}
          style={styles.half}
        >
          {isFrozen ? 'استئناف' : 'إيقاف مؤقت'}
        </Button>
        <Button
          variant="secondary"
          disabled={isBusy || hasCome || state !== 'active'}
          onPress={() => write(() => checkIn({ customerId }))}
          style={styles.half}
        >
          {hasCome ? 'حضر اليوم' : 'تسجيل الحضور'}
        </Button>
      </View>
      {reminder.map(({ key, label, onPress }) => (
        <Button
          key={key}
          variant="ghost"
          disabled={isBusy}
          onPress={canSend ? () => write(() => sendRenewalReminder(id)) : onPress}
        >
          {label}
        </Button>
      ))}
    </>
  )
}

/**
 * A send that fails comes back as a result with a message, which is shown here. Anything thrown
 * goes on to the catch in `write`.
 */
async function sendRenewalReminder(subId: RecordId): Promise<void> {
  const result = await sendViaWhatsApp('membership', subId)
  if (result.ok)
    showAlert({ title: 'يُرسل التذكير الآن', message: 'يصل التذكير إلى المشترك على واتساب خلال لحظات.' })
  else showAlert({ title: 'لم يُرسل التذكير', message: result.message })
}

/**
 * The switch is on when the file has a renewedBy term. Both the switch and the test for renewal
 * then act on that term, and on the current one otherwise.
 */
function AutoBilling({ view: { sub }, file: { renewedBy }, isBusy, write }: ActingProps) {
  const { c } = useTheme()
  const { manageExpenses } = useCapabilities()
  const schedule = useRecord('recurring', renewedBy?.recurringId)
  const closedThrough = useSetting('booksClosedThrough')
  // The hooks stand above this return because React needs the same ones in the same order on each
  // render.
  if (!manageExpenses || !canRenewItself(renewedBy ?? sub)) return null
  // A run due on 2024-06-01 is a problem with the books closed through 2024-06-30, but not with
  // them closed through 2024-05-31. Without a schedule there is nothing to warn of.
  const problem = schedule ? runProblem(schedule, closedThrough) : null
  return (
    <>
      <AutoBillToggle
        divided
        value={renewedBy !== undefined}
        disabled={isBusy}
        onChange={(on) => write(() => setMemberSubAutoBill((renewedBy ?? sub).id, on))}
      />
      {problem && (
        <View style={styles.unbilled}>
          <Chip tone="warn">لن تُنشأ</Chip>
          <Text size={12.5} tone={c.warn} grow>
            {problem}
          </Text>
        </View>
      )}
    </>
  )
}

/**
 * The rows of other terms and the delete question both use this, so it asks for just the two
 * fields that it reads.
 */
const termText = ({ sub, endOn }: Pick<MemberSubView, 'sub' | 'endOn'>) =>
  `${formatDayShort(sub.startOn)} إلى ${formatDayShort(endOn)}`

/** With a renewal on the card as well, the question names the term that goes. */
function askToDelete(view: MemberSubView, { terms }: MemberFile, onDelete: () => void): void {
  // Only a term that starts later counts. With the current one from 2024-05-01, another from
  // 2024-06-01 adds the dates to the question, while one from 2024-04-01 does not.
  const isOneOfSeveral = terms.some(({ sub }) => sub.startOn > view.sub.startOn)
  const whatGoes = 'يُحذف الاشتراك وحده، وتبقى فاتورته في الحساب لتُلغى أو تُرجع من صفحتها.'
  showAlert({
    title: 'حذف هذا الاشتراك؟',
    message: isOneOfSeveral ? `${whatGoes}\nمدته: ${termText(view)}` : whatGoes,
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'احذف الاشتراك', style: 'destructive', onPress: onDelete },
    ],
  })
}

/**
 * Runs inside `write`, after the user has confirmed. A refused delete throws before the notice, so
 * an undo is offered only for a term that is really gone.
 */
async function remove({ id, recurringId = '' }: MemberSubscription): Promise<void> {
  // Read before the delete, so that the undo can hand back the schedule as it stood then.
  const schedule = storedRow('recurring', recurringId)
  const term = await deleteMemberSub(id)
  // The alert isn't waited for, so `write` is over by the time undo is pressed. That is why undo
  // carries its own catch.
  showAlert({
    title: 'حُذف الاشتراك',
    message: 'أعده إن كان خطأ.',
    buttons: [
      { text: 'تم', style: 'cancel' },
      { text: 'تراجع', onPress: () => undeleteMemberSub(term, schedule).catch(alertRefusal) },
    ],
  })
}

/**
 * The warning and the delete link lie outside `body`, so `unbilled` and `foot` bring the same side
 * padding of 14 themselves.
 */
const styles = StyleSheet.create({
  body: { gap: 12, paddingHorizontal: 14, paddingBottom: 14 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  figure: { alignSelf: 'stretch' },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  unbilled: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 14, paddingBottom: 12 },
  foot: { paddingHorizontal: 14, paddingVertical: 8 },
})
