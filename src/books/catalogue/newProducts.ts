/** Goods that were typed on a document and become products with it. Its lines name them by their ids already. */
import type { ProductInput } from '@/core/catalogue/productInput'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { WriteBatch } from '@/platform/database/types'
import { storedRow } from '@/store/state/snapshot'
import { type PlannedProduct, plannedProduct } from './saveProduct'

type NewProduct = ProductInput & { readonly id: RecordId }

/** For whoever saves the document, and writes them with it. */
export type NewProducts = {
  /** Without those that an earlier save has made. */
  readonly coming: () => readonly NewProduct[]
  /** `counted` are stored ones whose quantity is followed from now on. */
  readonly planned: (counted?: readonly ProductInput[]) => Promise<(writes: WriteBatch) => void>
}

export function newProducts(typed: readonly NewProduct[]): NewProducts {
  const coming = () => typed.filter(({ id }) => !storedRow('catalog', id))
  return {
    coming,
    async planned(counted = NO_ROWS) {
      const planned: PlannedProduct[] = []
      for (const product of [...coming(), ...counted]) planned.push(await plannedProduct(product))
      return (writes) => {
        for (const { write } of planned) write(writes)
      }
    },
  }
}
