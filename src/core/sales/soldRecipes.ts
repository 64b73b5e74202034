/** Gives the lines of an invoice their recipes: costed once, at the sale, and carried unchanged from then on. */

import { type Catalogue, productsById } from '@/core/catalogue/product'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { isMadeToOrder } from '@/core/catalogue/recipes'
import { groupBy, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from './invoice'

type Sources = {
  readonly catalog: Catalogue
  readonly invoiceOf: (id: RecordId) => Pick<InvoiceRecord, 'items'> | undefined
  /** The saved version of the invoice, when it is being edited. */
  readonly existing?: Pick<InvoiceRecord, 'items'>
}

type LineCosting = Pick<InvoiceLine, 'costAtSale' | 'recipe'>

/**
 * A recipe that comes in with a line is dropped; only the sources decide. A return looks to its
 * source line first, then an edit to the saved lines, and the catalogue is asked last.
 */
export function linesWithRecipes(
  lines: readonly InvoiceLine[],
  { catalog, invoiceOf, existing }: Sources,
): InvoiceLine[] {
  const savedByProduct = groupBy(existing?.items, (line) => line.productId)

  function costingOf({ productId, omit, sourceId, sourceLine }: InvoiceLine): LineCosting | undefined {
    // Compared with undefined because 0 is the first line. If the source isn't found, the line
    // gets no costing, rather than today's.
    if (sourceId && sourceLine !== undefined) return invoiceOf(sourceId)?.items[sourceLine]
    if (!productId) return undefined

    const saved = savedByProduct.get(productId)
    // The same product may be saved twice with different things left out. Without an exact match
    // the first one's costing serves, so an edit never brings in today's prices.
    if (saved) return saved.find((line) => omitKey(line.omit) === omitKey(omit)) ?? saved[0]
    return costingNow(productId, omit, catalog)
  }

  return lines.map(({ recipe: _given, ...line }) => {
    const costing = costingOf(line)
    // A saved line without a recipe leaves the cost as it came in.
    return costing?.recipe ? { ...line, costAtSale: costing.costAtSale, recipe: costing.recipe } : line
  })
}

function omitKey(omit: Rows<RecordId> = []): string {
  // Sorted, so that the order of leaving out doesn't matter, and on a copy, since sort would
  // reorder the line's own list.
  return [...omit].sort().join()
}

function costingNow(productId: RecordId, omit: Rows<RecordId>, catalog: Catalogue): LineCosting | undefined {
  const product = productsById(catalog).get(productId)
  if (!product || !isMadeToOrder(product)) return undefined

  const { cost, uses, absorbed, madeAlong, cycle } = recipeCost(product, catalog, { omit })
  // A recipe that leads back to itself has no cost to record.
  return cycle ? undefined : { costAtSale: cost, recipe: withoutAbsent({ uses, absorbed, madeAlong }) }
}
