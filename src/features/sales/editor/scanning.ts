/** What a code that names a record means for the open form. */
import type { Books } from '@/core/books'
import type { CustomerRecord } from '@/core/parties/parties'
import { byId } from '@/core/records/lists'
import { type SerialUnit, soldUnitOf } from '@/core/stock/serials'
import { unitStatesIn } from '@/core/stock/unitStates'
import type { ScanResult } from '@/core/till/resolveScan'
import { deviceIdsOn, type Goods } from './addingLines'
import type { InvoiceForm } from './invoiceForm'

/**
 * Only the parts of the books that a scan consults, so a caller may pass the whole store or just
 * these lists.
 */
type ScanBooks = Pick<Books, 'customers' | 'serialUnits' | 'invoices' | 'purchaseReturns' | 'stockMoves'>

export type ScanOutcome =
  | { readonly kind: 'goods'; readonly goods: Goods }
  | { readonly kind: 'customer'; readonly customer: CustomerRecord }
  | { readonly kind: 'refused'; readonly reason: string }

/** Nothing for a code that names nothing. Serial numbers are resolved only in a business that keeps them. */
export function scanOutcome(
  { hit, qty = 1 }: ScanResult,
  form: InvoiceForm,
  books: ScanBooks,
): ScanOutcome | undefined {
  // A member whose customer isn't in the list comes out as undefined, just like a code that names
  // nothing.
  if (hit?.kind === 'member') {
    const customer = byId(books.customers).get(hit.customerId)
    return customer && { kind: 'customer', customer }
  }
  if (!hit?.product) return undefined

  const { product } = hit
  if (hit.kind === 'pack') return { kind: 'goods', goods: { product, qty, pack: hit.pack } }
  if (hit.kind !== 'unit') return { kind: 'goods', goods: { product, qty } }
  // A unit's code stands for one piece, so the scanned `qty` is dropped for 1. On a quote, or for
  // goods not kept by serial number, no device is attached and the checks below don't run.
  if (form.type === 'quote' || !product.serialized) return { kind: 'goods', goods: { product, qty: 1 } }

  const reason = deviceProblem(hit.unit, form, books)
  return reason
    ? { kind: 'refused', reason }
    : { kind: 'goods', goods: { product, qty: 1, device: soldUnitOf(hit.unit) } }
}

/**
 * Null means that the device may go on this form; a text is the refusal to show.
 */
function deviceProblem({ id }: SerialUnit, form: InvoiceForm, books: ScanBooks): string | null {
  // The form's own lines come first: what was scanned a moment ago isn't in the books yet.
  if (deviceIdsOn(form.lines).has(id)) return 'هذا الجهاز في الفاتورة من قبل.'
  // Without the invoices there is no state, and the device is refused as not in stock.
  const state = books.invoices && unitStatesIn(books, form.id).get(id)
  if (state?.status === 'stock') return null
  return state?.sale ? `هذا الجهاز مباع في فاتورة رقم ${state.sale.number}` : 'هذا الجهاز ليس في المخزون.'
}
