/** Takes the bill for a delivery: who ordered, where it goes, and what bringing it costs. Nobody pays yet. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { addressLine } from '@/core/food/addresses'
import type { RecordId } from '@/core/records/record'
import type { DeliveryForm, TillCart } from '@/core/till/cart'
import { formatMoneyWithSymbol, type MoneyAmount, parseMoney } from '@/core/values/money'
import { messageOf } from '@/features/till/messageOf'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Picker } from '@/ui/pickers/Picker'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Money } from '@/ui/text/Money'
import { Text } from '@/ui/text/Text'
import {
  type DeliveryBooks,
  type DeliveryDetails,
  detailsOf,
  formProblem,
  openedForm,
  withAddress,
  withPhone,
  withZone,
} from './deliveryForm'

type DeliveryFormProps = DeliveryBooks & {
  symbol: string
  bill: TillCart
  /** Keeps what is typed, for when the sheet is opened again. */
  onType: (form: DeliveryForm) => void
  /** What the customer pays at his door. One who is known may have prices of his own. */
  totalWith: (fee: MoneyAmount, customerId: RecordId | undefined) => MoneyAmount
  /** Fails with an error whose message is the Arabic sentence to show. */
  onSend: (details: DeliveryDetails) => Promise<void>
  /**
   * Goes to the sheet alone. A successful send does not call it here, so hiding the sheet
   * afterwards is up to whoever handles onSend.
   */
  onClose: () => void
}

const NO_ZONE = ''

export function DeliveryOrderSheet({
  visible,
  round,
  ...form
}: DeliveryFormProps & { visible: boolean; round: number }) {
  // Hiding the sheet unmounts the form and drops its state, and a new round does the same through
  // the key. What was typed survives only because onType handed it out, and openedForm reads it
  // back from the bill.
  return visible ? <OpenForm key={round} {...form} /> : null
}

/**
 * Holds the form as typed text and leaves the rules to deliveryForm: each edit makes a new form
 * with one of its helpers and passes it to change. Money is parsed only for the total in the
 * footer and on sending.
 */
function OpenForm(props: DeliveryFormProps) {
  const { customers, zones, decimals, symbol, bill, totalWith, onType, onSend, onClose } = props
  const books = { customers, zones, decimals }
  // Read from the bill once for each mount. Later changes of the bill, including those that onType
  // may cause, do not overwrite what is being typed.
  const [form, setForm] = useState(() => openedForm(bill, books))
  const { isBusy, error, setError, submit } = useSubmit(messageOf)
  // Every edit must come through here. With setForm alone the text would be lost on closing; with
  // onType alone the inputs would not show it.
  const change = (changed: DeliveryForm) => {
    setForm(changed)
    onType(changed)
  }
  // For fields that affect no other. Phone, address and zone changes use withPhone, withAddress
  // and withZone instead, because those may fill in more than one field.
  const type = (fields: Partial<DeliveryForm>) => change({ ...form, ...fields })
  // Looked up by id on each render, so the hint under the phone goes away as soon as withPhone
  // clears customerId. The list may be undefined, and then nobody is linked.
  const linked = customers?.find(({ id }) => id === form.customerId)
  // The address already in the field is left out, as are those without text, so each link offers a
  // real change. The text also serves as the key of its link.
  const otherAddresses = linked?.addresses?.filter(({ text }) => text && text !== form.address) ?? []

  // The fee in the footer's total is parsed and held at 0 or more just as detailsOf does it, so
  // the total shown rests on the same fee that is sent: "-2" counts as 0 in both.
  const send = () => {
    const problem = formProblem(form)
    // A problem is shown in place of sending, and onSend is not called. The details are built
    // inside the submitted function, from the form as it stood at the press.
    return problem ? setError(problem) : submit(() => onSend(detailsOf(form, decimals)))
  }

  return (
    <EditSheet
      title="طلب توصيل"
      busy={isBusy}
      isTyped={false}
      onClose={onClose}
      footer={
        <>
          <View style={styles.total}>
            <Text grow>الإجمالي عند الاستلام</Text>
            <Money
              value={totalWith(Math.max(0, parseMoney(form.fee, decimals)), form.customerId)}
              decimals={decimals}
              symbol={symbol}
              size={22}
            />
          </View>
          <RefusalNote text={error} />
          <Button busy={isBusy} onPress={send}>
            أرسل الطلب للمطبخ
          </Button>
        </>
      }
    >
      <Field label="الهاتف" hint={linked ? `زبون مسجَّل: ${linked.name}` : undefined}>
        <Input
          autoFocus={!form.phone}
          keyboardType="phone-pad"
          placeholder="091 234 5678"
          value={form.phone}
          onChangeText={(text) => change(withPhone(form, text, books))}
        />
      </Field>
      <Field label="اسم الزبون">
        <Input value={form.name} onChangeText={(name) => type({ name })} />
      </Field>
      <Field label="العنوان">
        <Input
          placeholder="الشارع والبيت"
          value={form.address}
          onChangeText={(address) => type({ address })}
        />
      </Field>
      {otherAddresses.map((address) => (
        <TextLink
          key={address.text}
          icon="history"
          label={addressLine(address)}
          onPress={() => change(withAddress(form, address, books))}
        />
      ))}
      <Field label="أقرب معلم (اختياري)">
        <Input
          placeholder="مثال: خلف المسجد"
          value={form.landmark}
          onChangeText={(landmark) => type({ landmark })}
        />
      </Field>
      {zones.length > 0 && (
        <Picker
          label="المنطقة"
          placeholder="اختر المنطقة"
          value={form.zoneId}
          options={[
            ...zones.map(({ id, name, fee }) => ({
              value: id,
              label: name,
              detail: formatMoneyWithSymbol(fee, decimals, symbol),
            })),
            { value: NO_ZONE, label: 'بلا منطقة' },
          ]}
          onChange={(zoneId) => change(withZone(form, zoneId || undefined, books))}
        />
      )}
      <Field label={`رسوم التوصيل (${symbol})`}>
        <NumericInput placeholder="0" value={form.fee} onChangeText={(fee) => type({ fee })} />
      </Field>
      <Field label="ملاحظة (اختياري)">
        <Input
          placeholder="مثال: اتصل قبل الوصول"
          value={form.note}
          onChangeText={(note) => type({ note })}
        />
      </Field>
    </EditSheet>
  )
}

const styles = StyleSheet.create({ total: { flexDirection: 'row', alignItems: 'center', gap: 12 } })
