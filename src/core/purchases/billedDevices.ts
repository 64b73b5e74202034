/** Which line of a bill has brought each of its numbered devices. */
import type { Books } from '@/core/books'
import { byId, groupBy, groupedBy, NO_ROWS } from '@/core/records/lists'
import type { SerialUnit, SoldUnitRef } from '@/core/stock/serials'
import { roundHalfUp } from '@/core/values/numbers'
import type { BroughtBy } from './billedGoods'
import type { PurchaseItem } from './purchase'

export const devicesByBill = groupedBy(({ purchaseId }: SerialUnit) => purchaseId)

/**
 * The devices of a bill, line by line. Those that no line names are shared out among the lines of their product in order, each up to
 * its quantity, and the last takes the rest.
 */
export function devicesByLine(
  lines: readonly Pick<PurchaseItem, 'productId' | 'qty' | 'unitIds'>[],
  devices: readonly SerialUnit[],
): readonly (readonly SerialUnit[])[] {
  const known = byId(devices)
  const named = lines.map(({ productId, unitIds = NO_ROWS }) =>
    unitIds.flatMap((id) => known.get(id) ?? NO_ROWS).filter((device) => device.productId === productId),
  )
  const taken = new Set(named.flat())
  const open = groupBy(devices, (device) => (taken.has(device) ? undefined : device.productId))
  const lastOf = new Map(lines.map(({ productId }, at) => [productId, at]))
  return lines.map(({ productId = '', qty }, at) => {
    const [own = NO_ROWS, others = []] = [named[at], open.get(productId)]
    const room = lastOf.get(productId) === at ? others.length : Math.max(0, roundHalfUp(qty) - own.length)
    return [...own, ...others.splice(0, room)]
  })
}

type DevicesOfLine = BroughtBy & { readonly units: readonly SoldUnitRef[] }

/** The devices, apart by the line that brought them. Those that were numbered from the shelf have none, and stay together. */
export function devicesApart(
  units: readonly SoldUnitRef[],
  { purchases, serialUnits }: Pick<Books, 'purchases' | 'serialUnits'>,
): readonly DevicesOfLine[] {
  const byBill = groupBy(units, ({ id }) => byId(serialUnits).get(id)?.purchaseId ?? '')
  return Array.from(byBill).flatMap(([purchaseId, ofBill]) => {
    const { items = NO_ROWS } = byId(purchases).get(purchaseId) ?? {}
    const lines = devicesByLine(items, devicesByBill(serialUnits).get(purchaseId) ?? NO_ROWS)
    const byLine = groupBy(ofBill, ({ id }) => lines.findIndex((own) => byId(own).has(id)))
    return Array.from(byLine, ([line, ofLine]) => ({ units: ofLine, purchaseId, line }))
  })
}
