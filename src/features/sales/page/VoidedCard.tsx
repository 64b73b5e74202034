/*
 * Sums up a finished void from the return it produced, listing the refunds and how the rest was
 * settled on the account.
 */
import type { RecordId } from '@/core/records/record'
import { documentName } from '@/core/sales/invoice'
import { useInvoice } from '@/store/views/invoices'
import { useMoneyText } from '@/store/views/moneyText'
import { Button } from '@/ui/controls/Button'
import { DoneCard } from '@/ui/notices/DoneCard'
import { Text } from '@/ui/text/Text'
import { HandedBack } from './HandedBack'

/** After a void: how much to hand back by which way, and what came off the customer's account. */
export function VoidedCard({ returnId, onClose }: { returnId: RecordId; onClose: () => void }) {
  const written = useMoneyText()
  const found = useInvoice(returnId)
  if (!found) return null

  const { invoice, payments } = found
  // What is left after taking away the part still due to the customer and the adjusted part. With
  // remaining 50, due 20 and adjusted 0, 30 came off his debt and 20 was credited to him; a zero
  // part gets no line.
  const takenOffDebt = invoice.remaining - invoice.due - invoice.adjusted
  return (
    <DoneCard title="أُلغي البيع" subtitle={documentName(invoice)}>
      <HandedBack refunds={payments} />
      {takenOffDebt > 0 && <Text>{`خُصم مما عليه ${written(takenOffDebt)}`}</Text>}
      {invoice.due > 0 && <Text>{`حُسب له في حسابه ${written(invoice.due)}`}</Text>}
      <Button onPress={onClose}>تم</Button>
    </DoneCard>
  )
}
