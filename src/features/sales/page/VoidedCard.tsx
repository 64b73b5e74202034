import { paidByLabel } from '@/core/money/paymentMethods'
import type { RecordId } from '@/core/records/record'
import { documentName } from '@/core/sales/invoice'
import { useInvoice } from '@/store/views/invoices'
import { useMoneyText } from '@/store/views/moneyText'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { DoneCard } from '@/ui/notices/DoneCard'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** After a void: how much to hand back by which way, and what came off the customer's account. */
export function VoidedCard({ returnId, onClose }: { returnId: RecordId; onClose: () => void }) {
  const { c } = useTheme()
  const settings = useSettings()
  const written = useMoneyText()
  const found = useInvoice(returnId)
  if (!found) return null

  const { invoice, payments } = found
  const takenOffDebt = invoice.remaining - invoice.due - invoice.adjusted
  return (
    <DoneCard title="أُلغي البيع" subtitle={documentName(invoice)}>
      {payments.map((refund) => (
        <Text key={refund.id} bold size={17} tone={c.warn}>
          {`يُردّ للزبون ${written(refund.amount)} · ${paidByLabel(refund, settings)}`}
        </Text>
      ))}
      {takenOffDebt > 0 && <Text>{`خُصم مما عليه ${written(takenOffDebt)}`}</Text>}
      {invoice.due > 0 && <Text>{`حُسب له في حسابه ${written(invoice.due)}`}</Text>}
      <Button onPress={onClose}>تم</Button>
    </DoneCard>
  )
}
