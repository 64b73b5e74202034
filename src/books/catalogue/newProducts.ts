/** Goods that were typed on a document and become products with it. Its lines name them by their ids already. */
import type { ProductInput } from '@/core/catalogue/productInput'
import type { RecordId } from '@/core/records/record'
import type { WriteBatch } from '@/platform/database/types'
import { storedRow } from '@/store/state/snapshot'
import { type PlannedProduct, plannedProduct } from './saveProduct'

export type NewProduct = ProductInput & { readonly id: RecordId }

/** Those that an earlier save has not made yet. */
export function yetToBeMade(products: readonly NewProduct[]): readonly NewProduct[] {
  return products.filter(({ id }) => !storedRow('catalog', id))
}

export async function plannedProducts(
  products: readonly NewProduct[],
): Promise<(writes: WriteBatch) => void> {
  const planned: PlannedProduct[] = []
  for (const product of products) planned.push(await plannedProduct(product))
  return (writes) => {
    for (const { write } of planned) write(writes)
  }
}
