/*
 * Lays out the sale of a term as cards for the member, the plan and the payment, above a bar that
 * saves. All shared state lives in useTermForm, called once by TermSaleForm and handed down as
 * `form`. The sections write through `type` and read the derived plan, start, price and renewal
 * back from the same object. The payment card appears only once a plan is known, and until then
 * the save button is disabled.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type MemberPlan, planLength } from '@/core/memberships/memberships'
import { formatDayShort } from '@/core/values/days'
import { toDecimalString } from '@/core/values/money'
import { AutoBillToggle } from '@/features/memberships/AutoBillToggle'
import { SubStateChip, SubSummary } from '@/features/memberships/termParts'
import { PhoneField } from '@/features/parties/fields/partyInputs'
import { TenderFields } from '@/features/parties/TenderFields'
import { CustomerPicker } from '@/features/sales/editor/CustomerPicker'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { Hint } from '@/ui/forms/Hint'
import { figureFieldStyle, Input, NumericInput } from '@/ui/forms/Input'
import { OptionRows } from '@/ui/forms/OptionRows'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { ChoiceField } from '@/ui/pickers/ChoiceField'
import { DayField } from '@/ui/pickers/DayField'
import { ScanButton } from '@/ui/scanner/ScanButton'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Buyer, type TermForm, useTermForm } from './useTermForm'

/**
 * The values are booleans, so the choice goes straight into isPaid without translation.
 */
const PAYMENT = [
  { value: true, label: 'يدفع الآن' },
  { value: false, label: 'على حسابه' },
] as const

/**
 * The plans are expected to be those on sale, as each one is offered. The preset only fills the
 * starting member; a later pick replaces it.
 */
type TermSaleFormProps = { title: string; plans: readonly MemberPlan[]; preset?: Buyer }

export function TermSaleForm({ title, plans, preset }: TermSaleFormProps) {
  const written = useMoneyText()
  const form = useTermForm(plans, preset)
  // The 0 serves only the text on the button. Saving uses the hook's own price, which can be
  // undefined.
  const { plan, price = 0, isBusy, error, save } = form
  // The button names the sum once a plan is known, so it changes as the price is typed. A refused
  // save shows its reason in the same bar, which stays the footer of the scrolling fields.
  const bar = (
    <FormBar>
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={!plan} onPress={save}>
        {plan ? `سجّل الاشتراك · ${written(price)}` : 'سجّل الاشتراك'}
      </Button>
    </FormBar>
  )
  return (
    <Screen>
      <PageHeader title={title} back />
      <FormScroll footer={bar} contentContainerStyle={styles.page}>
        <Card style={styles.card}>
          <MemberFields form={form} />
        </Card>
        <Card style={styles.card}>
          <PlanFields form={form} plans={plans} />
        </Card>
        {plan && (
          <Card style={styles.card}>
            <PaymentFields form={form} plan={plan} />
          </Card>
        )}
      </FormScroll>
    </Screen>
  )
}

/**
 * The member is in one of three states: nobody chosen, a known customer with an id, or a new name
 * without one. Only the new name is asked for a phone number. A member who already has a term sees
 * it summed up under his name.
 */
function MemberFields({ form: { fields, type, next } }: { form: TermForm }) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const [isChoosing, setChoosing] = useState(false)
  const { member, phone, cardCode } = fields
  // The current card code appears only as the placeholder of the card field. The field itself
  // stays empty until a code is typed or scanned, and that empty text is what the save receives.
  const standing = next?.current
  return (
    <>
      <ChoiceField
        label="المشترك"
        value={member.name}
        placeholder="اختر المشترك أو اكتب اسمه"
        reachable
        onOpen={() => setChoosing(true)}
      />
      {standing && (
        <View style={styles.standing}>
          <SubSummary view={standing} />
          <SubStateChip view={standing} />
        </View>
      )}
      {member.name !== '' && !member.id && (
        <PhoneField label="رقم هاتفه" value={phone} onChange={(text) => type({ phone: text })} />
      )}
      <Field label="رقم البطاقة" hint="يُمسح عند الباب، أو يُكتب في البحث.">
        <View style={styles.scanned}>
          <Input
            autoComplete="off"
            autoCorrect={false}
            spellCheck={false}
            maxLength={60}
            placeholder={standing?.sub.cardCode ?? 'اختياري'}
            value={cardCode}
            onChangeText={(code) => type({ cardCode: code })}
            style={[figureFieldStyle, styles.code]}
          />
          <ScanButton onCode={(code) => type({ cardCode: code })} />
        </View>
      </Field>
      {isChoosing && (
        <CustomerPicker
          initialQuery={member.id ? '' : member.name}
          decimals={decimals}
          symbol={symbol}
          onPick={({ name, customer }) => {
            // What was said of another member's term does not hold for this one.
            type({ member: { id: customer?.id, name }, startOn: undefined, autoBill: undefined })
            // The picker is mounted only while isChoosing holds, so closing removes it, and the
            // next opening begins with a fresh query: the new name typed before, or nothing when a
            // known customer is chosen.
            setChoosing(false)
          }}
          onClose={() => setChoosing(false)}
        />
      )}
    </>
  )
}

/**
 * Choosing a plan also empties the price, so the new plan's own price applies. Otherwise a sum
 * typed for the first plan would be charged for the second. The option in use is marked by the
 * derived plan, so a renewal shows the member's present plan before anything is tapped.
 */
function PlanFields({ form, plans }: { form: TermForm; plans: readonly MemberPlan[] }) {
  const written = useMoneyText()
  // This startOn is the derived day, not the field, so the picker shows the proposed start while
  // nothing has been picked. Picking a day fills the field, which from then on wins over the
  // proposal. The last day is hinted only when both plan and start are known.
  const { type, plan, startOn, endOn } = form
  return (
    <>
      <Field label="الخطة">
        <OptionRows
          value={plan?.id}
          options={plans.map(({ id, name, price, ...length }) => ({
            value: id,
            label: name,
            hint: `${planLength(length)} · ${written(price)}`,
          }))}
          onChange={(planId) => type({ planId, price: '' })}
        />
      </Field>
      <DayField
        future
        label="يبدأ في"
        hint={endOn && `آخر يوم فيه ${formatDayShort(endOn)}`}
        value={startOn}
        onChange={(day) => type({ startOn: day })}
      />
    </>
  )
}

/**
 * The plan's price shows as a placeholder while the field is empty, so leaving it alone sells at
 * that price. The renewal switch is drawn from the derived autoBill and so shows how things stand
 * before it is touched.
 */
function PaymentFields({ form, plan }: { form: TermForm; plan: MemberPlan }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // The 0 makes the check for the payment method work without a price. The method is asked only
  // when something is paid now: a price of 50 on account hides it, and so does a price of 0 paid
  // at once.
  const { fields, type, next, price = 0, mayBillItself, autoBill, tender } = form
  return (
    <>
      <Field label={`السعر (${symbol})`}>
        <NumericInput
          placeholder={toDecimalString(plan.price, decimals)}
          value={fields.price}
          onChangeText={(text) => type({ price: text })}
        />
      </Field>
      <Field label="الدفع">
        <Segmented options={PAYMENT} value={fields.isPaid} onChange={(isPaid) => type({ isPaid })} />
      </Field>
      {fields.isPaid && price > 0 && <TenderFields label="طريقة الدفع" tender={tender} />}
      {mayBillItself && (
        <View style={styles.flush}>
          <AutoBillToggle value={autoBill} onChange={(on) => type({ autoBill: on })} />
        </View>
      )}
      {next?.billedOn && (
        <Hint tone={c.warn}>
          {`اشتراكه يتجدد تلقائيًا، وفاتورته القادمة في ${formatDayShort(next.billedOn)}. هذا البيع مدة إضافية، وتُؤجَّل تلك الفاتورة إلى ما بعدها.`}
        </Hint>
      )}
    </>
  )
}

/**
 * The negative margin of `flush` works against the card's gap: 14 less 6 leaves 8 between the
 * switch and its neighbours. The zero minWidth lets the code input shrink beside the scan button.
 */
const styles = StyleSheet.create({
  page: { gap: 12, padding: 16, paddingTop: 4 },
  card: { gap: 14 },
  standing: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  scanned: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  code: { flex: 1, minWidth: 0 },
  flush: { marginHorizontal: -14, marginVertical: -6 },
})
