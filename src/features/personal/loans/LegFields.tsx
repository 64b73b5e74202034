/*
 * Draws the parts of a new loan, each an amount with an account, and the picker of the currency
 * the loan is counted in. The rows come from money.legs, the counted form of the parts, while
 * edits are applied to form.legs, and the leg's id joins the two. Nothing is kept here: each edit
 * sends changed fields up through change, and the parent passes the result down again.
 */
import { StyleSheet, View } from 'react-native'

import { currencyOptions, pfCurrency } from '@/core/personal/currencies'
import type { LoanSide } from '@/core/personal/loans'
import { NO_ACCOUNT, useAccountOptions } from '@/features/personal/pieces/options'
import { usePersonalCurrencies } from '@/store/views/personal'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import type { PickerOption } from '@/ui/pickers/OptionSheet'
import { Picker } from '@/ui/pickers/Picker'
import { type CountedLeg, emptyLeg, type LoanForm, type LoanMoney, withLeg } from './newLoanForm'
import { LOAN_WORDS } from './sideWords'

type LegFieldsProps = {
  side: LoanSide
  form: LoanForm
  money: LoanMoney
  change: (fields: Partial<LoanForm>) => void
}

/** How much, and through which accounts. Most loans are of one. */
export function LegFields({ side, form, money, change }: LegFieldsProps) {
  const accounts = useAccountOptions()
  // An account serves one part at a time. With accounts A, B and C and parts on A and B, the first
  // part is offered A and C, and the second B and C.
  const used = new Set(form.legs.map(({ accountId }) => accountId))
  // Once no account is free the link for another part goes away, so a new part starts on an
  // account that no other part uses.
  const isLeft = accounts.some(({ value }) => !used.has(value))
  return (
    <>
      {money.legs.map((leg, index) => (
        <Leg
          key={leg.id}
          side={side}
          leg={leg}
          isFirst={index === 0}
          isKnown={form.person !== ''}
          accounts={accounts.filter(({ value }) => value === leg.accountId || !used.has(value))}
          onChange={(fields) => change(withLeg(form, leg.id, fields))}
          onRemove={() => change({ legs: form.legs.filter(({ id }) => id !== leg.id) })}
        />
      ))}
      {isLeft && (
        <TextLink
          label={side === 'lent' ? 'وجزء من حساب آخر' : 'وجزء إلى حساب آخر'}
          onPress={() =>
            change({ legs: [...form.legs, emptyLeg(accounts.find(({ value }) => !used.has(value))?.value)] })
          }
        />
      )}
    </>
  )
}

type LegProps = {
  side: LoanSide
  leg: CountedLeg
  /**
   * The first part has the large input and no link to remove it, so removing the others leaves
   * one.
   */
  isFirst: boolean
  /**
   * True once a person is filled in; until then the amount does not ask for the focus.
   */
  isKnown: boolean
  /**
   * Already narrowed to this part's own account and the free ones. NO_ACCOUNT is added at the
   * picker, after that filter, so several parts may choose it.
   */
  accounts: readonly PickerOption[]
  onChange: (fields: Partial<CountedLeg>) => void
  onRemove: () => void
}

function Leg({ side, leg, isFirst, isKnown, accounts, onChange, onRemove }: LegProps) {
  const mayFocus = useArrivalFocus()
  const { name } = pfCurrency(leg.money.currency)
  return (
    <View style={styles.leg}>
      <Field label={`المبلغ (${name})`}>
        <NumericInput
          autoFocus={isFirst && isKnown && mayFocus}
          placeholder="0"
          value={leg.amount}
          onChangeText={(amount) => onChange({ amount })}
          style={isFirst && styles.amount}
        />
      </Field>
      <Picker
        label={LOAN_WORDS[side].account}
        value={leg.accountId}
        options={[...accounts, NO_ACCOUNT]}
        showLeading
        onChange={(accountId) => onChange({ accountId })}
      />
      {!isFirst && <TextLink tone="debt" label="احذف هذا السطر" onPress={onRemove} />}
    </View>
  )
}

type LoanCurrencyProps = { value: string; onChange: (currency: string) => void }

export function LoanCurrency({ value, onChange }: LoanCurrencyProps) {
  const { currencies } = usePersonalCurrencies()
  // The chosen currency is added when the user's list lacks it, so that the picker can still show
  // its value: a list of USD and EUR with the value GBP offers all three.
  const offered = currencies.includes(value) ? currencies : [...currencies, value]
  return (
    <Picker
      label="بأي عملة تُحسب السلفة؟"
      hint="بها يُحسب ما بقي، مهما تغيّر سعر الصرف."
      value={value}
      options={currencyOptions(offered)}
      onChange={onChange}
    />
  )
}

const styles = StyleSheet.create({ leg: { gap: 14 }, amount: { minHeight: 58, fontSize: 28 } })
