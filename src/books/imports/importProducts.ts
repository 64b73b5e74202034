/**
 * Writes a planned sheet of products, row by row through the ordinary save. The first refusal ends it, and tells what
 * had been written.
 */

import { saveProduct } from '@/books/catalogue/saveProduct'
import { startLongRun } from '@/books/frame/longRun'
import type { Product } from '@/core/catalogue/product'
import type { ProductInput } from '@/core/catalogue/productInput'
import {
  type ImportCounts,
  type ImportProgress,
  type ProductImportRow,
  stoppedImport,
} from '@/core/imports/plannedRows'
import { groupBy } from '@/core/records/lists'
import { type ImportMark, type RecordId, withoutAbsent } from '@/core/records/record'
import { normalizeArabic } from '@/core/values/arabicText'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

export async function applyProductImport(
  plannedRows: readonly ProductImportRow[],
  onProgress?: ImportProgress,
  mark?: ImportMark,
): Promise<ImportCounts> {
  requireUid()
  const rows = plannedRows.filter(({ outcome }) => outcome !== 'skip')
  const names = nameIndex()
  const nextStep = startLongRun()
  let added = 0
  for (const [index, row] of rows.entries()) {
    try {
      await nextStep()
      const match = row.existingId ? storedRow('catalog', row.existingId) : names.productCalled(row.name)
      const id = match ? await updateProduct(match, row) : await addProduct(row, mark)
      names.add(row.name, id)
      if (!match) added++
    } catch (error) {
      if (!(error instanceof LedgerRefusal)) throw error
      throw new LedgerRefusal(stoppedImport({ added, updated: index - added }, error.message))
    }
    onProgress?.(index + 1, rows.length)
  }
  return { added, updated: rows.length - added }
}

function addProduct(row: ProductImportRow, mark: ImportMark | undefined): Promise<RecordId> {
  return saveProduct(withoutAbsent({ ...statedFields(row), stock: row.stock, imported: mark }))
}

/** The sheet's stock arrives as a move, so that the product's history still adds up to it. */
function updateProduct({ id }: Product, row: ProductImportRow): Promise<RecordId> {
  return saveProduct(withoutAbsent({ ...statedFields(row), id, stock: row.stock }), 'من ملف الأصناف')
}

/** A field that the row does not state is not named, and so stays as it is stored. */
function statedFields(row: ProductImportRow): ProductInput {
  return withoutAbsent({
    name: row.name,
    barcode: row.barcode,
    salePrice: row.salePrice,
    costPrice: row.costPrice,
    trackStock: tracksStock(row),
    lowStockAt: row.lowStockAt,
    unit: row.unit,
    expiresAt: row.expiresAt,
    scientificName: row.scientificName,
    wholesalePrice: row.wholesalePrice,
    categoryId: row.categoryId,
    supplierId: row.supplierId,
  })
}

function tracksStock({ stock, lowStockAt }: ProductImportRow): boolean | undefined {
  if (lowStockAt !== undefined) return true
  return stock === undefined ? undefined : stock > 0
}

/** The catalogue by name, kept up through the run: folding every name anew for each row would take minutes. */
function nameIndex() {
  const byName = groupBy<Pick<Product, 'id' | 'name'>, string>(getData().catalog, ({ name }) =>
    normalizeArabic(name),
  )
  return {
    add(name: string, id: RecordId): void {
      const key = normalizeArabic(name)
      byName.set(key, [...(byName.get(key) ?? []), { id, name }])
    },
    productCalled(name: string): Product | undefined {
      const key = normalizeArabic(name)
      // An earlier row may have renamed one of them.
      return (byName.get(key) ?? [])
        .map(({ id }) => storedRow('catalog', id))
        .find((product) => product && normalizeArabic(product.name) === key)
    },
  }
}
