import { addPayment } from '@/books/sales/collect'
import type { RecordId } from '@/core/records/record'
import { overpaidProblem } from '@/core/sales/payment'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { usePeriodLock } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { haptic } from '@/ui/motion/haptic'
import { refusalText } from '@/ui/notices/refusals'

export type PaymentTerms = {
  readonly invoiceId: RecordId
  readonly remaining: MoneyAmount
  /** What of it the customer owes once all that he has with the business is taken off. All where absent. */
  readonly uncovered?: MoneyAmount
  readonly decimals: number
  readonly onDone: (paymentId: RecordId) => void
}

/** One payment on one document, starting from all of it that he still owes. */
export function usePaymentForm({
  invoiceId,
  remaining,
  uncovered = remaining,
  decimals,
  onDone,
}: PaymentTerms) {
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({
      amount: uncovered > 0 ? toDecimalString(uncovered, decimals) : '',
      day: isoDay(),
      ...USUAL_TENDER,
    }),
    `payment ${invoiceId}`,
  )
  const tender = useTender('in', fields, type, { asksDrawer: true })
  const { isBusy, error, submit } = useSubmit(refusalText, usePeriodLock(fields.day))

  const amount = parseFilled(fields.amount, decimals, uncovered)
  const problem = overpaidProblem(amount, remaining)
  const canSave = amount > 0 && !problem

  async function save() {
    if (!canSave) return
    await submit(async () => {
      const { method, bankAccountId, drawerOf } = tender
      await addPayment(invoiceId, amount, method, fields.day, { id, bankAccountId, drawerOf })
      haptic.success()
      onDone(id)
    })
  }

  return {
    fields,
    type,
    isTyped,
    tender,
    amount,
    // While it is saved, the payment itself lowers what remains.
    problem: isBusy ? null : problem,
    canSave,
    isBusy,
    error,
    save,
  }
}
