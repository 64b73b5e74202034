/**
 * What was sold to order before its product was made in runs: its ingredients have gone with its sales, and the run that made it would
 * take them again.
 */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { recipeDependents } from '@/core/catalogue/recipes'
import { groupBy, NO_ROWS, perRecord, rememberLast } from '@/core/records/lists'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { unitsNow, unitsNowOn } from './recounts'
import { movesOfProduct, type StockMove } from './stockMove'

type SoldBooks = Pick<Books, 'catalog' | 'invoices' | 'stockMoves'>

/** What a run of this day may have made, and was sold before any run told of it. */
export function soldBeforeRuns(product: Product, date: IsoDay, books: SoldBooks): Quantity {
  const { id, trackStock, trackedByRun, stock } = product
  const hasRun = () => movesOfProduct(id, books.stockMoves).some((move) => move.productionId && move.qty > 0)
  // Whoever began to follow it by himself has told what was left.
  if (trackStock && !trackedByRun && (stock > 0 || hasRun())) return 0
  return Math.max(0, soldUntold(product, date, books))
}

/** How many were sold to order since this day beyond those that runs tell of. Below zero where some of these sales are gone. */
export function soldUntold(product: Product, date: IsoDay, books: SoldBooks): Quantity {
  const { catalog, invoices, stockMoves } = books
  const { documentsOn, soldWith } = soldByDay(product, catalog, invoices, stockMoves)
  const runs = movesOfProduct(product.id, stockMoves).filter(({ soldBefore }) => soldBefore)
  const runsOn = groupBy(runs, (run) => run.date)
  const toldBy = (told: readonly StockMove[]) =>
    sumOf(told, (run) => (run.soldBefore?.qty ?? 0) * unitsNow(run, stockMoves))

  const [first = date] = [date, ...runsOn.keys()].sort()
  const days = [...new Set([date, ...documentsOn.keys(), ...runsOn.keys()])].filter((day) => day >= first)
  let untold = Number.POSITIVE_INFINITY
  let untoldSince = 0
  for (const day of days.sort().reverse()) {
    const ofDay = runsOn.get(day) ?? NO_ROWS
    const others = ofDay.filter(({ soldBefore }) => soldBefore?.areOthers)
    const own = ofDay.filter((run) => !others.includes(run))
    untoldSince += soldWith(documentsOn.get(day) ?? NO_ROWS) - toldBy(own)
    // An earlier run may have made some of these as well. And what no run of its own day had made may be of an earlier day, whose
    // run is typed later.
    if (day === date || (day < date && ofDay.length > 0))
      untold = Math.min(untold, untoldSince - toldBy(others))
    if (day === date && untold <= 0) break
  }
  return roundQty(untold)
}

/** Bread may be sold to order and typed as a run each evening: after a year, each run asks for all the days since. */
const soldByDay = rememberLast(
  (
    product: Product,
    catalog: SoldBooks['catalog'],
    invoices: SoldBooks['invoices'],
    stockMoves: SoldBooks['stockMoves'],
  ) => {
    const { dishIds, soldOn } = soldToOrder(product, { catalog, stockMoves })
    const documents = new Set(dishIds.flatMap((id) => documentsOfProduct(id, invoices)))
    return {
      documentsOn: groupBy(documents, (document) => document.date),
      soldWith: perRecord((ofDay: readonly InvoiceRecord[]) => sumOf(ofDay, soldOn)),
    }
  },
)

/** How many of a product have left to order with a document, also in dishes. Below zero for what came back. */
export function soldToOrder(product: Product, { catalog, stockMoves }: Omit<SoldBooks, 'invoices'>) {
  const { id } = product
  const dishes = new Map([product, ...recipeDependents(catalog, [id])].map((dish) => [dish.id, dish]))
  const onceMade = catalog?.map((each) => (each.id === id ? { ...each, trackStock: true } : each))
  const takenBy = (dish: Product, omit?: InvoiceLine['omit']): Quantity =>
    recipeCost(dish, onceMade, { omit }).uses.find((use) => use.productId === id)?.qty ?? 0
  const takenByWhole = perRecord((dish: Product) => takenBy(dish))
  function inOne({ productId = '', omit, recipe, restock }: InvoiceLine): Quantity {
    const dish = dishes.get(productId)
    // A dish that was sold since has taken it off its shelf.
    if (!dish || !recipe || restock === false || recipe.uses.some((use) => use.productId === id)) return 0
    if (productId === id) return 1
    return omit ? takenBy(dish, omit) : takenByWhole(dish)
  }
  function soldOn(document: InvoiceRecord): Quantity {
    if (document.type === 'quote') return 0
    const qty = sumOf(document.items, (line) => {
      const each = inOne(line)
      return each && each * line.qty * unitsNowOn(document, line, stockMoves)
    })
    return document.type === 'return' ? -qty : qty
  }
  return { dishIds: [...dishes.keys()], soldOn }
}
