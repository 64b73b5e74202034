/** Goods come back at what their sale says of them. When its price is put right, so is what came back before. */
import { byId, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import { oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import { linkedIds } from './dues'
import type { InvoiceRecord } from './invoice'
import { linkedAllocations, returnsOfSale, returnTerms, salesUndoneBy } from './returns'
import { computeTotals, isSameBill, withTax } from './totals'

export type EditedDocument = { readonly before: InvoiceRecord; readonly after: InvoiceRecord }

/** The returns of a sale that come to something else once it is edited. */
export function returnsFollowing(
  { before, after }: EditedDocument,
  documents: Rows<InvoiceRecord>,
  shown: number,
): readonly EditedDocument[] {
  const isFiledAnew = after.projectId !== before.projectId
  if (after.type !== 'sale' || (isSameBill(before, after) && !isFiledAnew)) return NO_ROWS
  const others = recordsWith(linkedIds(after, documents), documents)
  const known = new Map(others.map((document) => [document.id, document])).set(after.id, after)
  const returns = [...returnsOfSale(documents, after.id)].sort(oldestFirst)
  const hasOtherTerms = !isSameBill({ ...before, items: NO_ROWS }, { ...after, items: NO_ROWS })
  return returns.flatMap((back) => {
    const priced = pricedBySales(back, [...known.values()], shown)
    const hasOtherPrice = priced.items.some(({ unitPrice }, at) => unitPrice !== back.items[at]?.unitPrice)
    // More goods on a sale share its discount anew, and whoever has no account can't owe his part of that.
    const stays = !back.customerId && !hasOtherTerms && !hasOtherPrice
    const bill = stays ? back : priced
    const following = isFiledAnew ? filedBySales(bill, [...known.values()]) : bill
    if (following === back) return NO_ROWS
    known.set(back.id, following)
    return { before: back, after: following }
  })
}

/** Under which project goods of these sales come back. */
function projectOfSales(sales: readonly InvoiceRecord[]): RecordId | undefined {
  const [projectId, ...others] = new Set(sales.map((sale) => sale.projectId))
  return others.length === 0 ? projectId : undefined
}

/** A return on the project of its sales, or itself where it stands there, or one of them is gone. */
export function filedBySales(back: InvoiceRecord, documents: Rows<InvoiceRecord>): InvoiceRecord {
  const saleIds = salesUndoneBy(back)
  const sales = recordsWith(saleIds, documents)
  const projectId = projectOfSales(sales)
  const isFiled = sales.length < saleIds.length || projectId === back.projectId
  return isFiled ? back : withoutAbsent({ ...back, projectId })
}

/** A return at what its sales say by now, or itself where that is the same, or where it names none of their lines. */
export function pricedBySales(
  back: InvoiceRecord,
  documents: Rows<InvoiceRecord>,
  shown: number,
): InvoiceRecord {
  const linked = recordsWith(linkedIds(back, documents), documents)
  const known = linked.filter((other) => other.type === 'sale' || oldestFirst(other, back) < 0)
  const goods = linkedAllocations(back.items).map(({ qty, ...line }) => ({ line, qty }))
  const lines = back.items.filter(({ hold }) => hold !== 'retention')
  const sales = goods.flatMap(({ line }) => byId(known).get(line.invoiceId) ?? NO_ROWS)
  if (sales.length === 0 || sales.length < lines.length) return back

  const { decimals, prices, discount: value, tax, held } = returnTerms(goods, known, shown)
  const items = [...lines.map((line, at) => ({ ...line, unitPrice: prices[at] ?? 0 })), ...held]
  const discount = { mode: 'amount', value } as const
  const { subtotal, total } = withTax(computeTotals(items, discount, decimals), tax)
  const priced = withoutAbsent({ ...back, items, discount, taxRate: sales[0]?.taxRate, subtotal, total })
  return isSameBill(back, priced) && back.total === total ? back : priced
}
