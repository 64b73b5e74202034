/*
 * Draws one rate field for each currency pair it is given. The text shown comes with the pair, and
 * an edit goes up as the set of typed rates that withRate makes, so nothing is kept here.
 */
import { formatRate } from '@/core/personal/moneyText'
import { transferRateLabel } from '@/core/personal/transfers'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { type PairRate, type TypedRates, withRate } from './typedRates'

type RateFieldsProps = {
  rates: readonly PairRate[]
  typed: TypedRates
  home: string
  onChange: (typed: TypedRates) => void
}

export function RateFields({ rates, typed, home, onChange }: RateFieldsProps) {
  return rates.map((pair) => {
    const { from, to, text, last, isTyped } = pair
    // An earlier rate counts as a proposal until the user types; from then on the hint asks for
    // the actual rate.
    const isProposed = last !== null && !isTyped
    return (
      <Field
        key={`${from} ${to}`}
        label={transferRateLabel(from, to, home)}
        hint={
          isProposed
            ? `آخر سعر: ${formatRate(last)}. غيّره إن تغيّر.`
            : 'اكتب السعر الذي تم به. لا يُجلب من أي مكان.'
        }
      >
        <NumericInput
          placeholder="سعر الصرف"
          value={text}
          onChangeText={(rate) => onChange(withRate(typed, pair, rate))}
        />
      </Field>
    )
  })
}
