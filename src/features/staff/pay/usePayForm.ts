/*
 * Holds one payment while it is typed and records it on request. The text fields are the only
 * state: figures, problem and readiness are worked out from them on every render, so they cannot
 * disagree with what is on screen. The tender choice is stored in the same form, through the
 * shared `change`. Saving waits for the books to accept the payment before it calls `onClose`;
 * closing without saving asks first if something was changed.
 */
import { useMemo, useState } from 'react'

import { savePayroll } from '@/books/staff/payroll'
import { newId, type RecordId } from '@/core/records/record'
import { type PayrollKind, payrollFigures, payrollProblem } from '@/core/staff/payroll'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { type TenderChoice, useTender } from '@/features/parties/useTender'
import { isAlike } from '@/store/views/likeness'
import { useSetting } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { askToDiscard, useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

export type Payee = {
  readonly employeeId: RecordId
  readonly salary: MoneyAmount
  /** What he still owes of his advances; never below 0. */
  readonly outstanding: MoneyAmount
}

/** What outlives one payment and is proposed for the next. */
export type PaidFrom = TenderChoice & { readonly projectId: RecordId }

/**
 * Serves twice: as the proposal before any payment was made, and as the bare choice that a kept
 * form is compared with.
 */
export const USUALLY_PAID: PaidFrom = { method: undefined, bankAccountId: undefined, projectId: '' }

/** A salary or an advance as it is typed, and its recording. */
export function usePayForm(
  kind: PayrollKind,
  payee: Payee,
  proposed: PaidFrom,
  onClose: (paidFrom: PaidFrom) => void,
) {
  const decimals = useSetting('decimals')
  const closedThrough = useSetting('booksClosedThrough')
  const { employeeId, salary, outstanding } = payee
  // Worked out once, so the proposal stays put if the payee changes meanwhile. The deduction never
  // exceeds the salary: with 3000 of salary, 500 owed proposes 500, and 5000 owed proposes 3000.
  const [filled] = useState(() => ({ amount: salary, deducted: Math.min(outstanding, salary) }))
  // An advance opens with both amounts blank. A salary's deduction is blank too when there is
  // nothing to deduct.
  const { opening, form, setForm } = useOpenForm(() => ({
    // Made with the form, so that a second press pays nothing more.
    id: newId(),
    amount: kind === 'salary' ? toDecimalString(filled.amount, decimals) : '',
    deducted: kind === 'salary' && filled.deducted > 0 ? toDecimalString(filled.deducted, decimals) : '',
    date: isoDay(),
    memo: '',
    ...proposed,
  }))
  // Merges into the latest state, so two changes in one event do not overwrite each other.
  const change = (fields: Partial<typeof form>) => setForm((before) => ({ ...before, ...fields }))
  const isWritten = !isAlike(form, opening, 1)
  // What was proposed is kept with what was typed: after a reload nothing proposes it.
  const unproposed = useMemo(() => ({ ...opening, ...USUALLY_PAID }), [opening])
  // The key joins kind and employee, so a half-typed advance does not turn up in the salary form
  // or at a colleague.
  useKeptForm(`${kind} ${employeeId}`, form, isWritten ? unproposed : opening, change)
  const tender = useTender('out', form, change, { asksDrawer: true })
  useLeaveQuestion(isWritten)
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر التسجيل، حاول مجددًا.'))

  const figures = payrollFigures({
    kind,
    amount: parseFilled(form.amount, decimals, filled.amount),
    deducted: parseFilled(form.deducted, decimals, filled.deducted),
  })
  // Judged against the current debt and closed period, not those at opening, so a form may become
  // unready while it is open.
  const problem = payrollProblem({ kind, ...figures, date: form.date }, outstanding, closedThrough)

  const leave = () => {
    const { method, bankAccountId, projectId } = form
    onClose({ method, bankAccountId, projectId })
  }

  // If `savePayroll` fails, `leave` is not reached: the form stays open with its text and its
  // `id`, and a retry records the same payment.
  const save = () =>
    submit(async () => {
      const { id, date, memo, projectId } = form
      // The method to record comes from `tender`, whereas `leave` hands on the form's own choice.
      const { method: methodId, bankAccountId, drawerOf } = tender
      const { amount, deducted } = figures
      await savePayroll({
        id,
        employeeId,
        kind,
        date,
        amount,
        deducted,
        methodId,
        bankAccountId,
        drawerOf,
        memo,
        projectId,
      })
      leave()
    })

  return {
    form,
    change,
    tender,
    figures,
    isReady: problem === null,
    isBusy,
    /** Nobody is reproached for a form that he has only opened. */
    problem: error ?? (figures.amount > 0 ? problem : null),
    save,
    close: () => (isWritten ? askToDiscard(leave) : leave()),
  }
}
