/** The register of numbered devices: where each one is, and what became of it. */
import { underNameNow } from '@/core/parties/nameNow'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { findUnits } from '@/core/stock/serials'
import { unitHistory } from '@/core/stock/unitHistory'
import { serialDrift, unbilledUnit, unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { productsNow } from './kept/products'
import { sharedView, viewHook } from './view'

const MOST_FOUND = 20

export const useSerialUnits = viewHook(({ serialUnits }) => serialUnits)

/** The documents are replayed once, for all that ask. */
export const unitStates = sharedView((books) =>
  books.serialUnits && books.invoices ? unitStatesIn(books) : undefined,
)

export const useUnitStates = viewHook(unitStates)

/** The oldest first. */
export const useUnitsInStock = viewHook((books, productId: RecordId | undefined) => {
  if (!productId) return NO_ROWS
  const states = unitStates(books)
  return states && unitsInStock(productId, states)
})

/** The device that carries this number, where no bill has brought it. */
export const useUnbilledUnit = viewHook((books, productId: RecordId, number: string) =>
  unbilledUnit(number, productId, books),
)

export const useSerialDrift = viewHook((books) => {
  const states = unitStates(books)
  const products = productsNow(books)
  return states && products && serialDrift(products, states)
})

/** The devices that a typed number may mean, each with its life so far. */
export const useUnitLookup = viewHook((books, typed: string) => {
  const states = unitStates(books)
  if (!states) return undefined
  const { invoices, customers, purchases, suppliers, workOrders, purchaseReturns, stockMoves } = books
  const documents = { invoices, customers, purchases, suppliers, workOrders, purchaseReturns, stockMoves }
  return findUnits(typed, books.serialUnits)
    .slice(0, MOST_FOUND)
    .flatMap((unit) => {
      const state = states.get(unit.id)
      if (!state) return NO_ROWS
      const sale = state.sale && underNameNow(state.sale, customers)
      return { unit, state: { ...state, sale }, history: unitHistory(unit, documents) }
    })
})

export type FoundUnit = NonNullable<ReturnType<typeof useUnitLookup>>[number]
