/*
 * Lists the payments or refunds of one document and lets a user with the right to it edit or
 * delete them. Each payment is turned into a row record that holds its voucher's address and,
 * where allowed, its actions. Deleting first asks, naming any shared receipt that would be
 * lowered, and only then changes the books.
 */
import { deletePayment } from '@/books/sales/deletePayment'
import { EXCHANGE_METHOD, paidByLabel } from '@/core/money/paymentMethods'
import type { RecordId } from '@/core/records/record'
import type { Payment } from '@/core/sales/payment'
import { formatDay } from '@/core/values/days'
import { useMoneyActions } from '@/features/parties/ledger/useMoneyActions'
import { withLoweredReceipts } from '@/features/sales/voucher/loweredReceipts'
import { voucherOfPayment } from '@/features/sales/voucher/voucherAddress'
import { useCapabilities } from '@/store/team/capabilities'
import { usePaymentsTold } from '@/store/views/invoices'
import { useSettings } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { confirmDelete, deleteAction } from '@/ui/rows/rowActions'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

type PaymentsPanelProps = { payments: readonly Payment[]; areRefunds: boolean }

/** The money that moved on one document. Each row leads to its voucher. */
export function PaymentsPanel({ payments, areRefunds }: PaymentsPanelProps) {
  const { c } = useTheme()
  const settings = useSettings()
  const { deletePayments } = useCapabilities()
  // Nobody may delete while viewing as another member, whatever his own rights are. `useViewAs`
  // stands first so that the hook runs on every render.
  const mayDelete = !useViewAs() && deletePayments
  const tone = areRefunds ? 'warn' : 'paid'
  const told = usePaymentsTold(payments)
  const actionsOf = useMoneyActions()
  // Comes after all hooks, and counts the payments as they are told, not as they were passed in.
  if (told.length === 0) return null
  return (
    <Panel
      title={areRefunds ? 'المبالغ المُعادة' : 'الدفعات'}
      icon="hand-money"
      tone={tone}
      count={told.length}
    >
      {told.map((payment) => {
        // A payment by exchange gets no record, so its row leads nowhere and has no menu. A note
        // equal to the title is left out, and a bounced payment takes the colour of debt.
        const { id, date, amount, note, bounced } = payment
        const title = paidByLabel(payment, settings)
        return (
          <PanelRow
            key={id}
            recordId={id}
            record={
              payment.method === EXCHANGE_METHOD ? undefined : rowRecordOf(payment, mayDelete, actionsOf)
            }
            title={title}
            subtitle={[formatDay(date, settings.dateFormat), note !== title && note]
              .filter(Boolean)
              .join(' · ')}
            trailing={<Amount value={amount} tone={c[bounced ? 'debt' : tone]} />}
          />
        )
      })}
    </Panel>
  )
}

function rowRecordOf(
  payment: Payment,
  mayDelete: boolean,
  actionsOf: ReturnType<typeof useMoneyActions>,
): RowRecord {
  const { id, groupId } = payment
  const href = voucherOfPayment(payment)
  if (!mayDelete) return { href }
  // A payment collected with others is edited as the whole group, but `remove` deletes this one
  // payment alone.
  const { edit } = groupId ? actionsOf('group', groupId) : actionsOf('payment', id)
  const remove = deleteAction(() => askToDelete(id))
  return { href, menu: [...edit, remove], trailing: [remove] }
}

function askToDelete(id: RecordId): void {
  const consequence = 'تنتقل إلى سلة المحذوفات، ويعود مبلغها إلى المتبقي.'
  // The warning is built before the dialog opens; `deletePayment` runs only if the user confirms.
  confirmDelete('حذف هذه الدفعة؟', withLoweredReceipts(consequence, [{ kind: 'payment', id }]), () =>
    deletePayment(id),
  )
}
