/*
 * Renders the optional fields of an invoice form, with a button for each one that is not in use
 * yet. A field appears if it held text when the form opened or if its button was pressed since.
 * The controls read and write the held form themselves, so this component tracks just which of
 * them are visible. The right to give discounts decides whether a discount is offered and whether
 * it can be edited.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { LIMITS } from '@/core/sales/formChoices'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { OfferButton } from '@/ui/controls/OfferButton'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useFormField, useHeldForm } from './heldForm'
import { TAX_LABEL, TaxField } from './TaxField'

/**
 * The names double as keys of the form, and the order here is the order on screen. The controls
 * are function declarations further down; as constants they could not be used yet when this table
 * is built.
 */
const EXTRAS = [
  { name: 'discountText', label: 'خصم', Control: DiscountField },
  { name: 'taxText', label: TAX_LABEL, Control: SaleTax },
  { name: 'notes', label: 'ملاحظة', Control: NotesField },
] as const

type ExtraName = (typeof EXTRAS)[number]['name']

type ControlProps = { autoFocus: boolean }

/** Discount, tax and notes. Most sales have none, so each is a button until it is wanted, and the form stays short. */
export function Extras() {
  const held = useHeldForm()
  const { giveDiscounts } = useCapabilities()
  // Taken once, on the first render. If it followed the form, emptying a field in order to retype
  // it would remove the field under the user's fingers.
  const [filled] = useState(() => EXTRAS.map(({ name }) => name).filter((name) => held.get()[name] !== ''))
  const [added, setAdded] = useState<readonly ExtraName[]>([])
  const isShown = ({ name }: { name: ExtraName }) => filled.includes(name) || added.includes(name)
  // Without the right to give discounts the button is withheld, yet a discount already on the form
  // stays visible, because isShown does not ask for the right.
  const offered = EXTRAS.filter(
    (extra) => !isShown(extra) && (giveDiscounts || extra.name !== 'discountText'),
  )

  // Focus goes to a field that was added by its button, not to one that was filled from the start,
  // so opening an old invoice does not raise the keyboard.
  return (
    <>
      {EXTRAS.filter(isShown).map(({ name, Control }) => (
        <Control key={name} autoFocus={added.includes(name)} />
      ))}
      {offered.length > 0 && (
        <View style={styles.row}>
          {offered.map(({ name, label }) => (
            <OfferButton key={name} onPress={() => setAdded([...added, name])}>
              {label}
            </OfferButton>
          ))}
        </View>
      )}
    </>
  )
}

function DiscountField({ autoFocus }: ControlProps) {
  const { giveDiscounts } = useCapabilities()
  const symbol = useSetting('currencySymbol')
  const [text, setText] = useFormField('discountText')
  const [mode, setMode] = useFormField('discountMode')
  const unit = mode === 'percent' ? '%' : symbol
  // Without the right, the choice between amount and percent is hidden and the input is read-only.
  // The label then has to carry the unit, or 10 could be read either way.
  return (
    <Field label={giveDiscounts ? 'الخصم' : `الخصم ${unit}`}>
      <View style={styles.row}>
        <NumericInput
          autoFocus={autoFocus}
          readOnly={!giveDiscounts}
          placeholder="0"
          value={text}
          onChangeText={setText}
          style={styles.half}
        />
        {giveDiscounts && (
          <View style={styles.half}>
            <Segmented options={DISCOUNT_MODES} value={mode} onChange={setMode} />
          </View>
        )}
      </View>
    </Field>
  )
}

const DISCOUNT_MODES = [
  { value: 'amount', label: 'مبلغ' },
  { value: 'percent', label: 'نسبة %' },
] as const

function SaleTax({ autoFocus }: ControlProps) {
  const [text, setText] = useFormField('taxText')
  return <TaxField autoFocus={autoFocus} text={text} onChange={setText} />
}

function NotesField({ autoFocus }: ControlProps) {
  const [notes, setNotes] = useFormField('notes')
  return (
    <Field label="ملاحظات">
      <Input autoFocus={autoFocus} multiline maxLength={LIMITS.note} value={notes} onChangeText={setNotes} />
    </Field>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  half: { flex: 1 },
})
