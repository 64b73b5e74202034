/*
 * Draws the part of the record form that deals with accounts, the day, the currency and the rate.
 * All of it reads from one editing object: form holds what was typed or chosen, and money holds
 * what is worked out from it. The fields keep no state of their own; they answer input by calling
 * change or chooseAccount, and the next render shows the outcome. Which fields appear depends on
 * the kind of record, on whether an account is chosen and on whether a rate is needed.
 */
import { StyleSheet, View } from 'react-native'

import { currencyOptions, pfCurrency } from '@/core/personal/currencies'
import { pfField } from '@/core/personal/moneyText'
import { DEBT_KINDS, INFLOW } from '@/core/personal/transactions'
import { transferRateLabel } from '@/core/personal/transfers'
import { NO_ACCOUNT, useAccountOptions } from '@/features/personal/pieces/options'
import { usePersonalCurrencies } from '@/store/views/personal'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { rateText, restPayers, withTarget } from './recordForm'
import type { RecordEditing } from './useRecordForm'

type EditingProps = { editing: RecordEditing }

/** Where the money was and went, on which day, and at which rate. */
export function AccountFields({ editing }: EditingProps) {
  const { form, change } = editing
  const isTransfer = form.kind === 'transfer'
  // Built once and placed in one of two spots: beside the account for most kinds, or below the
  // rate for a transfer, whose second account takes the place beside the first.
  const day = <DayField label="التاريخ" value={form.on} onChange={(on) => change({ on })} />
  return (
    <>
      <View style={styles.pair}>
        <View style={styles.wide}>
          <PaidFrom editing={editing} />
        </View>
        <View style={styles.half}>{isTransfer ? <PaidInto editing={editing} /> : day}</View>
      </View>
      {!form.accountId && DEBT_KINDS.has(form.kind) && <DebtCurrency editing={editing} />}
      <RateFields editing={editing} />
      {isTransfer && day}
    </>
  )
}

/**
 * Offers the account the money left or, for the kinds in INFLOW, the one it reached; only the
 * label differs, and both are stored in accountId.
 */
function PaidFrom({ editing }: EditingProps) {
  const { subject, form, chooseAccount, books } = editing
  const options = useAccountOptions({ keep: subject.saved?.accountId ?? form.accountId })
  // Without a result from restPayers there is no restriction and all options stay.
  const payers = restPayers(subject, books.accounts)
  // The restriction is applied before NO_ACCOUNT is added, so the debt kinds can always be left
  // without an account.
  const offered = payers ? options.filter(({ value }) => payers.has(value)) : options
  const label = form.kind === 'transfer' ? 'من حساب' : 'الحساب'
  return (
    <Picker
      label={INFLOW.has(form.kind) ? 'إلى حساب' : label}
      value={form.accountId}
      options={DEBT_KINDS.has(form.kind) ? [...offered, NO_ACCOUNT] : offered}
      onChange={chooseAccount}
    />
  )
}

/**
 * The source account is passed as except, since a transfer needs two different ones. An empty
 * toAccountId is turned into undefined for the picker, and a choice goes through withTarget
 * instead of being written to the form directly.
 */
function PaidInto({ editing: { subject, form, change } }: EditingProps) {
  const options = useAccountOptions({
    except: form.accountId,
    keep: subject.saved?.toAccountId ?? form.toAccountId,
  })
  return (
    <Picker
      label="إلى حساب"
      value={form.toAccountId || undefined}
      options={options}
      onChange={(toAccountId) => change(withTarget(form, toAccountId))}
    />
  )
}

/**
 * Shown only for a debt without an account, where no account can tell the currency. Choosing the
 * same currency again is ignored, because a change also clears the rate, which belongs to the
 * former currency.
 */
function DebtCurrency({ editing: { form, change } }: EditingProps) {
  const { currencies } = usePersonalCurrencies()
  return (
    <Picker
      label="العملة"
      value={form.currency}
      options={currencyOptions(currencies)}
      onChange={(currency) => currency !== form.currency && change({ currency, rate: undefined })}
    />
  )
}

const rateOfItsDay = (home: string) => `السعر ب${pfCurrency(home).the}، عملتك الأساسية يومها`

/**
 * For a transfer the rate stands between the currencies of the two accounts; for other kinds it is
 * against the home currency.
 */
function RateFields({ editing }: EditingProps) {
  const { form, change, money, books } = editing
  const { home } = books.rates
  // This toAmount is the worked-out one and serves as a placeholder, while form.toAmount is the
  // text typed by the user. Typing a rate empties that text, so the placeholder shows again and an
  // old amount can't stand against a new rate.
  const { currency, toCurrency, needsRate, isRateProposed, formerHome, toAmount } = money
  // With no rate needed, the field for the arriving amount is left out too.
  if (!needsRate) return null
  const isTransfer = form.kind === 'transfer'
  return (
    <View style={styles.pair}>
      <View style={styles.half}>
        <Field
          label={transferRateLabel(currency, isTransfer ? toCurrency : home, home)}
          hint={formerHome ? rateOfItsDay(formerHome) : isRateProposed && 'آخر سعر استعملته'}
        >
          <NumericInput
            placeholder="0"
            value={rateText(form, money)}
            onChangeText={(rate) => change({ rate, toAmount: '' })}
          />
        </Field>
      </View>
      {isTransfer && (
        <View style={styles.half}>
          <Field label="المبلغ الواصل">
            <NumericInput
              placeholder={pfField(toAmount, toCurrency) || '0'}
              value={form.toAmount}
              onChangeText={(text) => change({ toAmount: text })}
            />
          </Field>
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  wide: { flex: 1 },
})
