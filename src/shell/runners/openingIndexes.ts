/**
 * What every sale and purchase, the list of customers, the accounts of suppliers and the pages of products look up, made
 * ready a moment after the books have loaded: behind the page that is drawn by then, and before the user has written his
 * first sale. From then on the indexes follow each change.
 */
import type { CollectionName, RecordOf } from '@/core/books'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { entriesByCustomer } from '@/core/parties/partyEntry'
import { purchasesBySupplier } from '@/core/parties/supplierLedger'
import { loansOf } from '@/core/personal/loans'
import { allTags } from '@/core/personal/tags'
import { byId, NO_ROWS } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import { isNumberTaken } from '@/core/sales/documentNumbers'
import { salesInDishes } from '@/core/sales/ingredientCosts'
import { documentsByCustomer } from '@/core/sales/invoice'
import { paymentsByInvoice } from '@/core/sales/payment'
import { duplicateGroups } from '@/core/stock/merge/duplicates'
import { runsAlong, soldAlong } from '@/core/stock/soldBefore'
import { movesByDocument, movesByRun, movesOfProduct } from '@/core/stock/stockMove'
import { customerItems } from '@/features/parties/customers/customerList'
import type { Unsubscribe } from '@/platform/database/types'
import { getData, subscribeData } from '@/store/state/snapshot'
import { batchesNow } from '@/store/views/kept/batches'
import { productsNow } from '@/store/views/kept/products'
import { useCustomersInCredit, useDebtors } from '@/store/views/parties'

type Indexes = {
  readonly [Name in CollectionName]?: readonly ((rows: readonly RecordOf<Name>[]) => unknown)[]
}

const NEEDED_SOON: Indexes = {
  invoices: [
    documentsByCustomer,
    (invoices) => isNumberTaken('', invoices),
    (invoices) => documentsOfProduct('', invoices),
    salesInDishes,
    soldAlong,
    () => useDebtors.read(),
    () => useCustomersInCredit.read(),
    () => byName(getData().customers ?? NO_ROWS),
    () => customerItems(getData().customers, useDebtors.read() ?? NO_ROWS, useCustomersInCredit.read()),
  ],
  payments: [paymentsByInvoice],
  purchases: [
    purchasesBySupplier,
    (purchases) => byId(purchases),
    (purchases) => documentsOfProduct('', purchases),
  ],
  batches: [() => batchesNow()],
  entries: [entriesByCustomer],
  pfTxns: [(txns) => loansOf(txns, ''), allTags],
  stockMoves: [
    movesByDocument,
    movesByRun,
    runsAlong,
    () => productsNow(),
    () => byName(productsNow()),
    () => duplicateGroups(productsNow()),
    (moves) => movesOfProduct('', moves),
  ],
}

const NAMES = Object.keys(NEEDED_SOON) as CollectionName[]

const PAGE_DRAWN_MS = 1_000

type Timers = readonly ReturnType<typeof setTimeout>[]

/** Each index is a step of its own, so that a tap never waits for more than one. */
function prepare(name: CollectionName): Timers {
  const steps = (NEEDED_SOON[name] ?? NO_ROWS) as readonly ((rows: readonly unknown[]) => unknown)[]
  return steps.map((index) => setTimeout(() => index(getData()[name] ?? NO_ROWS), PAGE_DRAWN_MS))
}

/** Until it is stopped: for every business that is opened. */
export function keepIndexesReady(): Unsubscribe {
  const begun = new Map<CollectionName, Timers>()

  function forget(name: CollectionName) {
    begun.get(name)?.forEach(clearTimeout)
    begun.delete(name)
  }

  function look() {
    const books = getData()
    for (const name of NAMES) {
      if (!books[name]) forget(name)
      else if (!begun.has(name)) begun.set(name, prepare(name))
    }
  }

  look()
  const stop = subscribeData(look)
  return () => {
    stop()
    NAMES.forEach(forget)
  }
}
