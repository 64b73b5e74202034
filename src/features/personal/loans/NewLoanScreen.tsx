/** Money that the user lends to somebody, or borrows from him. */
import { router } from 'expo-router'
import { useState } from 'react'

import { openPfLoan } from '@/books/personal/loans'
import type { LoanSide } from '@/core/personal/loans'
import { pfMoneyText } from '@/core/personal/moneyText'
import { SpaceForm } from '@/features/personal/pieces/SpaceForm'
import { isBegun, type LoanStart } from '@/features/personal/rowActions/openRecord'
import { useCurrentDay } from '@/store/views/currentDay'
import { usePersonalBooks, useRateBook } from '@/store/views/personal'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { StatePage } from '@/ui/page/StatePage'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { DayField } from '@/ui/pickers/DayField'
import { Text } from '@/ui/text/Text'
import { LegFields, LoanCurrency } from './LegFields'
import { type LoanBooks, loanFormOf, loanInputOf, loanMoneyOf } from './newLoanForm'
import { PersonField } from './PersonField'
import { RateFields } from './RateFields'
import { LOAN_WORDS, sideOf } from './sideWords'

/**
 * The side arrives as free text from the address, or not at all, so it goes through sideOf before
 * anything relies on it.
 */
export type LoanAddress = LoanStart & { readonly side?: string }

/**
 * Waits for both the books and the rates, because the form's first fields and its money are worked
 * out from them.
 */
export function NewLoanScreen({ side: asked, ...start }: LoanAddress) {
  const side = sideOf(asked)
  const books = usePersonalBooks()
  const rates = useRateBook()
  if (!books || !rates) return <StatePage title={LOAN_WORDS[side].title} />
  // The key joins side and person, so a change of either mounts a new form instead of keeping
  // fields that were filled in for the other.
  return (
    <NewLoan
      key={`${side} ${start.person}`}
      side={side}
      start={start}
      books={{ accounts: books.pfAccounts, rates }}
    />
  )
}

type NewLoanProps = { side: LoanSide; start: LoanStart; books: LoanBooks }

/**
 * The typed fields are the source of what is shown: each input sends a partial change, and the
 * money is derived from the result. Saving turns the fields and that same money into the input of
 * openPfLoan.
 */
function NewLoan({ side, start, books }: NewLoanProps) {
  const today = useCurrentDay()
  // The function supplies the first fields, and the text beside it names the form by the same side
  // and person as the key above.
  const {
    fields: form,
    type: change,
    isTyped,
  } = useTypedFields(() => loanFormOf(start, books, today), `personal loan ${side} ${start.person}`)
  // Derived on each render and not stored, so the total, the currency and the rates cannot lag
  // behind what is typed.
  const money = loanMoneyOf(form, books)
  // Starts open when the form already has a note, which would otherwise be hidden behind the link.
  const [showsMore, setShowsMore] = useState(form.note !== '')
  // Covers a note that turns up after the first render. React allows a component to set its own
  // state while it renders, and the condition is false on the next pass, so this does not loop.
  if (!showsMore && form.note !== '') setShowsMore(true)
  const { isBusy, error, submit } = useSubmit()
  // Either typed fields or a start that was already begun counts as something that leaving would
  // lose.
  const leave = useLeaveQuestion(isTyped || isBegun(start))

  const save = () =>
    submit(async () => {
      // The new loan's id is needed for the page that follows. A failure here skips the
      // navigation, so the form keeps its fields and shows the error.
      const { loanId } = await openPfLoan(loanInputOf(form, side, money))
      // Replaces the form in the history, so that going back from the new loan does not return to
      // a form already saved.
      leave(() => router.replace({ pathname: '/personal/loan', params: { id: loanId } }))
    })

  // Having rates to ask for brings up the currency picker even while the further details are
  // closed, and the total even for a single part.
  const isExchanged = money.rates.length > 0
  // The button is not held back for missing fields, since incomplete is fixed at false; a refusal
  // shows through error instead. The total is left out for a single part without an exchange,
  // where it would repeat the amount typed above.
  return (
    <SpaceForm
      title={LOAN_WORDS[side].title}
      action="احفظ"
      busy={isBusy}
      incomplete={false}
      error={error}
      onSave={save}
    >
      <PersonField
        label={side === 'lent' ? 'لمن؟' : 'ممن؟'}
        value={form.person}
        onChange={(name) => change({ person: name })}
      />
      <LegFields side={side} form={form} money={money} change={change} />
      {(showsMore || isExchanged) && (
        <LoanCurrency value={money.currency} onChange={(currency) => change({ currency })} />
      )}
      <RateFields
        rates={money.rates}
        typed={form.rates}
        home={books.rates.home}
        onChange={(rates) => change({ rates })}
      />
      {(isExchanged || form.legs.length > 1) && money.total > 0 && (
        <Text bold>{`السلفة كلها: ${pfMoneyText(money.total, money.currency)}`}</Text>
      )}
      <DayField label="التاريخ" value={form.on} onChange={(on) => change({ on })} />
      <DayField
        future
        label="موعد السداد"
        hint="اختياري. تظهر السلفة متأخرة إن فات."
        value={form.dueOn}
        onChange={(dueOn) => change({ dueOn })}
        onClear={() => change({ dueOn: undefined })}
      />
      {showsMore ? (
        <Field label="ملاحظة">
          <Input
            multiline
            placeholder="اختياري"
            value={form.note}
            onChangeText={(note) => change({ note })}
          />
        </Field>
      ) : (
        <TextLink label="تفاصيل إضافية" onPress={() => setShowsMore(true)} />
      )}
    </SpaceForm>
  )
}
