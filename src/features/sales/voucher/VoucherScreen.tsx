/** A receipt or a payout voucher. Looking at one gives it no number. */

import { type PropsWithChildren, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { type MoneyRecordRef, VOUCHER_LABEL, type VoucherFields } from '@/core/parties/vouchers'
import type { RecordRef } from '@/core/records/attachment'
import { PAPER_LABEL } from '@/core/settings/papers'
import { Attachments } from '@/features/attachments/Attachments'
import { useMoneyActions } from '@/features/parties/ledger/useMoneyActions'
import { DocSendBar, type SentDocument } from '@/features/print/DocSendBar'
import { useDevicePrint } from '@/features/print/deviceSettings'
import { copiesButton } from '@/features/print/invoiceJobs'
import { usePrinting } from '@/features/print/usePrinting'
import { numberedVoucherJob, VOUCHER_UNSENT } from '@/features/print/voucherJobs'
import { voucherLink } from '@/features/print/voucherLink'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useVoucherRefs } from '@/store/views/attachments'
import { useSettings } from '@/store/views/settings'
import { useMoneyRecord } from '@/store/views/vouchers'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { EmptyState } from '@/ui/page/EmptyState'
import { goBack } from '@/ui/page/goBack'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { confirmDelete } from '@/ui/rows/rowActions'
import { Muted } from '@/ui/text/Muted'
import { PayerPicker } from './PayerPicker'
import { paramsOf, recordAt } from './voucherAddress'
import { VoucherAmount, VoucherDetails } from './voucherCards'

/**
 * Both parts come from the address and may be absent. Without an id there is no record to look up.
 */
type VoucherScreenProps = {
  kind?: string
  id?: string
  /** It was opened to choose the customer who has truly paid. */
  isMoving?: boolean
}

/**
 * Decides which of four pages to show: refused, loading, not found, or the voucher itself. The
 * hooks all run before the first return, since React needs them in the same order on every render.
 */
export function VoucherScreen({ kind, id, isMoving }: VoucherScreenProps) {
  const { manageExpenses } = useCapabilities()
  const record = recordAt(kind, id)
  const view = useUntilLeft(id, useMoneyRecord(record))
  const refs = useVoucherRefs(kind, id)
  // This matches how recordAt reads the address: only "expense" names an expense, "group" names a
  // group, and any other kind is taken as a payment.
  const isExpense = kind === 'expense'

  // The right is checked before loading and absence, so someone without it sees the same lock
  // whether or not the expense exists.
  if (isExpense && !manageExpenses) {
    return (
      <Page title={VOUCHER_LABEL.payout}>
        <EmptyState icon="lock" title="لا صلاحية" body="صلاحيتك في هذا النشاط لا تشمل المصروفات." />
      </Page>
    )
  }
  // Undefined means that the answer is not there yet, and null that there is no such record.
  // Treating both alike would show "not found" while the books are still loading.
  if (view === undefined) {
    return (
      <Page>
        <LoadingCard />
      </Page>
    )
  }
  if (view === null) {
    return (
      <Page>
        <EmptyState icon="zoom" title={isExpense ? 'هذا المصروف غير موجود' : 'هذه الدفعة غير موجودة'} />
      </Page>
    )
  }

  return <VoucherPage record={record} voucher={view.fields[0]} refs={refs} isMoving={isMoving} />
}

type VoucherPageProps = Pick<VoucherScreenProps, 'isMoving'> & {
  record?: MoneyRecordRef
  voucher: VoucherFields
  refs: readonly RecordRef[]
}

/**
 * The first reference owns the attachments card and the others are passed along as extras. With no
 * references the card is left out.
 */
function VoucherPage({ record, voucher, refs: [first, ...others], isMoving }: VoucherPageProps) {
  const rights = useCapabilities()
  // While the business is viewed as someone else, the button that deletes a group is hidden, even
  // from a person with the right to delete payments.
  const isViewing = useViewAs() !== null
  const settings = useSettings()
  const [device] = useDevicePrint()
  const copies = settings.printCopies?.receipt ?? 1
  // The job is built from the record when printing asks for it, not on render, which fits the rule
  // that looking gives no number. Without a record there is no job.
  const printing = usePrinting(
    (target) => (record ? numberedVoucherJob(record, rights, target) : undefined),
    'مشاركة الإيصال',
  )
  // Stands in for the number in the subtitle until the voucher has a serial: it says that
  // numbering is under way while printing is busy, and otherwise that it happens on printing or
  // sending.
  const unnumbered = printing.busy ? 'يُرقَّم الآن…' : 'يُرقَّم عند الطباعة أو الإرسال'
  return (
    <Page
      title={VOUCHER_LABEL[voucher.variant]}
      subtitle={voucher.serial ? `#${voucher.serial}` : unnumbered}
    >
      <VoucherAmount voucher={voucher} />
      <VoucherDetails voucher={voucher} />
      <DocSendBar
        printing={printing}
        copies={copies}
        printLabel={copiesButton(copies)}
        failure={printing.unsent && VOUCHER_UNSENT}
        wa={useSentReceipt(record)}
        link={voucherLink(record, voucher, settings.merchantName, rights)}
      />
      {first && <Attachments recordRef={first} extraRefs={others} />}
      <Muted>
        {`يُطبع على ${PAPER_LABEL[device.paper ?? settings.paper]}، تغيّره من «الطباعة على هذا الجهاز» في الإعدادات.`}
      </Muted>
      {record && <Corrections record={record} isMoving={isMoving} />}
      {record?.kind === 'group' && rights.deletePayments && !isViewing && (
        <Button variant="danger" onPress={() => askToDelete(record)}>
          حذف الدفعة
        </Button>
      )}
    </Page>
  )
}

/** The same as on the line of its account. */
function Corrections({ record, isMoving = false }: { record: MoneyRecordRef; isMoving?: boolean }) {
  // The fallback depends on the kind of money, since expenses and customers have separate lists.
  const leave = () => goBack(record.kind === 'expense' ? '/expenses' : '/customers')
  const { kind, id } = paramsOf(record)
  // The prop only sets the starting value. Once mounted, the picker is opened by the action below
  // and closed by its own onClose, and a later change of isMoving has no effect.
  const [isChoosing, setChoosing] = useState(isMoving)
  // The hook takes the way out and the way to open the picker, and returns a function that gives
  // the actions for this record.
  const { edit, deletion } = useMoneyActions(leave, () => setChoosing(true))(kind, id)
  // The picker also needs at least one edit action, so an address that asks for moving does not
  // open it for someone who is offered no edits.
  return (
    <>
      {[...edit, ...deletion].map(({ key, label, destructive, onPress }) => (
        <Button key={key} variant={destructive ? 'danger' : 'secondary'} onPress={onPress}>
          {label}
        </Button>
      ))}
      {isChoosing && edit.length > 0 && <PayerPicker record={record} onClose={() => setChoosing(false)} />}
    </>
  )
}

/** What went to several documents, or to the account alone, stands on no page from which it could be deleted whole. */
function askToDelete(record: MoneyRecordRef): void {
  // The question promises that the whole group goes, so the record passed on is the group and not
  // one of its payments.
  confirmDelete(
    'حذف هذه الدفعة؟',
    'تنتقل كلها إلى سلة المحذوفات، ويعود الحساب كما كان قبلها.',
    () => voidMoneyRecord(record),
    () => goBack('/customers'),
  )
}

/** The receipt of one payment of a sale. Nothing else that a voucher is made for can be sent. */
function useSentReceipt(record: MoneyRecordRef | undefined): SentDocument | undefined {
  // The lookup runs from the payment to its invoice. Other kinds leave paymentId undefined, yet
  // both useRecord calls still run, because hooks may not be skipped.
  const paymentId = record?.kind === 'payment' ? record.paymentId : undefined
  const sale = useRecord('invoices', useRecord('payments', paymentId)?.invoiceId)
  // An invoice record of a type other than "sale" gives nothing to send, and neither does a
  // payment whose invoice is not found.
  if (!paymentId || sale?.type !== 'sale') return undefined
  return { kind: 'receipt', id: paymentId, customerId: sale.customerId }
}

/**
 * The frame shared by all the states of the screen. The default title serves the loading and "not
 * found" pages, where the kind of voucher is not yet known from a record.
 */
function Page({
  title = 'إيصال',
  subtitle,
  children,
}: PropsWithChildren<{ title?: string; subtitle?: string }>) {
  // The inset is added to the padding so that the last button can scroll clear of the system bar:
  // an inset of 34 gives 58 below it.
  const { bottom } = useSafeAreaInsets()
  return (
    <Screen>
      <PageHeader back title={title} subtitle={subtitle} />
      <ScrollView contentContainerStyle={[styles.body, { paddingBottom: bottom + 24 }]}>
        {children}
      </ScrollView>
    </Screen>
  )
}

const styles = StyleSheet.create({ body: { gap: 12, paddingHorizontal: 16 } })
