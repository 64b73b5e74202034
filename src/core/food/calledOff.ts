/** Single dishes of an order that the customer gives up while the kitchen has still to make them. */
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { ReturnAllocation } from '@/core/sales/returns'
import { roundQty } from '@/core/values/units'
import { type CounterOrder, liveLine, type OrderLine, orderLines } from './order'

type CalledOff = {
  readonly sale: Pick<InvoiceRecord, 'id' | 'items'>
  /** The goods of the sale that come back. */
  readonly back: readonly Pick<ReturnAllocation, 'lineIndex' | 'qty'>[]
  /** Of what takes the goods back: the same dishes are not called off twice. */
  readonly by: RecordId
  readonly mark: NonNullable<OrderLine['void']>
}

/** The lines of the order that change. Of three dishes in one line, one that is called off gets a line of its own. */
export function calledOffLines(
  order: Pick<CounterOrder, 'lines' | 'bills'>,
  { sale, back, by, mark }: CalledOff,
): Readonly<Record<string, Partial<OrderLine>>> {
  const billed = new Set(order.bills?.[sale.id]?.lineKeys)
  const lines = orderLines(order).filter(([key]) => billed.has(key))
  const changes = back.flatMap(({ lineIndex, qty }): (readonly [string, Partial<OrderLine>])[] => {
    const item = sale.items[lineIndex]
    // What was added to a dish stands behind it on the sale, and within its line on the order.
    const place = sale.items.slice(0, lineIndex).filter(({ addOn }) => !addOn).length
    const [key, line] = lines[place] ?? []
    if (!key || !line || !item || item.addOn || line.pack || !liveLine(line)) return []
    // The order goes on naming a product that was merged into another since.
    if (line.productId !== (item.mergedFrom ?? item.productId)) return []
    if (qty >= line.qty) return [[key, { void: mark }]]
    return [
      [key, portionOf(line, line.qty - qty)],
      [`${key}-${by}`, { ...line, ...portionOf(line, qty), void: mark }],
    ]
  })
  return Object.fromEntries(changes)
}

function portionOf({ qty: ordered, parts }: OrderLine, qty: number): Pick<OrderLine, 'qty' | 'parts'> {
  const share = qty / ordered
  const its = parts?.map((part) => ({ ...part, qty: roundQty(part.qty * share) }))
  return { qty: roundQty(qty), ...(its && { parts: its }) }
}
