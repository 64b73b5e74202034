/** What is done with a sales document from a row or from its page, with the question before and the failure after. */

import { type Href, router } from 'expo-router'
import { asksForDevices, duplicateInvoice } from '@/books/sales/copyInvoice'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { moneyRecordView } from '@/core/parties/vouchers'
import { groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { paymentsByInvoice, sumPayments } from '@/core/sales/payment'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import { invoicePrintJob } from '@/features/print/invoiceJobs'
import type { PrintJob } from '@/features/print/resolvePrint'
import { withMarks } from '@/features/print/withMarks'
import { showAlert } from '@/platform/device/alerts'
import { getData, storedRow } from '@/store/state/snapshot'
import { settingsNow } from '@/store/views/settings'
import { alertRefusal } from '@/ui/notices/refusals'
import { confirmDelete } from '@/ui/rows/rowActions'
import { stashDeletedInvoice } from './deletedInvoice'

/** The document's page, if wished with its payment sheet or its void sheet open. */
export function invoiceHref(id: RecordId, sheet?: 'collect' | 'cancel'): Href {
  return { pathname: '/invoice/[id]', params: sheet ? { id, [sheet]: '1' } : { id } }
}

/** Taking back asks for no right to delete, and an address can be typed or kept. So this is not left to one. */
let justMade: RecordId | undefined

/** The page of a document that was just made from another: it says so, and offers once to take it back. */
export function madeHref(id: RecordId): Href {
  justMade = id
  return { pathname: '/invoice/[id]', params: { id, saved: '1' } }
}

export const isJustMade = (id: RecordId) => id === justMade

export function forgetJustMade(): void {
  justMade = undefined
}

/** The editor with the goods and terms of a stored document, as a new sale. */
export function editorFrom(id: RecordId): Href {
  return { pathname: '/new', params: { from: id } }
}

let isCopying = false

/** A second tap, before the copy has opened, makes no second one. */
export async function openCopyOf(id: RecordId): Promise<void> {
  if (isCopying) return
  if (storedRow('invoices', id)?.type === 'sale' && asksForDevices(id)) return router.push(editorFrom(id))
  isCopying = true
  try {
    const copyId = await duplicateInvoice(id)
    if (copyId) router.push(madeHref(copyId))
  } catch (error) {
    alertRefusal(error, 'تعذّر النسخ')
  } finally {
    isCopying = false
  }
}

/** `onDeleted` gets what an undo needs; without one it waits for the invoices tab. */
export function askToDeleteInvoice(
  id: RecordId,
  onDeleted: (deletion: DeletedInvoice) => void = stashDeletedInvoice,
): void {
  confirmInvoiceDeletion(id, async () => {
    const deletion = await deleteInvoice(id)
    if (deletion) onDeleted(deletion)
  })
}

export function confirmInvoiceDeletion(id: RecordId, remove: () => Promise<void>): void {
  const consequence =
    'ينتقل مع كل دفعاته إلى سلة المحذوفات، وتُعاد الكميات إلى المخزون. تستعيده منها قبل أن يُحذف نهائيًا.'
  confirmDelete('حذف هذا المستند؟', [consequence, ...loweredReceipts(id)].join('\n\n'), remove)
}

/** The customer holds a receipt for several documents. Without this one, the books know of less than it says. */
function loweredReceipts(id: RecordId): string[] {
  const books = getData()
  const { decimals, currencySymbol } = settingsNow()
  const written = (amount: MoneyAmount) => formatMoneyWithSymbol(amount, decimals, currencySymbol)
  const collections = groupBy(paymentsByInvoice(books.payments).get(id), ({ groupId }) => groupId)
  return [...collections].flatMap(([groupId, payments]) => {
    const receipt = moneyRecordView(books, { kind: 'group', groupId })
    const [serial] = receipt?.serials ?? []
    const gone = sumPayments(payments)
    if (!receipt || !serial || receipt.amount <= gone) return []
    const { amount } = receipt
    return `الإيصال رقم ${serial} بمبلغ ${written(amount)} يغطي هذا المستند وغيره. بعد الحذف يصير ${written(amount - gone)}، ولا تُحسب للزبون ${written(gone)} دفعها. إن بقيت عندك فسجّلها دفعة في حسابه.`
  })
}

/** Prints the document, or shares it as a file. */
export async function sendPaper(id: RecordId, target: PrintJob['target']): Promise<void> {
  const { printJobNative, shareJobNative } = await import('@/features/print/printing')
  const job = await withMarks(invoicePrintJob(id, target))
  const hasFailed = async () => {
    if (!job) return true
    if (target === 'printer') return (await printJobNative(job)).kind === 'failed'
    return shareJobNative(job).then(
      () => false,
      () => true,
    )
  }
  if (await hasFailed()) showAlert({ title: 'تعذّر تجهيز المستند', message: 'حاول مجددًا.' })
}
