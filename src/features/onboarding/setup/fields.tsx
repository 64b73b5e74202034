/** The fields of the four steps of the first setup. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { leftToRight } from '@/core/values/arabicText'
import { parseQty } from '@/core/values/typedNumbers'
import { Choice } from '@/features/onboarding/Choice'
import { useSettings, useWords } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { font } from '@/ui/theme/tokens'
import {
  type ChoiceRow,
  HOME_CURRENCIES,
  type OnboardingAnswers,
  optionalMethods,
  PAPER_CHOICES,
  SALES_CHOICES,
} from './answers'

/**
 * `answers` is the whole state, while `answer` takes just the fields that change and leaves the
 * others as they are.
 */
type FieldsProps = { answers: OnboardingAnswers; answer: (change: Partial<OnboardingAnswers>) => void }

/**
 * The picker hands back the symbol alone, and `pickCurrency` finds the rest of the row by it.
 */
const CURRENCY_OPTIONS = HOME_CURRENCIES.map(({ symbol, name }) => ({
  value: symbol,
  label: name,
  detail: symbol,
}))

/**
 * The text is passed on exactly as typed. Trimming here would swallow the space between two words
 * as he types it; `onboardingPatch` cleans the name and the phone when saving.
 */
export function StoreFields({ answers, answer }: FieldsProps) {
  const { placeName, placeNameExample } = useWords()
  return (
    <Card style={styles.card}>
      <Field label={placeName}>
        <Input
          autoFocus
          placeholder={placeNameExample}
          value={answers.merchantName}
          onChangeText={(merchantName) => answer({ merchantName })}
        />
      </Field>
      <Field label="رقم الهاتف" hint="ليتواصل معك الزبون. اختياري.">
        <Input
          keyboardType="phone-pad"
          placeholder="09xxxxxxxx"
          value={answers.merchantPhone ?? ''}
          onChangeText={(merchantPhone) => answer({ merchantPhone })}
          style={styles.figures}
        />
      </Field>
    </Card>
  )
}

/**
 * The two questions are independent: the way of selling decides the debt reminders, the switch
 * only the low-stock notice.
 */
export function SalesFields({ answers, answer }: FieldsProps) {
  return (
    <>
      <Choices
        label="طريقة البيع"
        rows={SALES_CHOICES}
        chosen={answers.sales}
        onChoose={(sales) => answer({ sales })}
      />
      <Group>
        <Toggle
          label="تبيع بضاعة من مخزون"
          hint="نُنبّهك حين يقارب صنف على النفاد"
          value={answers.stock}
          onChange={(stock) => answer({ stock })}
        />
      </Group>
    </>
  )
}

/**
 * The choice is only an answer until the last step saves it, like all the others.
 */
export function PaperFields({ answers, answer }: FieldsProps) {
  return (
    <Choices
      label="الورق"
      rows={PAPER_CHOICES}
      chosen={answers.paper}
      onChoose={(paper) => answer({ paper })}
    />
  )
}

/**
 * The number is held twice: as text for the input and as a number in the answers. Showing the
 * number itself would rewrite the text under his fingers.
 */
export function MoneyFields({ answers, answer }: FieldsProps) {
  // 0 and NaN give an empty field, so the placeholder shows. The step is mounted anew when he
  // returns to it, and the text is then rebuilt from the answer.
  const [firstNumber, setFirstNumber] = useState(String(answers.nextNumber || ''))
  const typeFirstNumber = (text: string) => {
    setFirstNumber(text)
    // Arabic digits are read too: ١٠٥٠ gives 1050. A result out of range may stand here, since
    // `onboardingPatch` limits it on saving.
    answer({ nextNumber: parseQty(text) })
  }
  const pickCurrency = (picked: string) => {
    // Symbol and decimals must change together: going from the dollar to the Libyan dinar takes
    // the decimals from 2 to 3. A symbol that is not in the list changes nothing.
    const currency = HOME_CURRENCIES.find(({ symbol }) => symbol === picked)
    if (currency) answer({ currencySymbol: currency.symbol, decimals: currency.decimals })
  }

  return (
    <>
      <Card style={styles.card}>
        <Picker
          label="العملة"
          value={answers.currencySymbol}
          options={CURRENCY_OPTIONS}
          onChange={pickCurrency}
        />
        <View style={styles.pair}>
          <View style={styles.half}>
            <Field label="رقم أول فاتورة" hint="إن كان لديك دفتر، أكمل من رقمه.">
              <NumericInput placeholder="1" value={firstNumber} onChangeText={typeFirstNumber} />
            </Field>
          </View>
          <View style={styles.half}>
            <Field label="بادئة الرقم" hint={`اختيارية، مثل ${leftToRight('INV-')}`}>
              <Input
                autoCapitalize="characters"
                autoCorrect={false}
                value={answers.numberPrefix}
                onChangeText={(numberPrefix) => answer({ numberPrefix })}
                style={styles.leftToRight}
              />
            </Field>
          </View>
        </View>
      </Card>
      <AcceptedMethods answers={answers} answer={answer} />
    </>
  )
}

/**
 * Which methods exist comes from the stored settings, and which are on comes from the answers. A
 * switch therefore moves at once, though nothing is saved yet.
 */
function AcceptedMethods({ answers: { methods }, answer }: FieldsProps) {
  const offered = optionalMethods(useSettings())
  const accepted = new Set(methods)
  // Where cash is the only method to speak of, the heading would stand over an empty group.
  if (offered.length === 0) return null
  // Switching on appends the id and switching off removes it. Their order does not matter, as
  // `salesPatch` only asks whether an id is among them. Ids without a switch here, such as cash,
  // stay in the list untouched.
  return (
    <View style={styles.list}>
      <Muted size={12}>طرق الدفع التي تقبلها. النقد دائمًا.</Muted>
      <Group>
        {offered.map(({ id, label }, index) => (
          <Toggle
            key={id}
            label={label}
            divided={index > 0}
            value={accepted.has(id)}
            onChange={(isOn) =>
              answer({ methods: isOn ? [...methods, id] : methods.filter((other) => other !== id) })
            }
          />
        ))}
      </Group>
    </View>
  )
}

/**
 * One type for value, rows and callback, so a list of papers cannot be paired with a way of
 * selling.
 */
type ChoicesProps<Value> = {
  label: string
  rows: readonly ChoiceRow<Value>[]
  chosen: Value
  onChoose: (value: Value) => void
}

/**
 * Values must be strings because they also serve as React keys, and so must differ within a list.
 * The label and detail of a row go on to `Choice`, and the group carries the name that a screen
 * reader needs.
 */
function Choices<Value extends string>({ label, rows, chosen, onChoose }: ChoicesProps<Value>) {
  return (
    <View role="radiogroup" aria-label={label} style={styles.list}>
      {rows.map(({ value, ...words }) => (
        <Choice key={value} {...words} selected={value === chosen} onPress={() => onChoose(value)} />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  list: { gap: 8 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  figures: { fontFamily: font.figure },
  leftToRight: { writingDirection: 'ltr' },
})
