/** What the lines of a cart come to, and the invoice lines that they become. */
import { packLine, qtyOfPacks } from '@/core/catalogue/packs'
import { withoutAbsent } from '@/core/records/record'
import type { InvoiceLine } from '@/core/sales/invoice'
import type { CartLine } from '@/core/till/cart'
import { lineTotal, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import { dishAmount, dishItems } from './dishChoice'

/**
 * An empty list of options counts as none, so such a line is billed as a plain product.
 */
const isDish = ({ options }: CartLine) => Boolean(options?.length)

/** In the product's own unit. */
export function baseQty({ qty, pack }: Pick<CartLine, 'qty' | 'pack'>): Quantity {
  // The quantity on a line with a pack counts packs, so 2 cartons of 24 give 48.
  return pack ? qtyOfPacks(qty, pack) : qty
}

export function cartItems(lines: readonly CartLine[]): InvoiceLine[] {
  return lines.flatMap((line) => {
    // Written as a negation so that NaN is dropped along with zero and negative quantities.
    if (!(line.qty > 0)) return []
    // A dish may give several invoice lines, which `flatMap` joins into one flat list in cart
    // order. An add-on without a known cost is billed at cost 0.
    return isDish(line) ? dishItems(line, (id) => line.addCosts?.[id] ?? 0) : plainItem(line)
  })
}

function plainItem(line: CartLine): InvoiceLine {
  const { productId, name, unitPrice, cost, pack, batchId, units } = line
  const qty = baseQty(line)
  // The order of the fields matters: the pack's fields come after `unitPrice` to replace the price
  // of a carton with that of a piece, and `qty` comes after them in base units. The batch takes
  // the same base quantity.
  return withoutAbsent({
    productId,
    name,
    unitPrice,
    costAtSale: pack ? cost / pack.per : cost,
    ...(pack && packLine(pack, line.qty, unitPrice)),
    qty,
    batches: batchId ? [{ batchId, qty }] : undefined,
    units,
  })
}

export function lineAmount(line: CartLine, decimals: number): MoneyAmount {
  // A plain line is priced in the unit it was sold in: 2 cartons at 10,000 are 20,000, without
  // passing through the fractional price of a piece.
  return isDish(line) ? dishAmount(line, decimals) : lineTotal(line.unitPrice, line.qty, decimals)
}

/** Something that was weighed counts as one piece. */
export function pieceCount(lines: readonly CartLine[]): number {
  return sumOf(lines, ({ qty }) => (Number.isInteger(qty) ? qty : 1))
}
