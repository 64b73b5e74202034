/**
 * Writes the books of a shop from a short script. A kit tells what happened, in any order; at the end every step is
 * replayed in the order of time. A script that does not add up throws, so that it never reaches the store.
 */
import type { Category } from '@/core/expenses/category'
import type { Cheque } from '@/core/money/cheques'
import { addDays, isoDay } from '@/core/values/days'
import { createBuying } from './buying'
import { createScript } from './script'
import { createSelling, type PriceOf } from './selling'
import { createShelf } from './shelf'
import type { NewProduct, ShelfProduct } from './shopRecords'
import { ACCOUNTS, at, OFFICE } from './stamps'
import { tillShifts } from './tillShifts'

export type ShopKit = ReturnType<typeof shopKit>

type ShopOptions = { readonly firstNumber: number; readonly priceOf?: PriceOf }

export function shopKit({ firstNumber, priceOf }: ShopOptions) {
  const today = isoDay()
  const script = createScript(firstNumber)
  const shelf = createShelf()
  const { bills, ...buying } = createBuying(script, shelf)
  const { credits, ...selling } = createSelling(script, shelf, buying.serialUnits, priceOf)
  const categories: Category[] = []
  const cheques: Cheque[] = []

  function addProduct(given: NewProduct): ShelfProduct {
    const createdAt = given.createdAt ?? at(addDays(today, -60), 9)
    return shelf.add({
      trackStock: true,
      ...given,
      stock: 0,
      costAnchor: { qty: 0, cost: given.costPrice },
      usageCount: 0,
      lastUsedAt: createdAt,
      createdAt,
      ...OFFICE,
    })
  }

  function cheque(given: Cheque): void {
    cheques.push({ ...given, createdAt: at(given.date, 11), ...OFFICE })
  }

  /** Once only: every step would happen again. */
  function finish() {
    script.play()
    shelf.settle()
    const { catalog, stockMoves, batches } = shelf
    const { suppliers, purchases, purchaseReturns, serialUnits, expenses } = buying
    const { customers, invoices, payments } = selling
    return {
      catalog,
      categories,
      customers,
      suppliers,
      purchases,
      stockMoves,
      batches,
      invoices,
      payments,
      entries: [...credits, ...bills],
      expenses,
      cheques,
      serialUnits,
      purchaseReturns,
      nextNumber: script.next.invoice,
      nextReceipt: script.next.receipt,
      nextPayout: script.next.payout,
      nextSerial: script.next.purchase,
    }
  }

  return {
    ...buying,
    ...selling,
    today,
    day: (offset: number) => addDays(today, offset),
    at,
    on: script.on,
    office: OFFICE,
    accounts: ACCOUNTS,
    catalog: shelf.catalog,
    categories,
    product: shelf.product,
    addProduct,
    cheque,
    finish,
    shifts: tillShifts,
  }
}
