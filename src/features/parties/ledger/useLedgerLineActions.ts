/** What the lines of an account offer where they stand: a document all that it does in any list, money its receipt. */
import type { Href } from 'expo-router'
import { useMemo } from 'react'

import type { PartyStatementRow } from '@/core/parties/accountStatement'
import type { PartyKind } from '@/core/parties/partyEntry'
import { purchaseTitle } from '@/core/parties/supplierLedger'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { nativeTarget } from '@/core/records/nativeTarget'
import type { RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import type { CapabilitySet } from '@/core/team/capabilities'
import type { MoneyAmount } from '@/core/values/money'
import type { PrintJob } from '@/features/print/resolvePrint'
import { sendJob } from '@/features/print/sendJob'
import { numberedVoucherJob } from '@/features/print/voucherJobs'
import { useSeesReturns } from '@/features/purchases/returns/sendBack'
import { usePurchaseActions } from '@/features/purchases/usePurchaseActions'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { recordAt } from '@/features/sales/voucher/voucherAddress'
import { storedRow } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useViewAs } from '@/store/writes/viewAs'
import { openRecordMenu } from '@/ui/rows/menu'
import { type PreviewSpec, preview } from '@/ui/rows/RecordPreview'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { useEntryDeletion } from './useEntryDeletion'
import { useMoneyActions } from './useMoneyActions'

/**
 * The whole argument is optional, and so is each handler in it. A line whose handler is missing
 * still gets its record, only without the step that the handler would have run.
 */
type AccountHandlers = {
  /** A supplier has none. */
  readonly rows?: readonly DueInvoice[]
  /**
   * Handed on unchanged to the invoice actions; lines of entries, purchases and money have no use
   * for it.
   */
  readonly onTag?: (ids: readonly RecordId[]) => void
  /** Opens the form of what stood on the account before the books. */
  readonly onOpening?: () => void
}

/**
 * One wording for both the button of the action and the title under which the receipt is shared.
 */
const SHARE_RECEIPT = 'مشاركة الإيصال'

/**
 * Keyed by the way the money went. The preview takes the whole look, and its word and tone are
 * used again on the amount.
 */
const LOOKS = {
  payout: { icon: 'card-send', tone: 'warn', kicker: 'إيصال صرف', word: 'المبلغ المدفوع' },
  receipt: { icon: 'hand-money', tone: 'paid', kicker: 'إيصال قبض', word: 'المبلغ المقبوض' },
} as const

/**
 * Everything that needs a hook is read here, once per render, so the function returned is plain
 * and can be called for each line in a loop. It tries the invoice first, then the entry, then the
 * link of the line, and the first that fits decides. Undefined means that the line offers nothing.
 */
export function useLedgerLineActions(
  party: PartyKind,
  { rows = NO_ROWS, onTag, onOpening }: AccountHandlers = {},
): (line: PartyStatementRow) => RowRecord | undefined {
  // Looking an invoice up by id spares a search through the rows for each line. The shared NO_ROWS
  // keeps its identity between renders, so an account without rows does not rebuild the map each
  // time.
  const documents = useMemo(() => new Map(rows.map((row) => [row.id, row])), [rows])
  const recordOfInvoice = useInvoiceActions({ onTag })
  const recordOfPurchase = usePurchaseActions({ isOnAccount: true })
  // Called without handlers, so moving money goes by way of its voucher and nothing further runs
  // here after a deletion.
  const moneyActionsOf = useMoneyActions()
  const entryDeletionOf = useEntryDeletion()
  const written = useMoneyText()
  const can = useCapabilities()
  const seesReturns = useSeesReturns()
  const isViewing = useViewAs() !== null
  // A supplier's opening balance asks for no right of its own here, a customer's needs
  // adjustAccounts, and whoever is viewing as somebody else can correct neither.
  const mayCorrect = !isViewing && (party === 'supplier' || can.adjustAccounts)

  return (line) => {
    // Only invoices among the rows handed in are known. One that is not there gives undefined, and
    // the later cases are not tried for it.
    if (line.invoiceId) {
      const document = documents.get(line.invoiceId)
      return document && recordOfInvoice(document)
    }
    if (line.entryId) {
      // The same list fills the menu and the trailing side, and its length decides below whether a
      // tap opens the menu.
      const deletion = entryDeletionOf(line.entryId)
      const href = seesReturns ? hrefOfReturn(line.entryId) : undefined
      const record = { title: line.label, href, menu: deletion, trailing: deletion }
      const isOpening = storedRow('entries', line.entryId)?.kind === 'opening'
      // This comes before the deletion case, so a tap on an opening balance leads to its form even
      // when the entry could also be deleted.
      if (isOpening && mayCorrect) return { ...record, onPress: onOpening }
      // It has no page, and whoever taps it wants to put it right.
      return deletion.length > 0 ? { ...record, onPress: () => openRecordMenu(record) } : record
    }
    const route = nativeTarget(line.href)
    if (route?.pathname === '/purchases') {
      // Read from the store at the time of the call, so a purchase that is no longer there leaves
      // its line without actions.
      const purchase = storedRow('purchases', route.params.id)
      // All that could be done with it leads to costs.
      if (!purchase || !can.seeCost) return undefined
      // The order of the spreads matters: the title of the line and the preview come last and
      // replace what the purchase actions set under the same names.
      return {
        ...recordOfPurchase(purchase),
        title: line.label,
        ...preview(purchasePreview(purchase, line.label, written)),
      }
    }
    if (route?.pathname !== '/voucher/[kind]/[id]') return undefined

    // Money on a supplier's account counts as a payout whichever column it stands in. On a
    // customer's, the debit decides: debit 0 and credit 50 give a receipt, and the amount below
    // falls through to 50.
    const look = LOOKS[party === 'supplier' || line.debit > 0 ? 'payout' : 'receipt']
    const { kind, id } = route.params
    const [share, print] = receiptActions(kind, id, can)
    const { edit, deletion } = moneyActionsOf(kind, id)
    return {
      title: line.label,
      href: route,
      ...preview({
        ...look,
        title: line.label,
        amount: { value: line.debit || line.credit, word: look.word, tone: look.tone },
        date: line.date,
      }),
      menu: [share, print, ...edit, ...deletion],
      leading: [share],
      trailing: deletion,
    }
  }
}

/** Goods that went back to a supplier have no page: they are listed among his details. */
function hrefOfReturn(entryId: RecordId): Href | undefined {
  // Read afresh for each line. An entry that is gone, belongs to a customer or carries no returnId
  // gets no link.
  const entry = storedRow('entries', entryId)
  if (entry?.party !== 'supplier' || !entry.returnId) return undefined
  return { pathname: '/supplier/[id]', params: { id: entry.partyId, face: 'details' } }
}

/**
 * The total, the paid part and the date are taken out by name, and the rest of the purchase is
 * what its title is made from.
 */
function purchasePreview(
  { goodsTotal, paid, date, ...purchase }: Purchase,
  title: string,
  written: (amount: MoneyAmount) => string,
): PreviewSpec {
  // The paid part is mentioned only when it is above zero, so a purchase wholly on account shows
  // no facts.
  return {
    icon: 'cart-large-2',
    kicker: purchaseTitle(purchase),
    title,
    amount: { value: goodsTotal, word: 'قيمة البضاعة' },
    facts: paid > 0 ? [{ label: 'مدفوع معها', value: written(paid) }] : undefined,
    date,
  }
}

/** The receipt gets its number with the first of them. */
function receiptActions(kind: string, id: RecordId, rights: CapabilitySet): readonly [RowAction, RowAction] {
  // The record is looked up when the actions are built, but a job is sent only on a press, so
  // drawing the list gives no receipt a number. Without a record the job comes out undefined.
  const record = recordAt(kind, id)
  const send = (target: PrintJob['target']) =>
    sendJob(() => record && numberedVoucherJob(record, rights, target), {
      failure: 'تعذّر تجهيز الإيصال',
      shareTitle: SHARE_RECEIPT,
    })
  return [
    { key: 'share', label: SHARE_RECEIPT, short: 'مشاركة', icon: 'export', onPress: () => send('pdf') },
    {
      key: 'print',
      label: 'طباعة الإيصال',
      short: 'طباعة',
      icon: 'printer-minimalistic',
      tone: 'neutral',
      // Differs from sharing only in its target; the number, the rights and the failure message
      // are the same.
      onPress: () => send('printer'),
    },
  ]
}
