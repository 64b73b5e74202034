/*
 * Keeps the intake form in a cell, compares it with the opening form to know whether anything was
 * typed, and saves it. Saving writes the ticket first, then takes the deposit of a new one, and
 * only then leaves the page. That order matters because the deposit is booked against the saved
 * ticket's id.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { takeWorkOrderDeposit } from '@/books/repairs/delivery'
import { saveWorkOrder } from '@/books/repairs/workOrders'
import type { RecordId } from '@/core/records/record'
import { editedOnto } from '@/core/records/unchanged'
import type { WorkOrder } from '@/core/repairs/workOrders'
import { parseMoney } from '@/core/values/money'
import { useTender } from '@/features/parties/useTender'
import { showAlert } from '@/platform/device/alerts'
import { createCell, useCell } from '@/store/base/cell'
import { useSetting } from '@/store/views/settings'
import { useDraftKeeping } from '@/ui/forms/useDrafts'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { hasUnsavedWork, INTAKE_DRAFT, type IntakeForm, intakeInputOf, openIntake } from './intakeForm'

type IntakeOpening = {
  /** The opening form, or what was written on it before and never saved. */
  readonly start: IntakeForm
  /**
   * The untouched form. It decides what counts as typed, and on saving which fields were edited.
   */
  readonly opening: IntakeForm
}

/** An intake as it is typed, and its saving. */
export function useIntakeForm(ticket: WorkOrder | undefined, { start, opening }: IntakeOpening) {
  const decimals = useSetting('decimals')
  const [held] = useState(() => createCell(start))
  const form = useCell(held)
  // Merges into the cell's current value and not the drawn form, so two changes before a redraw
  // both survive. The merge is shallow: a nested customer is replaced whole.
  const type = (change: Partial<IntakeForm>) => held.set({ ...held.get(), ...change })
  const isTyped = hasUnsavedWork(form, opening)
  const tender = useTender('in', form, type, { asksDrawer: true })
  const dropDraft = useDraftKeeping(INTAKE_DRAFT, held, opening)
  const leaveFreely = useLeaveQuestion(isTyped, dropDraft)
  const { isBusy, error, submit } = useSubmit()
  // Zero for an existing ticket, whatever the form holds, so editing one never takes a deposit.
  const deposit = ticket ? 0 : parseMoney(form.deposit, decimals)

  const save = () =>
    submit(async () => {
      // The workshop may have written on the ticket while the form was open.
      const written = ticket ? editedOnto(openIntake(ticket, decimals), form, opening) : form
      const id = await saveWorkOrder(intakeInputOf(written, ticket, decimals))
      // An edited ticket ends here, without a deposit, a receipt or a new page.
      if (ticket) return leaveFreely(goBack)
      // With no deposit nothing is attempted and this is true, so the receipt is still asked for.
      // A refused deposit opens the ticket without printing.
      const isTaken = deposit <= 0 || (await takeDeposit(id))
      dropDraft()
      const params = isTaken ? { id, print: 'receipt' } : { id }
      leaveFreely(() => router.replace({ pathname: '/repair/[id]', params }))
    })

  /** The ticket stands also when its deposit is refused. */
  async function takeDeposit(id: RecordId): Promise<boolean> {
    try {
      const { method, bankAccountId, drawerOf } = tender
      // Built from the ticket's id, so the same ticket always gives the same entry id: t1 gives
      // t1-deposit.
      const entryId = `${id}-deposit`
      await takeWorkOrderDeposit(id, { amount: deposit, method, bankAccountId, drawerOf, entryId })
      return true
    } catch (refusal) {
      // The refusal ends here as an alert. Thrown further, it would stop save before it drops the
      // draft and opens the ticket that is already stored.
      showAlert({
        title: 'حُفظت التذكرة دون العربون',
        message: refusalText(refusal, 'سجّله من «استلام عربون» على التذكرة.'),
      })
      return false
    }
  }

  return { form, type, isTyped, deposit, tender, isBusy, error, save }
}

export type IntakeState = ReturnType<typeof useIntakeForm>
