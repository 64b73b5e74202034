/** What is done with a sales document from a row or from its page, with the question before and the failure after. */

import { type Href, router } from 'expo-router'
import { asksForDevices, duplicateInvoice } from '@/books/sales/copyInvoice'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { isCollectedLater, isMoney } from '@/books/sales/handedOver'
import { storedPaymentsOf } from '@/books/sales/paymentsOf'
import { newestFirst, type RecordId } from '@/core/records/record'
import { builtOnProblem, paidForBy } from '@/core/sales/builtOn'
import type { DocumentType, InvoiceRecord } from '@/core/sales/invoice'
import { gatheredProblem } from '@/core/trash/gathered'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import { formatDay } from '@/core/values/days'
import { formatMoneyWithSymbol } from '@/core/values/money'
import { LedgerRefusal } from '@/core/values/refusal'
import { invoicePrintJob } from '@/features/print/invoiceJobs'
import type { PrintJob } from '@/features/print/resolvePrint'
import { sendJob } from '@/features/print/sendJob'
import { withoutShelfNote } from '@/features/sales/returns/withoutShelfNote'
import { MOST_NAMED, stayingWith, withLoweredReceipts } from '@/features/sales/voucher/loweredReceipts'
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

const STOCK_ONCE_DELETED: Readonly<Record<DocumentType, string>> = {
  sale: '، وتُعاد الكميات إلى المخزون',
  return: '، ويخرج من المخزون ما رجع به',
  quote: '',
}

export function confirmInvoiceDeletion(id: RecordId, remove: () => Promise<void>): void {
  const { closings, invoices } = getData()
  const problem = gatheredProblem(closings, id) ?? builtOnProblem(invoices, id)
  if (problem) {
    alertRefusal(new LedgerRefusal(problem))
    return
  }

  const document = storedRow('invoices', id)
  const isDamaged = document?.type === 'return' && document.items.every(({ restock }) => restock === false)
  const goods = isDamaged ? '' : STOCK_ONCE_DELETED[document?.type ?? 'sale']
  const consequence = `ينتقل مع كل دفعاته إلى سلة المحذوفات${goods}. تستعيده منها قبل أن يُحذف نهائيًا.`
  const note = document?.type === 'sale' && withoutShelfNote(document)
  const question = [consequence, note, document && returnStaying(document), ...moneyGoingWith(id)]
    .filter(Boolean)
    .join('\n\n')
  confirmDelete('حذف هذا المستند؟', withLoweredReceipts(question, [{ kind: 'invoice', id }]), remove)
}

/** What becomes of the goods that came back for these. Where they had paid, that counts as cash without the new sale. */
function returnStaying(document: InvoiceRecord): string | undefined {
  const returned = storedRow('invoices', paidForBy(document) ?? '')
  if (!returned) return undefined
  const worth =
    storedPaymentsOf(returned.id).length > 0 ? 'يُحسب ثمنها مردودًا للزبون نقدًا' : 'يبقى ثمنها في حساب الزبون'
  return `أُخذ بدل بضاعة رجعت في المرتجع ${returned.number}. يبقى المرتجع، و${worth}. إن لم يتم الاستبدال فاحذف المرتجع أيضًا.`
}

/**
 * What was collected on a sale later came in by itself, and whoever deletes the sale may not think of it. It is named
 * together with what was paid at once, or that would seem to stay.
 */
function moneyGoingWith(id: RecordId): string[] {
  const { invoices } = getData()
  if (storedRow('invoices', id)?.type !== 'sale') return []
  const staying = stayingWith([{ kind: 'invoice', id }])
  const going = storedPaymentsOf(id).filter((payment) => isMoney(payment, invoices) && !staying.has(payment))
  if (!going.some((payment) => isCollectedLater(payment, invoices))) return []
  const { decimals, currencySymbol, dateFormat } = settingsNow()
  const named = going
    .sort(newestFirst)
    .slice(0, MOST_NAMED)
    .map(({ amount, date }) => {
      const written = formatMoneyWithSymbol(amount, decimals, currencySymbol)
      return `دفعة قدرها ${written} وصلت يوم ${formatDay(date, dateFormat)}`
    })
  const others = going.length > MOST_NAMED ? ['غيرها'] : []
  return [`تُحذف معه ${[...named, ...others].join('، و')}.`]
}

/** Prints the document, or shares it as a file. */
export function sendPaper(id: RecordId, target: PrintJob['target']): Promise<void> {
  return sendJob(() => invoicePrintJob(id, target), { failure: 'تعذّر تجهيز المستند' })
}
