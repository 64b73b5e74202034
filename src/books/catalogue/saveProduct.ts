/** Creating and editing a product of the catalogue. */

import { refreshRecipeCosts } from '@/books/stock/recipeCosts'
import { priceSnapshot } from '@/core/activity/snapshots'
import type { Product } from '@/core/catalogue/product'
import { buildProduct, type ProductInput } from '@/core/catalogue/productInput'
import { recipeProblem } from '@/core/catalogue/recipeCost'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { type Quantity, roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { incrementBy } from '@/store/writes/fieldValues'
import { requireUid, userDoc } from '@/store/writes/paths'
import { putDoc, putDocKeeping, updateDoc } from '@/store/writes/primitives'

/**
 * `stock` is meant for the opening stock of a new product. That of a stored one is changed with
 * `adjustStock`: given here, it leaves no move, and so shows as drift.
 */
export async function saveProduct(input: ProductInput): Promise<RecordId> {
  requireUid()
  const id = input.id || newId()
  const stored = storedRow('catalog', id)
  const { catalog } = getData()
  const product = buildProduct(input, { id, stored, catalog, now: isoTime() })
  if (product.recipe) refuseIf(recipeProblem(id, product.recipe, catalog))

  if (!stored) {
    await putDoc('catalog', withoutAbsent(product))
    return id
  }
  await putDocKeeping('catalog', product, ['stock'])
  await bringStockTo(input.stock, stored)
  await passCostOn(stored, product)
  auditPrices(stored, product)
  return id
}

/** By the difference, so that what another phone sells meanwhile still counts. */
async function bringStockTo(wanted: Quantity | undefined, { id, stock }: Product): Promise<void> {
  const step = roundQty((wanted ?? stock) - stock)
  if (step !== 0) await updateDoc(userDoc('catalog', id), { stock: incrementBy(step) })
}

async function passCostOn(before: Product, { id, costPrice, trackStock, recipe }: Product): Promise<void> {
  const isSame =
    costPrice === before.costPrice &&
    trackStock === before.trackStock &&
    JSON.stringify(recipe) === JSON.stringify(before.recipe)
  if (!isSame) await refreshRecipeCosts(new Map([[id, { costPrice, trackStock, recipe }]]))
}

function auditPrices(before: Product, after: Product): void {
  if (before.salePrice === after.salePrice && before.costPrice === after.costPrice) return
  recordAudit({
    action: 'price',
    coll: 'catalog',
    docId: before.id,
    label: `صنف ${before.name}`,
    before: priceSnapshot(before),
    after: priceSnapshot(after),
  })
}
