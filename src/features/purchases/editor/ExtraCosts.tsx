/*
 * Edits the bill's list of extra costs as the form holds it: a card for each row, and under the
 * cards a button for each suggested name that appends another. The list is the form's extras field
 * and is replaced as a whole on every change; a card gets its row and callbacks and keeps no copy
 * of its own. Where the bill is not in the home currency, a card also asks in which of the two its
 * amount was paid, from choices that other code can import too.
 */
import { StyleSheet, View } from 'react-native'

import { currencyInfo, HOME_CURRENCY, isHome } from '@/core/money/currencies'
import { newId } from '@/core/records/record'
import { IconButton } from '@/ui/controls/IconButton'
import { OfferButton } from '@/ui/controls/OfferButton'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useFormField, useFormValue } from './heldForm'
import type { ExtraRow } from './purchaseForm'

/**
 * Only suggestions: the text becomes the label of the new row and can be typed over there. It is
 * also the React key of its button, so no two entries may be the same.
 */
const OFFERED = ['شحن', 'جمارك', 'مصاريف']

/** Carriage, customs and the like: paid to others, and part of what the goods cost. */
export function ExtraCosts() {
  const [extras, setExtras] = useFormField('extras')
  // Matches by key and not by label, for labels may repeat: pressing one button twice gives two
  // rows of one name.
  const change = (changed: ExtraRow) =>
    setExtras(extras.map((extra) => (extra.key === changed.key ? changed : extra)))
  // The empty amount is also what makes the new card's amount field take the focus when it is
  // first drawn.
  const add = (label: string) => setExtras([...extras, { key: newId(), label, amount: '', inHome: true }])

  return (
    <Field label="مصاريف الوصول" hint="تُوزَّع على الأصناف، وتدخل في تكلفتها.">
      {extras.map((extra) => (
        <ExtraCard
          key={extra.key}
          extra={extra}
          onChange={change}
          onRemove={() => setExtras(extras.filter(({ key }) => key !== extra.key))}
        />
      ))}
      <View style={styles.row}>
        {OFFERED.map((label) => (
          <OfferButton key={label} onPress={() => add(label)}>
            {label}
          </OfferButton>
        ))}
      </View>
    </Field>
  )
}

type ExtraCardProps = { extra: ExtraRow; onChange: (extra: ExtraRow) => void; onRemove: () => void }

function ExtraCard({ extra, onChange, onRemove }: ExtraCardProps) {
  const { c } = useTheme()
  const { label, amount, inHome } = extra
  const currency = useFormValue((form) => form.currency)
  // Completes the spoken labels of the amount field and the remove button; a label of blanks alone
  // falls back to the general word.
  const name = label.trim() || 'المصروف'
  return (
    <Card style={styles.card}>
      <View style={styles.row}>
        <Input
          aria-label="اسم المصروف"
          placeholder="اسم المصروف"
          flow={false}
          maxLength={60}
          value={label}
          onChangeText={(text) => onChange({ ...extra, label: text })}
          style={styles.half}
        />
        <NumericInput
          aria-label={`مبلغ ${name}`}
          placeholder="0"
          autoFocus={amount === ''}
          value={amount}
          onChangeText={(text) => onChange({ ...extra, amount: text })}
          style={styles.half}
        />
        <IconButton label={`أزل ${name}`} onPress={onRemove}>
          <LineIcon name="close" size={16} color={c.inkSoft} />
        </IconButton>
      </View>
      {!isHome(currency) && (
        <Segmented
          options={currencyChoices(currency)}
          value={inHome}
          onChange={(next) => onChange({ ...extra, inHome: next })}
        />
      )}
    </Card>
  )
}

/** For an amount that may have been paid in the bill's currency or in dinars. */
export function currencyChoices(currency: string) {
  // The values are what goes into inHome: true for the home currency, false for that of the bill.
  return [
    { value: true, label: currencyInfo(HOME_CURRENCY).name },
    { value: false, label: currencyInfo(currency).name },
  ]
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  card: { padding: 10, gap: 8 },
  half: { flex: 1 },
})
