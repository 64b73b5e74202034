/**
 * A sale that comes back from the trash, of goods that a production run had made. Once that run is gone too, they are made to order
 * again: no shelf has them, and the sale takes their ingredients.
 */
import { movesOnShelf } from '@/books/stock/deleteProduction'
import { trackedProduct } from '@/books/stock/trackedGoods'
import { isMadeToOrder } from '@/core/catalogue/recipes'
import type { RecordId } from '@/core/records/record'
import { goodsOf } from '@/core/sales/ingredientCosts'
import type { InvoiceLine } from '@/core/sales/invoice'
import { linesWithRecipes } from '@/core/sales/soldRecipes'
import { anchorOf } from '@/core/stock/costAnchor'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import { getData, storedRow } from '@/store/state/snapshot'
import { newMovesOf, placesOf } from './stockEffects'

type Restored = Pick<DeletedInvoice, 'invoice' | 'moves'>

/** The same where all of its goods still have their shelf. */
export function asMadeNow(restored: Restored): Restored {
  const { invoice, moves } = restored
  const gone = moves.filter(({ productId }) => hasLostShelf(productId))
  if (gone.length === 0) return restored
  const isGone = (id: RecordId) => gone.some(({ productId }) => productId === id)
  const items = invoice.items.map((line) =>
    goodsOf(line).some(({ productId }) => isGone(productId)) ? soldToOrder(line) : line,
  )
  const used = items.filter((line) => !invoice.items.includes(line)).flatMap(goodsOf)
  const moved = [...moves, ...used.filter(({ productId }) => trackedProduct(productId))]
  const movedIds = new Set(moved.map(({ productId }) => productId))
  // Ingredients leave their shelves when what was made of them had left its own.
  const usedThen = gone.flatMap((move) => used.map(({ productId }) => ({ ...move, productId })))
  const sale = { ...invoice, items }
  return {
    invoice: sale,
    moves: newMovesOf(sale, placesOf([...moves, ...usedThen]), (id = '') => movedIds.has(id)),
  }
}

function hasLostShelf(productId: RecordId): boolean {
  const product = storedRow('catalog', productId)
  if (!product || !isMadeToOrder(product) || movesOnShelf(productId).length > 0) return false
  return anchorOf(product, getData().stockMoves).qty === 0
}

/** By the recipe of today. What comes back of a sale has the one that its sale has by now. */
function soldToOrder(line: InvoiceLine): InvoiceLine {
  const sources = { catalog: getData().catalog, invoiceOf: (id: RecordId) => storedRow('invoices', id) }
  const [made] = linesWithRecipes([line], sources)
  return made?.recipe ? made : line
}
