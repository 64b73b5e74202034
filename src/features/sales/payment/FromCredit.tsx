/*
 * Settles part or all of an invoice from money the business already holds for its customer, at the
 * press of a button. FromAdvance caps the amount by what the sale's project still has idle and
 * passes it on to FromCredit, which books it and then reports through onPaid. Either draws nothing
 * where there is nothing to offer.
 */
import { applyCreditToInvoice } from '@/books/parties/credit'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { useRecord } from '@/store/state/snapshot'
import { useMoneyText } from '@/store/views/moneyText'
import { useIdleAdvance } from '@/store/views/projects'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { haptic } from '@/ui/motion/haptic'

type FromCreditProps = { invoiceId: RecordId; amount: MoneyAmount; onPaid: () => void }

/** Pays a sale from what its customer has with the business. No money moves. */
export function FromCredit({ invoiceId, amount, source, onPaid }: FromCreditProps & { source: string }) {
  const written = useMoneyText()
  const customerId = useRecord('invoices', invoiceId)?.customerId
  const { isBusy, error, submit } = useSubmit()
  if (!customerId || amount <= 0) return null

  const pay = () =>
    submit(async () => {
      // Awaited first, so a rejected booking reaches neither the haptic nor onPaid, and the sheet
      // stays open.
      await applyCreditToInvoice(customerId, invoiceId, amount)
      haptic.success()
      onPaid()
    })
  return (
    <>
      <RefusalNote text={error} />
      <Button variant="secondary" busy={isBusy} onPress={pay}>
        {`اخصم ${written(amount)} من ${source}`}
      </Button>
    </>
  )
}

/** Each claim takes back its part of the project's advance. What they leave of it pays the last one. */
export function FromAdvance({ amount: remaining, ...props }: FromCreditProps) {
  const sale = useRecord('invoices', props.invoiceId)
  const project = useRecord('projects', sale?.projectId)
  // With 24_000 remaining and 14_000 idle this offers 14_000. An idle advance of 0 gives 0, for
  // which FromCredit draws no button.
  const amount = Math.min(remaining, useIdleAdvance(project))
  if (!project || project.customerId !== sale?.customerId) return null
  return <FromCredit {...props} amount={amount} source="الدفعة المقدمة" />
}
