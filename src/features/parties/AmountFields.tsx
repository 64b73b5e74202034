import { type PropsWithChildren, useState } from 'react'

import { CURRENCIES, currencyInfo } from '@/core/money/currencies'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { Picker } from '@/ui/pickers/Picker'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { TypedAmountState } from './useTypedAmount'

type AmountFieldsProps = PropsWithChildren<{
  label: string
  hint?: string
  amount: TypedAmountState
  /** It may have been agreed in another currency. */
  mayBeForeign?: boolean
}>

const CURRENCY_OPTIONS = CURRENCIES.map(({ code, name }) => ({ value: code, label: name }))

/**
 * The amount of an entry on an account, and where it was agreed in another currency, what that cost. What helps to
 * fill it in stands right under it.
 */
export function AmountFields({ label, hint, amount, mayBeForeign = false, children }: AmountFieldsProps) {
  const homeSymbol = useSetting('currencySymbol')
  const [isAsked, setAsked] = useState(amount.isForeign)
  const offersCurrencies = isAsked || amount.isForeign
  const symbol = amount.isForeign ? currencyInfo(amount.currency).symbol : homeSymbol
  return (
    <>
      <Field label={`${label} (${symbol})`} hint={hint}>
        <NumericInput autoFocus placeholder="0" value={amount.typed} onChangeText={amount.setTyped} />
      </Field>
      {children}
      {mayBeForeign && !offersCurrencies && (
        <TextLink label="المبلغ بعملة أخرى" onPress={() => setAsked(true)} />
      )}
      {offersCurrencies && (
        <Picker
          label="العملة"
          value={amount.currency}
          options={CURRENCY_OPTIONS}
          onChange={amount.chooseCurrency}
        />
      )}
      {amount.isForeign && <RateField amount={amount} symbol={symbol} />}
    </>
  )
}

function RateField({ amount, symbol }: { amount: TypedAmountState; symbol: string }) {
  const { c } = useTheme()
  const written = useMoneyText()
  const { problem, rate, foreign, setRate } = amount
  return (
    <Field
      label={`سعر الصرف، دينار لكل ${symbol}`}
      hint={
        problem ? (
          <Hint tone={c.debt}>{problem}</Hint>
        ) : (
          foreign && `يُقيَّد في الحساب ${written(amount.amount)}.`
        )
      }
    >
      <NumericInput
        placeholder="0"
        value={rate}
        onChangeText={setRate}
        style={problem !== undefined && { borderColor: c.debt }}
      />
    </Field>
  )
}
