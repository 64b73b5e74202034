/**
 * What every sale and the pages of products look up, made ready a moment after the books have loaded: behind the page
 * that is drawn by then, and before the user has written his first sale. From then on the indexes follow each change.
 */
import type { CollectionName, RecordOf } from '@/core/books'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { entriesByCustomer } from '@/core/parties/partyEntry'
import { loansOf } from '@/core/personal/loans'
import { allTags } from '@/core/personal/tags'
import { NO_ROWS } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import { isNumberTaken } from '@/core/sales/documentNumbers'
import { documentsByCustomer } from '@/core/sales/invoice'
import { paymentsByInvoice } from '@/core/sales/payment'
import { duplicateGroups } from '@/core/stock/merge/duplicates'
import { movesByDocument, movesOfProduct } from '@/core/stock/stockMove'
import type { Unsubscribe } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchesNow } from '@/store/views/kept/batches'
import { productsNow } from '@/store/views/kept/products'

type Indexes = {
  readonly [Name in CollectionName]?: readonly ((rows: readonly RecordOf<Name>[]) => unknown)[]
}

const NEEDED_SOON: Indexes = {
  invoices: [
    documentsByCustomer,
    (invoices) => isNumberTaken('', invoices),
    (invoices) => documentsOfProduct('', invoices),
  ],
  payments: [paymentsByInvoice],
  batches: [() => batchesNow()],
  entries: [entriesByCustomer],
  pfTxns: [(txns) => loansOf(txns, ''), allTags],
  stockMoves: [
    movesByDocument,
    () => productsNow(),
    () => byName(productsNow()),
    () => duplicateGroups(productsNow()),
    (moves) => movesOfProduct('', moves),
  ],
}

const PAGE_DRAWN_MS = 1_000

/** Each index is a step of its own, so that a tap never waits for more than one. */
export function prepareIndexes(name: CollectionName): Unsubscribe {
  const steps = (NEEDED_SOON[name] ?? NO_ROWS) as readonly ((rows: readonly unknown[]) => unknown)[]
  const timers = steps.map((index) => setTimeout(() => index(getData()[name] ?? NO_ROWS), PAGE_DRAWN_MS))
  return () => timers.forEach(clearTimeout)
}
