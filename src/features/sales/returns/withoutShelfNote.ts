import { deletedProduct } from '@/books/stock/deletedGoods'
import { wasReadyMade } from '@/books/stock/readyMade'
import { firstNames } from '@/core/catalogue/deleteImpact'
import type { InvoiceRecord } from '@/core/sales/invoice'

const MOST_NAMED = 3

/** Said beside the promise that a whole sale's goods come back to the stock: some have no shelf there any more. */
export function withoutShelfNote({ id, items }: Pick<InvoiceRecord, 'id' | 'items'>): string | undefined {
  const deleted = items.filter(({ productId, recipe }) => !recipe && deletedProduct(productId) !== undefined)
  const ready = items.filter(({ productId }, lineIndex) =>
    wasReadyMade({ productId, invoiceId: id, lineIndex }),
  )
  const notes = [
    { what: 'ما حُذف من الأصناف لا يعود إلى المخزون', lines: deleted },
    { what: 'ما يُخصم بيعه الآن من مكوناته لا يعود جاهزًا إلى المخزون', lines: ready },
  ].flatMap(({ what, lines }) => {
    const names = new Set(lines.map(({ name }) => `«${name}»`))
    return names.size > 0 ? `${what}: ${firstNames([...names], MOST_NAMED)}.` : []
  })
  return notes.length > 0 ? notes.join(' ') : undefined
}
