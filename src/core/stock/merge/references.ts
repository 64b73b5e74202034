/**
 * Pointing the documents and recipes that name one product at another. It is asked for one product at a time, and so
 * goes through the books once: an index of every sale by its products would take fifty times as long to build.
 */
import type { Product } from '@/core/catalogue/product'
import type { RecipeLine } from '@/core/catalogue/recipes'
import { addTo, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import type { StockMove } from '@/core/stock/stockMove'
import { roundQty } from '@/core/values/units'
import { asMerged, type MergedLine } from './mergedLine'
import type { DocumentNotes, MergeBooks, ReferenceWrites, UsePlace } from './mergeRecord'

type Naming = MergedLine

type Swapped<Row> = { readonly rows: readonly Row[]; readonly at: readonly number[] }

/** The rows with one product in the place of another, and where that was; nothing where they don't name it. */
export function swapLines<Row extends Naming>(
  rows: readonly Row[] | undefined,
  from: RecordId,
  to: RecordId,
): Swapped<Row> | undefined {
  if (!rows?.some(({ productId }) => productId === from)) return undefined
  return {
    rows: rows.map((row) => (row.productId === from ? asMerged(row, to) : row)),
    at: rows.flatMap(({ productId }, place) => (productId === from ? place : NO_ROWS)),
  }
}

/** A recipe's lines with one product in the place of another. Two lines that then name one product become one. */
export function foldLines(lines: readonly RecipeLine[], from: RecordId, to: RecordId): RecipeLine[] {
  const quantities = new Map<RecordId, number>()
  for (const { productId, qty } of lines) addTo(quantities, productId === from ? to : productId, qty)
  return Array.from(quantities, ([productId, qty]) => ({ productId, qty: roundQty(qty) }))
}

export function hasIngredient({ recipe }: Pick<Product, 'recipe'>, id: RecordId): boolean {
  return !!recipe?.lines.some(({ productId }) => productId === id)
}

/** Those that still name what was merged into it before are its own as well. */
export function movesOf(
  { id, mergedIds = NO_ROWS }: Pick<Product, 'id' | 'mergedIds'>,
  { stockMoves = NO_ROWS }: MergeBooks,
): StockMove[] {
  return stockMoves.filter(({ productId }) => productId === id || mergedIds.includes(productId))
}

type Found = {
  readonly writes: Omit<ReferenceWrites, 'patches' | 'menuPut' | 'menuRemove'>
  readonly notes: DocumentNotes
}

export function references(books: MergeBooks, keepId: RecordId, dropId: RecordId): Found {
  function swapEach<Row extends { readonly id: RecordId }, Line extends Naming>(
    records: Rows<Row>,
    linesOf: (row: Row) => readonly Line[],
  ) {
    return (records ?? NO_ROWS).flatMap((record) => {
      const swapped = swapLines(linesOf(record), dropId, keepId)
      return swapped ? { id: record.id, ...swapped } : NO_ROWS
    })
  }

  const moves = movesOf({ id: dropId }, books).map(({ id }) => id)
  const invoices = invoicesNaming(dropId, books).map((invoice) => swapSold(invoice, dropId, keepId))
  const purchases = swapEach(books.purchases, ({ items }) => items)
  const recurring = swapEach(books.recurring, ({ lines }) => lines)
  const recipes = (books.catalog ?? NO_ROWS).flatMap(({ id, recipe }) =>
    recipe && id !== keepId && id !== dropId && hasIngredient({ recipe }, dropId) ? { id, recipe } : NO_ROWS,
  )
  return {
    writes: {
      moves,
      invoices: invoices.map(({ id, items }) => ({ id, items })),
      purchases: purchases.map(({ id, rows: items }) => ({ id, items })),
      recurring: recurring.map(({ id, rows: lines }) => ({ id, lines })),
      recipes: recipes.map(({ id, recipe }) => ({
        id,
        recipe: { ...recipe, lines: foldLines(recipe.lines, dropId, keepId) },
      })),
    },
    notes: {
      moves,
      invoices: invoices.map(({ id, lines, uses }) => ({ id, lines, uses })),
      purchases: purchases.map(({ id, at: lines }) => ({ id, lines })),
      recurring: recurring.map(({ id, at: lines }) => ({ id, lines })),
      recipes: recipes.map(({ id, recipe: { lines } }) => ({ id, lines })),
    },
  }
}

/** A sold dish names its ingredients too. */
function invoicesNaming(id: RecordId, { invoices = NO_ROWS }: MergeBooks): InvoiceRecord[] {
  const namesIt = ({ productId }: Naming) => productId === id
  return invoices.filter(({ items }) =>
    items.some((line) => namesIt(line) || line.recipe?.uses.some(namesIt)),
  )
}

function swapSold({ id, items }: InvoiceRecord, from: RecordId, to: RecordId) {
  const own = swapLines(items, from, to)
  const uses: UsePlace[] = []
  const swapped = (own?.rows ?? items).map((line, lineAt): InvoiceLine => {
    const used = line.recipe && swapLines(line.recipe.uses, from, to)
    if (!line.recipe || !used) return line
    uses.push(...used.at.map((use) => ({ line: lineAt, use })))
    return { ...line, recipe: { ...line.recipe, uses: used.rows } }
  })
  return { id, items: swapped, lines: own?.at ?? [], uses }
}
