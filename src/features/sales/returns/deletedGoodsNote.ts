import { deletedProduct } from '@/books/stock/deletedGoods'
import { firstNames } from '@/core/catalogue/deleteImpact'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'

const MOST_NAMED = 3

/** Said beside the promise that a whole sale's goods come back to the stock: those of deleted products have no shelf there. */
export function deletedGoodsNote({ items }: Pick<InvoiceRecord, 'items'>): string | undefined {
  const isDeleted = ({ productId, recipe }: InvoiceLine) => !recipe && deletedProduct(productId) !== undefined
  const names = new Set(items.filter(isDeleted).map(({ name }) => `«${name}»`))
  return names.size > 0
    ? `ما حُذف من الأصناف لا يعود إلى المخزون: ${firstNames([...names], MOST_NAMED)}.`
    : undefined
}
