/*
 * Keeps the state of a closing in preparation and saves it. The left-out ids and the note are held
 * here; one memo derives the kept documents, their reckoning and the count of consolidated lines,
 * and `issue` writes those same figures through `saveClosing`. What was typed goes to
 * `useKeptTyping`, which returns the id to save under, and decides whether leaving asks first.
 * After a save the page gives way to the closing's own page.
 */
import { router } from 'expo-router'
import { useCallback, useMemo, useState } from 'react'
import { saveClosing } from '@/books/parties/closings'
import { consolidate } from '@/core/parties/consolidation'
import type { SpentSince } from '@/core/parties/freedMoney'
import type { CustomerRecord } from '@/core/parties/parties'
import { reckon } from '@/core/parties/reckoning'
import type { Project } from '@/core/projects/project'
import { toggled } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { Payment } from '@/core/sales/payment'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { useKeptTyping } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

export type ClosingAccount = {
  readonly customer: CustomerRecord
  /** Absent where the whole account is closed. */
  readonly project?: Project
  /** The documents that no closing gathers yet. */
  readonly open: readonly DerivedInvoice[]
  readonly payments: readonly Payment[]
  readonly spent: readonly SpentSince[]
  /** What his whole account comes to. */
  readonly owed: MoneyAmount
}

/** A final invoice before it is issued: the documents left out of it, its note, and what the rest comes to. */
export function useClosingDraft({ customer, project, open, payments, spent, owed }: ClosingAccount) {
  const decimals = useSetting('decimals')
  const [leftOut, setLeftOut] = useState<ReadonlySet<RecordId>>(new Set())
  const [notes, setNotes] = useState('')
  // Undefined while nothing is left out and the note is blank, which counts as nothing typed; a
  // note of spaces alone is blank too. The set is spread into an array here and built again from
  // `kept.leftOut` when the typing comes back.
  const typed = useMemo(
    () => (leftOut.size > 0 || notes.trim() !== '' ? { leftOut: [...leftOut], notes } : undefined),
    [leftOut, notes],
  )
  // The same for a second press, which issues nothing more.
  const closingId = useKeptTyping(`closing ${customer.id} ${project?.id}`, typed, (kept) => {
    setLeftOut(new Set(kept.leftOut))
    setNotes(kept.notes)
  })
  const { isBusy, error, submit } = useSubmit()

  // Leaving a document out filters the documents alone: payments and `spent` enter the reckoning
  // whole each time.
  const { chosen, reckoning, lineCount } = useMemo(() => {
    const kept = open.filter(({ id }) => !leftOut.has(id))
    return {
      chosen: kept,
      reckoning: reckon(kept, payments, spent),
      lineCount: consolidate(kept, decimals).lines.length,
    }
  }, [open, leftOut, payments, spent, decimals])

  const leave = useLeaveQuestion(typed !== undefined)
  // The updater form reads the latest set, so the callback needs no dependencies and stays the
  // same function between renders.
  const toggle = useCallback((id: RecordId) => setLeftOut((before) => toggled(before, id)), [])

  const issue = () =>
    submit(async () => {
      // Taken at the press, so a draft left open past midnight bears the day on which it is
      // issued.
      const today = isoDay()
      const { totalSales, totalReturns, totalPaid, balance } = reckoning
      // `balance` is stored twice, also as `carried`, while `account` is what the whole account
      // comes to, even when the closing covers one project.
      const id = await saveClosing({
        id: closingId,
        party: 'customer',
        partyId: customer.id,
        partyName: customer.name,
        date: today,
        projectId: project?.id,
        invoiceIds: chosen.map((document) => document.id),
        paymentIds: reckoning.paymentIds,
        totalSales,
        totalReturns,
        totalPaid,
        spent: reckoning.spent,
        balance,
        carried: balance,
        account: owed,
        notes,
      })
      // Reached only once the save has resolved. Replacing the page keeps the finished draft from
      // being what the back key returns to.
      leave(() => router.replace({ pathname: '/closing/[id]', params: { id } }))
    })

  return {
    leftOut,
    toggle,
    notes,
    setNotes,
    isEmpty: chosen.length === 0,
    reckoning,
    owed,
    lineCount,
    isBusy,
    error,
    issue,
  }
}
