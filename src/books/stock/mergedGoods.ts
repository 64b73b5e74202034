/**
 * Documents that are saved after a product on them was merged into another: from a form that was open already, or while
 * this device has no line and leaves the stored lines alone. Their goods are the other product's from now on.
 */
import type { InvoiceLine } from '@/core/sales/invoice'
import { type MergedInto, mergedInto } from '@/core/stock/merge/mergedInto'
import { getData, storedRow } from '@/store/state/snapshot'

type Line = { readonly productId?: string; readonly recipe?: InvoiceLine['recipe'] }

/** The document as it is where it names no merged product. */
export function withProductsNow<Document extends { readonly items: readonly Line[] }>(
  document: Document,
): Document {
  const merged = mergedInto(getData().catalog)
  if (merged.size === 0) return document
  const items = document.items.map((line) => lineNow(line, merged))
  return items.every((line, at) => line === document.items[at]) ? document : { ...document, items }
}

/** One that came back speaks for itself. */
function idNow(id: string, merged: MergedInto): string {
  return storedRow('catalog', id) ? id : (merged.get(id) ?? id)
}

function lineNow(line: Line, merged: MergedInto): Line {
  const { productId, recipe } = line
  const now = productId && idNow(productId, merged)
  const uses = recipe?.uses.map((use) => ({ ...use, productId: idNow(use.productId, merged) }))
  const isUsedNow = uses?.every((use, at) => use.productId === recipe?.uses[at]?.productId) ?? true
  if (now === productId && isUsedNow) return line
  return { ...line, ...(now && { productId: now }), ...(recipe && uses && { recipe: { ...recipe, uses } }) }
}
