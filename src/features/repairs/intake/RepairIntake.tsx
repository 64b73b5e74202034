/** What the counter writes down when a customer hands in his device. */
import { type ReactNode, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { COMMON_ACCESSORIES, type WorkOrder } from '@/core/repairs/workOrders'
import { LIMITS } from '@/core/sales/formChoices'
import { LongField, PhoneField, TextField } from '@/features/parties/fields/partyInputs'
import { TenderFields } from '@/features/parties/TenderFields'
import { DEPOSIT_HINT } from '@/features/repairs/sheets/DepositForm'
import { CustomerPicker } from '@/features/sales/editor/CustomerPicker'
import { numberField } from '@/features/stock/serials/numberField'
import { useTicketFigures } from '@/store/views/repairs'
import { useSetting, useWords } from '@/store/views/settings'
import { useWhatsAppAuto } from '@/store/webService/whatsapp'
import { Button } from '@/ui/controls/Button'
import { TickBox } from '@/ui/controls/TickBox'
import { DraftCard } from '@/ui/forms/DraftCard'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useDraftOffer } from '@/ui/forms/useDrafts'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { ChoiceField } from '@/ui/pickers/ChoiceField'
import { DayField } from '@/ui/pickers/DayField'
import { ScanButton } from '@/ui/scanner/ScanButton'
import { Toggle } from '@/ui/settings/rows'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { INTAKE_DRAFT, type IntakeForm, openIntake } from './intakeForm'
import { type IntakeState, useIntakeForm } from './useIntakeForm'

/**
 * Settles which form to begin with before Intake is mounted: a fresh one, one filled from the
 * ticket, or a draft the user chose to resume. The draft is only offered here; Intake decides when
 * the offer disappears.
 */
export function RepairIntake({ ticket }: { ticket?: WorkOrder }) {
  const decimals = useSetting('decimals')
  // Built once and kept. For a new ticket openIntake makes a new id, so building it on each render
  // would give the ticket a different id every time. It also stays the fixed point that typing is
  // compared with, even if the ticket changes meanwhile.
  const [opening] = useState(() => openIntake(ticket, decimals))
  const { isLooking, resumed, draft, resume, drop } = useDraftOffer(INTAKE_DRAFT, opening)
  const title = ticket ? `تعديل تذكرة ${ticket.number}` : 'تذكرة جديدة'
  // Comes after the hooks, and holds Intake back until the search for a draft has ended.
  if (isLooking) return <StatePage title={title} />
  const offer = draft && (
    <DraftCard
      at={draft.at}
      parts={[draft.form.customer.name, draft.form.device]}
      onResume={resume}
      onDrop={drop}
    />
  )
  // useIntakeForm reads start only when it is first mounted. Resuming a draft changes the key from
  // undefined to the draft's id, which remounts Intake so that the draft actually fills the
  // fields.
  return (
    <Intake
      key={resumed?.id}
      title={title}
      ticket={ticket}
      start={resumed ?? opening}
      opening={opening}
      offer={offer}
    />
  )
}

type IntakeProps = {
  title: string
  ticket: WorkOrder | undefined
  /**
   * Equal to opening until a draft is resumed. Then start holds the draft and opening the
   * untouched form, so resumed work counts as typed at once.
   */
  start: IntakeForm
  opening: IntakeForm
  /** What was left unsaved. It makes way as soon as something is written here. */
  offer: ReactNode
}

/**
 * Holds the single intake state for the page. The cards keep no copy of the values: each reads
 * from form and reports a change through type, so save sees everything that was written in any
 * card.
 */
function Intake({ title, ticket, start, opening, offer }: IntakeProps) {
  const intake = useIntakeForm(ticket, { start, opening })
  const { isBusy, error, save } = intake
  // Passed to the scroller as its footer, so a refusal appears right beside the button that caused
  // it.
  const bar = (
    <FormBar>
      <RefusalNote text={error} />
      <Button busy={isBusy} onPress={save}>
        {ticket ? 'حفظ' : 'استلم الجهاز'}
      </Button>
    </FormBar>
  )
  // The draft offer is shown only while nothing differs from the opening form. It returns if the
  // user undoes what he typed, because isTyped is a comparison and not a flag.
  return (
    <Screen>
      <PageHeader back title={title} />
      <FormScroll footer={bar} contentContainerStyle={styles.page}>
        {!intake.isTyped && offer}
        <Card style={styles.card}>
          <CustomerFields intake={intake} ticket={ticket} />
        </Card>
        <Card style={styles.card}>
          <DeviceFields {...intake} />
        </Card>
        <Card style={styles.card}>
          <HandedIn {...intake} />
        </Card>
        <Card style={styles.card}>
          <Agreed intake={intake} isNew={!ticket} />
        </Card>
        <Card style={styles.card}>
          <LongField
            label="ملاحظة للورشة"
            hint="لا تُطبع ولا يراها الزبون."
            maxLength={LIMITS.note}
            value={intake.form.note}
            onChange={(note) => intake.type({ note })}
          />
        </Card>
      </FormScroll>
    </Screen>
  )
}

/**
 * Offers the name in one of two ways. A ticket that holds a deposit gets a plain text field, where
 * only the spelling can be changed; otherwise the name opens the picker, where another customer
 * can be chosen. The notify switch appears once the phone is more than spaces, and canSend changes
 * only its hint.
 */
function CustomerFields({ intake: { form, type }, ticket }: { intake: IntakeState; ticket?: WorkOrder }) {
  const words = useWords()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const { canSend } = useWhatsAppAuto()
  // The picker starts its search from the name only if that name has no customer id. Someone
  // already picked from the list opens it with an empty search.
  const [isChoosing, setChoosing] = useState(false)
  // Zero for a new ticket and while the figures are not there, which leads to the picker.
  const deposit = useTicketFigures(ticket)?.deposit ?? 0
  const label = `ال${words.customer}`
  return (
    <>
      {deposit > 0 ? (
        <TextField
          label={label}
          hint="عربون هذه التذكرة رصيد له، فلا تنتقل إلى غيره."
          maxLength={LIMITS.name}
          value={form.customer.name}
          onChange={(name) => type({ customer: { name } })}
        />
      ) : (
        <ChoiceField
          label={label}
          value={form.customer.name}
          placeholder={`اختر ال${words.customer} أو اكتب اسمه`}
          reachable
          onOpen={() => setChoosing(true)}
        />
      )}
      <PhoneField label="رقم الهاتف" value={form.phone} onChange={(phone) => type({ phone })} />
      {form.phone.trim() !== '' && (
        <View style={styles.flush}>
          <Toggle
            label="أبلغه حين يجهز الجهاز"
            hint={canSend ? 'تصله رسالة على واتساب.' : 'تُعرض عليك رسالة واتساب جاهزة للإرسال.'}
            value={form.notifyReady}
            onChange={(notifyReady) => type({ notifyReady })}
          />
        </View>
      )}
      {isChoosing && (
        <CustomerPicker
          initialQuery={form.customer.id ? '' : form.customer.name}
          decimals={decimals}
          symbol={symbol}
          onPick={({ name, customer }) => {
            // The customer is replaced whole, so an id from an earlier pick can't stay behind with
            // a new name. The picked customer's phone replaces the typed one, but a bare name, or
            // a customer without a phone, leaves it: with 0912345678 typed, picking just a name
            // keeps that number.
            type({ customer: { id: customer?.id, name }, phone: customer?.phone ?? form.phone })
            setChoosing(false)
          }}
          onClose={() => setChoosing(false)}
        />
      )}
    </>
  )
}

/**
 * A scanned code replaces the whole serial, just as typing does, and goes through the same type
 * call. The style from numberField is repeated in the array because the style prop overrides the
 * one that was spread in before it.
 */
function DeviceFields({ form, type }: IntakeState) {
  return (
    <>
      <TextField
        label="الجهاز"
        placeholder="مثال: Samsung A54"
        maxLength={LIMITS.name}
        value={form.device}
        onChange={(device) => type({ device })}
      />
      <LongField
        label="العطل كما يصفه الزبون"
        placeholder="مثال: لا يشحن، الشاشة لا تستجيب"
        maxLength={LIMITS.note}
        value={form.fault}
        onChange={(fault) => type({ fault })}
      />
      <Field label="IMEI أو الرقم التسلسلي" hint="اختياري">
        <View style={styles.scanned}>
          <Input
            {...numberField(form.serial)}
            autoComplete="off"
            onChangeText={(serial) => type({ serial })}
            style={[numberField(form.serial).style, styles.serial]}
          />
          <ScanButton onCode={(serial) => type({ serial })} />
        </View>
      </Field>
    </>
  )
}

/** What he gets back with the device, and in what state it came. */
function HandedIn({ form, type }: IntakeState) {
  // Holds only names from the offered list, since openIntake moves the others into
  // otherAccessories. flip builds a new array each time: with A chosen, pressing B gives A and B,
  // and pressing A again leaves B.
  const { accessories } = form
  const flip = (name: string) =>
    type({
      accessories: accessories.includes(name)
        ? accessories.filter((chosen) => chosen !== name)
        : [...accessories, name],
    })
  // The other things stay one line of text while typed. intakeInputOf splits it at Arabic or Latin
  // commas and line breaks on saving, so a comma in this field separates two items.
  return (
    <>
      <Field label="استُلم مع الجهاز">
        <View style={styles.ticks}>
          {COMMON_ACCESSORIES.map((name) => (
            <Accessory
              key={name}
              name={name}
              isChosen={accessories.includes(name)}
              onPress={() => flip(name)}
            />
          ))}
        </View>
      </Field>
      <TextField
        label="أشياء أخرى معه"
        placeholder="مثال: قلم، سماعة"
        value={form.otherAccessories}
        onChange={(otherAccessories) => type({ otherAccessories })}
      />
      <TextField
        label="حالة الجهاز"
        placeholder="مثال: خدش في الظهر، الزجاج سليم"
        value={form.condition}
        onChange={(condition) => type({ condition })}
      />
    </>
  )
}

type AccessoryProps = { name: string; isChosen: boolean; onPress: () => void }

/**
 * Keeps no state of its own. The tick follows isChosen, so it changes only after flip has changed
 * the form.
 */
function Accessory({ name, isChosen, onPress }: AccessoryProps) {
  const { c } = useTheme()
  // Only colours differ between the two looks; the border width stays in styles.tick, so ticking
  // doesn't shift the row.
  const look = isChosen
    ? { borderColor: c.accent, backgroundColor: c.accentSoft }
    : { borderColor: c.rule, backgroundColor: c.card }
  return (
    <Pressable role="checkbox" aria-checked={isChosen} onPress={onPress} style={[styles.tick, look]}>
      <TickBox on={isChosen} size={20} />
      <Text bold size={13} tone={isChosen ? c.accentFg : c.ink}>
        {name}
      </Text>
    </Pressable>
  )
}

/**
 * The deposit can be entered only on a new ticket. The estimate and the deposit are kept as typed
 * text, and become amounts in intakeInputOf and useIntakeForm.
 */
function Agreed({ intake, isNew }: { intake: IntakeState; isNew: boolean }) {
  // This deposit is the parsed amount, while form.deposit is its text. The payment fields depend
  // on the amount, so they stay hidden until it is above zero, and on an existing ticket, where it
  // is fixed at zero.
  const { form, type, deposit, tender } = intake
  const symbol = useSetting('currencySymbol')
  return (
    <>
      <View style={styles.pair}>
        <View style={styles.half}>
          <Field label={`التكلفة التقديرية (${symbol})`}>
            <NumericInput
              placeholder="0"
              value={form.estimate}
              onChangeText={(estimate) => type({ estimate })}
            />
          </Field>
        </View>
        <View style={styles.half}>
          <DayField
            future
            label="موعد التسليم"
            value={form.promisedOn}
            onChange={(promisedOn) => type({ promisedOn })}
            onClear={() => type({ promisedOn: undefined })}
          />
        </View>
      </View>
      {isNew && (
        <Field label={`العربون (${symbol})`} hint={DEPOSIT_HINT}>
          <NumericInput
            placeholder="0"
            value={form.deposit}
            onChangeText={(text) => type({ deposit: text })}
          />
        </Field>
      )}
      {deposit > 0 && <TenderFields label="طريقة الدفع" tender={tender} />}
    </>
  )
}

/**
 * In flush, the negative vertical margin takes 6 off the card's gap of 14, leaving 8 above and
 * below the switch. In serial, minWidth 0 lets a long number shrink instead of pushing the scan
 * button out of the row.
 */
const styles = StyleSheet.create({
  page: { gap: 12, padding: 16, paddingTop: 4 },
  card: { gap: 14 },
  flush: { marginHorizontal: -14, marginVertical: -6 },
  scanned: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  serial: { flex: 1, minWidth: 0 },
  ticks: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tick: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
  },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
