import type { PropsWithChildren } from 'react'

import { CURRENCIES, currencyInfo, isHome } from '@/core/money/currencies'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { OptionSheet, type PickerOption } from '@/ui/pickers/OptionSheet'
import { Picker } from '@/ui/pickers/Picker'
import { useChoiceSheet } from '@/ui/pickers/useChoiceSheet'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { SlippedRate } from './SlippedRate'
import type { TypedAmountState } from './useTypedAmount'

type AmountFieldsProps = PropsWithChildren<{
  label: string
  hint?: string
  amount: TypedAmountState
  /** A minus may be typed, and means the other side. */
  signed?: boolean
  /** It may have been agreed in another currency. */
  mayBeForeign?: boolean
  /** The one that is meant by another currency. Without it they are all offered. */
  usualForeign?: string
}>

const CURRENCY_OPTIONS = CURRENCIES.map(({ code, name }) => ({ value: code, label: name }))

const FOREIGN_OPTIONS = CURRENCY_OPTIONS.filter(({ value }) => !isHome(value))

/**
 * The amount of an entry on an account, and where it was agreed in another currency, what that cost. What helps to
 * fill it in stands right under it.
 */
export function AmountFields(props: AmountFieldsProps) {
  const { label, hint, amount, signed, mayBeForeign = false, usualForeign, children } = props
  const homeSymbol = useSetting('currencySymbol')
  const symbol = amount.isForeign ? currencyInfo(amount.currency).symbol : homeSymbol
  return (
    <>
      <Field label={`${label} (${symbol})`} hint={hint}>
        <NumericInput
          autoFocus
          signed={signed}
          placeholder="0"
          value={amount.typed}
          onChangeText={amount.setTyped}
        />
      </Field>
      {children}
      {mayBeForeign && <OtherCurrency amount={amount} usual={usualForeign} />}
      {amount.isForeign && (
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

/** One press never leaves the amount in dinars: it takes the usual currency, or asks which. */
function OtherCurrency({ amount, usual }: { amount: TypedAmountState; usual: string | undefined }) {
  const { isOpen, box, finish, dismiss } = useChoiceSheet(false)
  const choose = ({ value }: PickerOption) => {
    amount.chooseCurrency(value)
    finish()
  }
  return (
    <>
      {!amount.isForeign && (
        <TextLink
          label="المبلغ بعملة أخرى"
          onPress={usual ? () => amount.chooseCurrency(usual) : box.onPress}
        />
      )}
      <OptionSheet
        visible={isOpen}
        title="العملة"
        options={FOREIGN_OPTIONS}
        chosen={undefined}
        onChoose={choose}
        onClose={dismiss}
      />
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
          foreign && (
            <>
              <Hint>{`يُقيَّد في الحساب ${written(amount.amount)}.`}</Hint>
              <SlippedRate currency={amount.currency} rate={foreign.rate} />
            </>
          )
        )
      }
    >
      <NumericInput
        ungrouped
        placeholder="0"
        value={rate}
        onChangeText={setRate}
        style={problem !== undefined && { borderColor: c.debt }}
      />
    </Field>
  )
}
