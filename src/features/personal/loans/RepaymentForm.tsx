/*
 * Records money paid back on loans: who paid, through which account, how much, at which rates and
 * for which loans. From the typed fields and the books, repaymentOf works out the candidates, the
 * chosen loans, the plan and any problem on each render. The inner components draw that result and
 * send edits back through change, which starts the round again. Saving passes on the same result,
 * so the split that is stored starts from the one on the screen.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { repayPfLoans } from '@/books/personal/loans'
import { pfCurrency } from '@/core/personal/currencies'
import { personKey } from '@/core/personal/debts'
import type { LoanSide, PersonalLoan } from '@/core/personal/loans'
import { pfMoneyText } from '@/core/personal/moneyText'
import { useAccountOptions } from '@/features/personal/pieces/options'
import { SpaceForm } from '@/features/personal/pieces/SpaceForm'
import { isBegun, type LoanStart } from '@/features/personal/rowActions/openRecord'
import { useCurrentDay } from '@/store/views/currentDay'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { Card } from '@/ui/page/Card'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { LoanChoices } from './LoanChoices'
import { RateFields } from './RateFields'
import {
  peopleWithLoans,
  type RepayBooks,
  type RepayForm,
  type Repayment,
  repayFormOf,
  repayInputOf,
  repaymentOf,
  tickedAfter,
  wholeText,
} from './repayForm'
import { REPAY_WORDS } from './sideWords'

type RepaymentFormProps = {
  side: LoanSide
  start: LoanStart
  loan: PersonalLoan | undefined
  books: RepayBooks
}

export function RepaymentForm({ side, start, loan, books: current }: RepaymentFormProps) {
  const today = useCurrentDay()
  // The form is named by the loan's id when it was opened for one loan, and otherwise by the
  // person it started with.
  const {
    fields: form,
    type: change,
    isTyped,
  } = useTypedFields(
    () => repayFormOf({ ...start, loan }, current, today),
    `personal repayment ${side} ${loan?.id ?? start.person}`,
  )
  // What is being saved changes the loans under the form, which shows until it has gone what it is about.
  const [held, setHeld] = useState<RepayBooks>()
  // Outside a save this is the live books. After a successful save the held ones stay in use until
  // the form is gone; only a failure lets go of them.
  const books = held ?? current
  // Has to be given the same books as WhoPaid below; mixing held and live ones could list a person
  // whose loans are no longer among the candidates.
  const repayment = repaymentOf(form, side, books)
  const { amount, chosen, candidates, problem } = repayment
  const { isBusy, error, submit } = useSubmit()
  // A form opened with values already begun asks before it is left, even if nothing has been typed
  // since.
  const leave = useLeaveQuestion(isTyped || isBegun(start))

  const save = () =>
    submit(async () => {
      // Set before the write starts, so that a change of the loans during the write already finds
      // the snapshot in place.
      setHeld(books)
      try {
        // Takes the repayment worked out in the render whose button was pressed, so later changes
        // of the books do not alter what is sent.
        await repayPfLoans(repayInputOf(form, side, repayment))
      } catch (failure) {
        // Back to the live books, so that the next try is worked out from the loans as they then
        // stand.
        setHeld(undefined)
        // Passed on so that submit learns of the failure and can show it; swallowed here, it would
        // let the form close as if the money had been recorded.
        throw failure
      }
      leave(() => goBack('/personal/debts'))
    })

  const words = REPAY_WORDS[side]
  // Saving is held back by an amount of zero or less, by a problem in the plan, or by having no
  // loan chosen. The error of a failed save takes precedence over the problem found while typing.
  return (
    <SpaceForm
      title={words.title}
      subtitle={words.subtitle}
      action="سجّل"
      busy={isBusy}
      incomplete={amount <= 0 || problem !== null || chosen.length === 0}
      // Nobody is asked to choose among loans before he sees any: first he says who pays.
      error={error ?? (candidates.length > 0 ? problem : undefined)}
      onSave={save}
      more={
        <>
          {candidates.length > 0 && (
            <LoanChoices
              repayment={repayment}
              onPress={(id) => change({ ticked: tickedAfter(id, form, candidates) })}
            />
          )}
          {candidates.length === 0 && form.person !== '' && <Muted>{words.nothingOpen}</Muted>}
          <Card style={styles.card}>
            <DayField label="متى؟" value={form.on} onChange={(on) => change({ on })} />
            <Field label="ملاحظة">
              <Input
                multiline
                placeholder="اختياري"
                value={form.note}
                onChangeText={(note) => change({ note })}
              />
            </Field>
          </Card>
        </>
      }
    >
      <WhoPaid form={form} change={change} side={side} books={books} />
      <Money form={form} change={change} side={side} repayment={repayment} home={books.rates.home} />
    </SpaceForm>
  )
}

type PartProps = { form: RepayForm; change: (fields: Partial<RepayForm>) => void; side: LoanSide }

/**
 * Shows plain text where there is nothing to choose: nobody has a loan on this side, or the payer
 * is the only one who does. If the form names somebody else, the picker appears even with one
 * person on the list.
 */
function WhoPaid({ form, change, side, books }: PartProps & { books: RepayBooks }) {
  const people = peopleWithLoans(books.loans, side)
  // Compared through personKey and not by the raw name, so the form's text need not equal the
  // listed name as long as both give the same key. No match leaves the picker on its placeholder.
  const paying = people.find(({ key }) => key === personKey(form.person))
  const label = REPAY_WORDS[side].who
  if (people.length === 0 || (paying && people.length === 1)) {
    return (
      <Field label={label}>
        <Text bold>{paying?.name ?? form.person}</Text>
      </Field>
    )
  }
  return (
    <Picker
      label={label}
      placeholder="اختر الشخص"
      value={paying?.key}
      options={people.map(({ key, name }) => ({ value: key, label: name }))}
      onChange={(key) => {
        // Chosen once more, he keeps the loans that are ticked.
        if (key === paying?.key) return
        // The ticks belong to the loans of the previous person, so they are cleared in the same
        // change as the name; kept, they would point at loans that are not his.
        change({ person: people.find((person) => person.key === key)?.name ?? '', ticked: undefined })
      }}
    />
  )
}

/**
 * The account comes before the amount because the label of the amount names the currency that the
 * repayment works out.
 */
function Money({ form, change, side, repayment, home }: PartProps & { repayment: Repayment; home: string }) {
  // The amount asks for the focus only when the payer is already filled in, as he must be named
  // first.
  const mayFocus = useArrivalFocus()
  // Offered as they come, without the NO_ACCOUNT entry that the parts of a new loan add.
  const accounts = useAccountOptions()
  const { currency, whole, rates } = repayment
  // The whole remainder as text for the amount field, while whole is the number behind the link's
  // label. The link needs both, and a press writes the text as if it had been typed, so the plan
  // follows from it.
  const all = wholeText(repayment)
  return (
    <>
      <Picker
        label={REPAY_WORDS[side].account}
        placeholder="اختر الحساب"
        value={form.accountId}
        options={accounts}
        showLeading
        onChange={(accountId) => change({ accountId })}
      />
      <Field label={`المبلغ (${pfCurrency(currency).name})`}>
        <NumericInput
          autoFocus={mayFocus && form.person !== ''}
          placeholder="0"
          value={form.amount}
          onChangeText={(amount) => change({ amount })}
          style={styles.amount}
        />
      </Field>
      {all !== undefined && whole !== null && (
        <TextLink
          label={`الباقي كله: ${pfMoneyText(whole, currency)}`}
          onPress={() => change({ amount: all })}
        />
      )}
      <RateFields
        rates={rates}
        typed={form.rates}
        home={home}
        onChange={(typed) => change({ rates: typed })}
      />
    </>
  )
}

const styles = StyleSheet.create({ card: { gap: 14 }, amount: { minHeight: 58, fontSize: 28 } })
