/**
 * Documents that are saved after a product on them was merged into another: from a form that was open already, or while
 * this device has no line and leaves the stored lines alone. Their goods are the other product's from now on. What comes back
 * from the trash may be from before a merge, or from one that was taken back since.
 */
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceLine } from '@/core/sales/invoice'
import type { BatchTake } from '@/core/stock/batches'
import { followedMerges, type MergedInto } from '@/core/stock/merge/mergedInto'
import { asMerged, asParted, type MergedLine } from '@/core/stock/merge/mergedLine'
import type { SoldUnitRef } from '@/core/stock/serials'
import { exceeds } from '@/core/stock/valuation'
import { sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'

type NamingGoods = MergedLine & {
  readonly qty: Quantity
  readonly units?: readonly SoldUnitRef[]
  readonly batchId?: RecordId
  readonly batches?: readonly BatchTake[]
}

/** Goods that are all of the batches or devices that they name are of the product with which these had come. */
export function asTheyCame<Goods extends NamingGoods>(goods: Goods): Goods {
  const qty = Math.abs(goods.qty)
  const { units = NO_ROWS, batchId, batches = batchId ? [{ batchId, qty }] : NO_ROWS } = goods
  const origins = new Set<RecordId | undefined>()
  for (const { id } of units) origins.add(storedRow('serialUnits', id)?.mergedFrom)
  for (const take of batches) origins.add(storedRow('batches', take.batchId)?.mergedFrom)
  const isAll = !exceeds(qty, units.length + sumOf(batches, (take) => take.qty))
  const [mergedFrom] = origins
  return isAll && origins.size === 1 ? withoutAbsent({ ...goods, mergedFrom }) : goods
}

type Line = MergedLine & { readonly recipe?: InvoiceLine['recipe'] }

/** The document as it is where it names no merged product. */
export function withProductsNow<Document extends { readonly items: readonly Line[] }>(
  document: Document,
): Document {
  const merged = followedMerges(getData())
  if (document.items.every((line) => lineNow(line, merged) === line)) return document
  return { ...document, items: document.items.map((line) => lineNow(line, merged)) }
}

function lineNow(line: Line, merged: MergedInto): Line {
  const own = named(line, merged)
  const { recipe } = line
  const uses = recipe?.uses.map((use) => named(use, merged))
  const isUsedNow = uses?.every((use, at) => use === recipe?.uses[at]) ?? true
  return recipe && uses && !isUsedNow ? { ...own, recipe: { ...recipe, uses } } : own
}

/** The one that the line named at first, also where that came back since, or else the one that has its goods now. */
function named<Of extends MergedLine>(line: Of, merged: MergedInto): Of {
  const { productId = '', mergedFrom: first = productId } = line
  const now = storedRow('catalog', first) ? first : (merged.get(first) ?? productId)
  if (now === productId) return line
  return now === first ? asParted(line, now) : asMerged(line, now)
}
