/*
 * Keeps a new cheque as typed and derives from it, on each render, the record to be saved. `form`
 * holds raw text, while `cheque` has the amount parsed and the party resolved. Changes are
 * measured against `opening`, and that one answer decides whether leaving or closing asks first.
 */
import { saveCheque } from '@/books/money/cheques'
import type { ChequeKind } from '@/core/money/cheques'
import { newId, type RecordId } from '@/core/records/record'
import { addDays, isoDay } from '@/core/values/days'
import { parseMoney } from '@/core/values/money'
import { isAlike } from '@/store/views/likeness'
import { useSetting } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { askToDiscard, useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { CHEQUE_PARTY, usePartyOptions } from './chequeParties'

const USUAL_DAYS_TO_DUE = 30

/** What another page knows of a cheque that is to be written. */
export type BegunCheque = {
  readonly kind?: ChequeKind
  readonly partyId?: RecordId
  readonly amount?: string
}

/**
 * The id is made with the form and not on saving, so another try after a failed save sends the
 * same id.
 */
function blankForm() {
  const today = isoDay()
  return {
    id: newId(),
    kind: 'received' as ChequeKind,
    amount: '',
    number: '',
    bank: '',
    date: today,
    dueDate: addDays(today, USUAL_DAYS_TO_DUE),
    partyId: '',
    holder: '',
    projectId: '',
    memo: '',
  }
}

/** A new cheque as it is typed, and its saving. */
export function useChequeForm(onSaved: () => void, onClose: () => void, begun?: BegunCheque) {
  const decimals = useSetting('decimals')
  // What was begun overrides the blanks and is part of `opening`, so prefilled values do not count
  // as something written.
  const { opening, form, setForm } = useOpenForm(() => ({ ...blankForm(), ...begun }))
  const change = (fields: Partial<typeof form>) => setForm((before) => ({ ...before, ...fields }))
  // What was begun for one payment is not that of another.
  const place = begun?.partyId ? `cheque of ${begun.partyId}` : 'cheque'
  useKeptForm(place, form, opening, change)
  const isWritten = !isAlike(form, opening, 1)
  useLeaveQuestion(isWritten)
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر تسجيل الصك، حاول مجددًا.'),
  )
  const parties = usePartyOptions(form.kind)
  // Looked up among the parties of the current kind. If a customer was picked and the kind then
  // turns to issued, the id matches no supplier, and the cheque falls back to the typed `holder`.
  const party = parties.find(({ value }) => value === form.partyId)

  // `holder` is taken out because it is saved only as `partyName`, and only where no party was
  // found.
  const { holder, ...fields } = form
  const cheque = {
    ...fields,
    amount: parseMoney(form.amount, decimals),
    partyType: party && CHEQUE_PARTY[form.kind].type,
    partyId: party?.value,
    partyName: party?.label ?? holder,
  }

  const save = () =>
    submit(async () => {
      // Must finish before `onSaved`, which closes the form. If it fails, the form stays and
      // `submit` supplies the error.
      await saveCheque(cheque)
      onSaved()
    })

  const close = () => (isWritten ? askToDiscard(onClose) : onClose())

  return { form, change, cheque, parties, hasParty: party !== undefined, isBusy, error, save, close }
}
