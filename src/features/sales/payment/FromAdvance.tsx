/*
 * Offers to pay an invoice out of its project's idle advance, and renders nothing where that does
 * not apply.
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

type FromAdvanceProps = { invoiceId: RecordId; remaining: MoneyAmount; onPaid: () => void }

/** Each claim takes back its part of the project's advance. What they leave of it pays the last one, and no money moves. */
export function FromAdvance({ invoiceId, remaining, onPaid }: FromAdvanceProps) {
  const written = useMoneyText()
  const sale = useRecord('invoices', invoiceId)
  const project = useRecord('projects', sale?.projectId)
  // Neither limit may be passed: with 80 remaining and 50 idle the button offers 50, with 30
  // remaining it offers 30.
  const amount = Math.min(remaining, useIdleAdvance(project))
  const { isBusy, error, submit } = useSubmit()
  // The project must belong to the sale's own customer, because the credit is taken from
  // project.customerId.
  if (!project || project.customerId !== sale?.customerId || amount <= 0) return null

  const pay = () =>
    submit(async () => {
      // Awaited first, so the haptic and onPaid follow only once the credit is applied; if it
      // throws, neither runs.
      await applyCreditToInvoice(project.customerId, invoiceId, amount)
      haptic.success()
      onPaid()
    })
  return (
    <>
      <RefusalNote text={error} />
      <Button variant="secondary" busy={isBusy} onPress={pay}>
        {`اخصم ${written(amount)} من الدفعة المقدمة`}
      </Button>
    </>
  )
}
