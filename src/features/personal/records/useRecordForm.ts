/*
 * Holds the state of one personal record while it is typed and carries it into the books. The
 * opening values are built from the start, the subject and the books; edits replace the form
 * through its setter, and the money is derived from the form again on each render. Saving goes
 * either to the payment of a bill or to the record itself, then ties the attachments to the id
 * that came back, and finally leaves the page.
 */
import { retieDocuments } from '@/books/attachments/documentRecords'
import { payPfBill } from '@/books/personal/bills'
import { savePfTxn } from '@/books/personal/txns'
import { docRef } from '@/core/records/attachment'
import type { RecordId } from '@/core/records/record'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { useNewFiles } from '@/features/attachments/useNewFiles'
import type { RecordStart } from '@/features/personal/rowActions/openRecord'
import { storedRow } from '@/store/state/snapshot'
import { useCurrentDay } from '@/store/views/currentDay'
import { isAlike } from '@/store/views/likeness'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import {
  type FormBooks,
  inputOf,
  moneyOf,
  ON_A_DAY,
  openingForm,
  type RecordForm,
  type RecordSubject,
  withAccount,
} from './recordForm'

export type RecordEditing = ReturnType<typeof useRecordForm>

/** A record of the personal space as it is typed, and its saving. */
export function useRecordForm(start: RecordStart, subject: RecordSubject, books: FormBooks) {
  const today = useCurrentDay()
  const { opening, form, setForm } = useOpenForm(() => openingForm(start, subject, books, today))
  const change = (fields: Partial<RecordForm>) => setForm((before) => ({ ...before, ...fields }))
  const { saved, payment } = subject
  const { hasNewFiles, discard } = useNewFiles('pftxn', form.id, !saved)
  useKeptForm(placeOf(subject, start), form, opening, change, { hasNewFiles, discard })
  const money = moneyOf(form, subject, books)

  const leave = useLeaveQuestion(hasNewFiles || !isAlike(form, opening, 1), discard)
  const { isBusy, error, submit } = useSubmit()

  // The account is applied inside the updater, on the form as it stands then, so a field changed
  // just before isn't overwritten by an older copy.
  const chooseAccount = (accountId: RecordId) =>
    setForm((before) => withAccount(before, accountId, opening, subject, books))

  const write = (): Promise<RecordId> => {
    if (payment) {
      const { accountId, on, note } = form
      const { amount, rate } = money
      return payPfBill(payment.bill.id, payment.due, {
        accountId: accountId || undefined,
        amount,
        rate,
        on,
        note,
      })
    }
    // The store is read at the moment of saving, since the record may have gone after the form was
    // opened. The throw is synchronous, but `save` calls this inside an async function, so it
    // reaches `submit` as a rejection.
    if (saved && !storedRow('pfTxns', saved.id)) {
      throw new LedgerRefusal('حُذفت هذه الحركة وأنت تعدّلها. سجّلها من جديد إن لزم.')
    }
    // A part payment left ticked under another kind doesn't block the save, as the missing day
    // counts for an expense alone.
    const isDayMissing = form.isPartPaid && form.restWhen === ON_A_DAY && !form.restOn
    refuseIf(form.kind === 'expense' && isDayMissing ? 'اختر موعد دفع الباقي.' : undefined)
    return savePfTxn(inputOf(form, money, subject))
  }

  const save = () =>
    submit(async () => {
      // The write comes first because the attachments need its id. A failure to move them is
      // caught, as the record is already stored by then and shouldn't look unsaved.
      const id = await write()
      // The payment of a bill gets an id of its own.
      await retieDocuments(docRef('pftxn', form.id), docRef('pftxn', id)).catch((failure) =>
        console.warn('[personal] attachments stayed behind', failure),
      )
      leave(goBack)
    })

  return { subject, books, form, change, chooseAccount, money, isBusy, error, save, leave, hasNewFiles }
}

/**
 * The key under which the typed form is kept. A bill is told apart by its due day too, so two
 * payments of one bill don't share a draft. A new record uses its start as text, such as `personal
 * record {"kind":"expense"}`, so another start gets another draft.
 */
function placeOf({ saved, rest, payment }: RecordSubject, start: RecordStart): string {
  if (payment) return `personal bill ${payment.bill.id} ${payment.due}`
  if (rest) return `personal rest ${rest.txn.id}`
  return `personal record ${saved?.id ?? JSON.stringify(start)}`
}
