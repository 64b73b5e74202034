/**
 * What was sold to order before its product was made in runs: its ingredients have gone with its sales, and the run that made it would
 * take them again.
 */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { recipeDependents } from '@/core/catalogue/recipes'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { unitsNow, unitsNowOn } from './recounts'
import { movesOfProduct } from './stockMove'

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
  const { dishIds, soldOn } = soldToOrder(product, books)
  const documents = [...new Set(dishIds.flatMap((id) => documentsOfProduct(id, books.invoices)))]
  const runs = movesOfProduct(product.id, books.stockMoves).filter(({ soldBefore }) => soldBefore)
  const untoldSince = (day: IsoDay) =>
    sumOf(documents, (document) => (document.date >= day ? soldOn(document) : 0)) -
    sumOf(runs, (run) => (run.date >= day ? (run.soldBefore?.qty ?? 0) * unitsNow(run, books.stockMoves) : 0))
  const untold = untoldSince(date)
  // An earlier run may have made some of these as well.
  const earlier = untold > 0 ? runs.filter((run) => run.date < date) : []
  return roundQty(Math.min(untold, ...earlier.map((run) => untoldSince(run.date))))
}

/** How many of a product have left to order with a document, also in dishes. Below zero for what came back. */
export function soldToOrder(product: Product, { catalog, stockMoves }: Omit<SoldBooks, 'invoices'>) {
  const { id } = product
  const dishes = new Map([product, ...recipeDependents(catalog, [id])].map((dish) => [dish.id, dish]))
  const onceMade = catalog?.map((each) => (each.id === id ? { ...each, trackStock: true } : each))
  function inOne({ productId = '', omit, recipe, restock }: InvoiceLine): Quantity {
    const dish = dishes.get(productId)
    // A dish that was sold since has taken it off its shelf.
    if (!dish || !recipe || restock === false || recipe.uses.some((use) => use.productId === id)) return 0
    if (productId === id) return 1
    return recipeCost(dish, onceMade, { omit }).uses.find((use) => use.productId === id)?.qty ?? 0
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
