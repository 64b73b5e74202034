/*
 * A card that records what one unit of a currency is worth in the home currency from a given day
 * on. Currency and day are derived on each render from the owner's choice or a default, and the
 * typed text is parsed afresh each time to decide whether saving is possible. `useSubmit` runs the
 * save and supplies the busy state and the error shown above the button.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { savePfRate } from '@/books/personal/rates'
import { currencyOptions, pfCurrency } from '@/core/personal/currencies'
import { parseRate } from '@/core/personal/moneyText'
import type { IsoDay } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Card } from '@/ui/page/Card'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type NewRateProps = {
  /**
   * The currency in which rates are written. With LYD as home and USD picked, 9.85 means 9.85 LYD
   * for one USD.
   */
  home: string
  /** Those that have a rate. */
  currencies: readonly string[]
}

export function NewRate({ home, currencies }: NewRateProps) {
  const { c } = useTheme()
  const today = useCurrentDay()
  const [chosen, setChosen] = useState<string>()
  const [text, setText] = useState('')
  // Stays undefined until the owner picks a day.
  const [pickedDay, setOn] = useState<IsoDay>()
  // Derived instead of copied into state, so an untouched form moves on with `useCurrentDay` when
  // the day changes.
  const on = pickedDay ?? today
  const [note, setNote] = useState<string>()
  const { isBusy, error, submit } = useSubmit()
  // Falls back to the first of the list until one is chosen, so a list that arrives or changes
  // later is still followed.
  const currency = chosen ?? currencies[0]
  const { name, the } = pfCurrency(currency)
  // A falsy result, for text that gives no usable rate, disables the button.
  const rate = parseRate(text)

  const save = () =>
    submit(async () => {
      // Clears the last confirmation first, so it cannot stand beside the outcome of a new
      // attempt.
      setNote(undefined)
      // Repeats the button's condition, and narrows both values for the call below.
      if (!currency || !rate) return
      // Awaited before the field is emptied: if the save throws, the two lines below are skipped
      // and the typed rate stays for another try.
      await savePfRate({ currency, rate, on })
      // Only the text is reset. Currency and day remain, ready for a further rate.
      setText('')
      setNote(`حُفظ سعر ${the}.`)
    })

  return (
    <Card style={styles.card}>
      <SectionTitle>سعر جديد</SectionTitle>
      <Picker label="العملة" value={currency} options={currencyOptions(currencies)} onChange={setChosen} />
      {currency && (
        <Field
          label={`سعر ${the} ب${pfCurrency(home).the}`}
          hint={`كم ${pfCurrency(home).name} مقابل ${name} واحد.`}
        >
          <NumericInput placeholder="مثل: 9.85" value={text} onChangeText={setText} />
        </Field>
      )}
      <DayField label="يسري من" value={on} onChange={setOn} />
      <RefusalNote text={error} />
      {note && (
        <Text role="status" bold size={13} tone={c.paid}>
          {note}
        </Text>
      )}
      <Button busy={isBusy} disabled={!currency || !rate} onPress={save}>
        حفظ السعر
      </Button>
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12, borderRadius: 20 } })
