/** The parts and the labour of a ticket as they are typed. */
import { newId, withoutAbsent } from '@/core/records/record'
import type { WorkOrderLineInput } from '@/core/repairs/intake'
import type { WorkOrder, WorkOrderLine } from '@/core/repairs/workOrders'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import type { ProductPick } from '@/features/catalogue/picker/picks'

/**
 * Quantity and price stay text while they are typed, so a half-written number is not rewritten
 * under the user's hand. lineOf is where they become numbers.
 */
export type LineRow = Pick<WorkOrderLine, 'kind' | 'productId' | 'name'> & {
  readonly key: string
  readonly qty: string
  readonly price: string
  /** What the price was filled in with. */
  readonly filled?: MoneyAmount
  /** A typed part that is to be kept in the catalogue. */
  readonly toCatalogue?: boolean
}

/**
 * Keys are made from the ticket id and the position, so the same ticket gives the same keys each
 * time: the second line of "work-order-1" is "work-order-1-1". `filled` keeps the stored amount
 * beside its text for lineOf.
 */
export function rowsOf({ id, lines = [] }: Pick<WorkOrder, 'id' | 'lines'>, decimals: number): LineRow[] {
  return lines.map(({ kind, productId, name, qty, unitPrice }, at) => ({
    key: `${id}-${at}`,
    kind,
    productId,
    name,
    qty: String(qty),
    price: toDecimalString(unitPrice, decimals),
    filled: unitPrice,
  }))
}

/**
 * A pick without a product is a typed part: no product id, an empty price and nothing in `filled`.
 * The fresh key keeps two rows of one product apart.
 */
export function partRow({ name, product, qty, toCatalogue }: ProductPick, decimals: number): LineRow {
  return {
    key: newId(),
    kind: 'part',
    productId: product?.id,
    name,
    qty: String(qty),
    price: product ? toDecimalString(product.salePrice, decimals) : '',
    filled: product?.salePrice,
    toCatalogue,
  }
}

export const labourRow = (): LineRow => ({ key: newId(), kind: 'labour', name: '', qty: '1', price: '' })

export function lineOf({ kind, productId, name, qty, price, filled }: LineRow, decimals: number) {
  // The text goes in together with the amount that it was filled in from; for labour and typed
  // parts there is no such amount.
  const unitPrice = parseFilled(price, decimals, filled)
  return withoutAbsent({ productId, name, qty: parseQty(qty), unitPrice, kind }) satisfies WorkOrderLineInput
}
