/*
 * Checks how a reference is read, who may see or delete a document, and how a search finds it. The
 * search case goes the whole way: resolveRef looks a reference up in small books, refWords gathers
 * its label and names, and matchesDocument compares them with the query.
 */
import { anAttachment } from '@/core/records/testing/fixtures'
import { anInvoice, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { canDeleteDocument, canSeeDocument, matchesDocument, parseRef } from './references'
import { refLine, refWords, resolveRef } from './resolveRef'

it.each([
  [':12', undefined],
  ['invoice:', undefined],
  ['order:12', undefined],
  ['toString:12', undefined],
  ['invoice', undefined],
  ['diary:2025-03-01_p7', { kind: 'diary', id: '2025-03-01_p7' }],
  ['cheque:a:b', { kind: 'cheque', id: 'a:b' }],
])('reads %s', (ref, parsed) => {
  // The first colon splits, and toString fails because only REF_LABEL's own keys count as kinds.
  expect(parseRef(ref)).toEqual(parsed)
})

it('shows a document only to whoever may see all of its records', () => {
  const cashier = capabilitiesOf('cashier')
  expect(canSeeDocument(anAttachment({ refs: ['invoice:1'] }), cashier)).toBe(true)
  // The invoice alone is open to him, so the supplier is what hides the document.
  expect(canSeeDocument(anAttachment({ refs: ['invoice:1', 'supplier:2'] }), cashier)).toBe(false)
  expect(canSeeDocument(anAttachment({ refs: ['expense:2'] }), capabilitiesOf('engineer'))).toBe(true)
})

it('lets a cashier take back what he attached himself', () => {
  const his = anAttachment({ createdBy: 'cashier-1' })
  const [he, other] = ['cashier-1', 'cashier-2'].map((uid) =>
    canDeleteDocument(his, capabilitiesOf('cashier'), uid),
  )
  // Both hold the same rights, so createdBy alone makes the difference.
  expect([he, other]).toEqual([true, false])
})

it('finds a document by the record that it belongs to, however that is spelled', () => {
  // The purchase still says الواحة while its supplier is now السلام; both names have to find the
  // document.
  const books = {
    invoices: [anInvoice({ id: 'i', number: '1042', customerName: 'سالم' })],
    purchases: [aPurchase({ id: 'p', supplierId: 'renamed', supplierName: 'الواحة' })],
    suppliers: [aSupplier({ id: 'renamed', name: 'السلام' })],
  }
  const resolve = (ref: string) => resolveRef(ref, books)
  const document = anAttachment({ name: 'صورة.jpg', refs: ['invoice:i', 'purchase:p', 'invoice:deleted'] })
  const found = (query: string) => matchesDocument(document, query, refWords(document, resolve))
  expect(['فاتوره 1042', 'سالم', 'الواحه', 'السلام', ' '].map(found)).not.toContain(false)
  expect(found('خالد')).toBe(false)
  expect(refLine(resolve('invoice:i'))).toBe(`فاتورة 1042 · سالم`)
  expect(resolve('purchase:p').party).toBe('السلام')
  // Spreading undefined adds nothing, so the label of the kind remains.
  expect(resolve('invoice:deleted')).toEqual({ ref: 'invoice:deleted', label: 'فاتورة' })
})
