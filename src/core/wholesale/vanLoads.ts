/** A rep's van: what was loaded in the morning, what he sold, and what came back at night. In base units. */

import { DELETED_PRODUCT, type Product } from '@/core/catalogue/product'
import { addTo, byId, type Rows } from '@/core/records/lists'
import { inOrderOfNames } from '@/core/records/names'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { unitsNowIn } from '@/core/stock/recounts'
import { SHORT_MARK, type StockMove } from '@/core/stock/stockMove'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { isFiniteNumber, roundTo, sumOf } from '@/core/values/numbers'

export type QtyByProduct = Readonly<Record<RecordId, number>>

export type VanLoad = StoredRecord & {
  readonly repUid: string
  readonly repName?: string
  readonly date: IsoDay
  readonly load: QtyByProduct
  /** Absent until the evening count. Empty means counted, and nothing came back. */
  readonly back?: QtyByProduct
  readonly note?: string
  /** When the day's shortfall was taken out of stock. */
  readonly shortBookedAt?: IsoTime
}

export type VanSheetRow = {
  readonly productId: RecordId
  readonly name: string
  readonly loaded: number
  readonly sold: number
  readonly expected: number
  /** Once counted: what came back, and by how much that differs. Below zero, goods are missing. */
  readonly back?: number
  readonly diff?: number
}

export type VanSheet = {
  readonly rows: readonly VanSheetRow[]
  readonly counted: boolean
  /** How many products are short, and by how many units in all. */
  readonly shortItems: number
  readonly shortUnits: number
}

type Documents = Rows<Pick<InvoiceRecord, 'id' | 'type' | 'date' | 'createdAt' | 'createdBy' | 'items'>>

export const roundVanQty = (qty: number) => roundTo(qty, 3)

/** One sheet for a rep and a day: a second load adds to it. */
export function vanLoadId(repUid: string, day: IsoDay): RecordId {
  return `${repUid}_${day}`
}

/** Of the goods that a day was short of. Where two phones book the same day, both write the same moves. */
export function shortMoveId(vanId: RecordId, productId: RecordId): RecordId {
  return `${vanId}${SHORT_MARK}${productId}`
}

/** The van of such a move; nothing for any other. */
export function shortVanId(moveId: RecordId): RecordId | undefined {
  const at = moveId.indexOf(SHORT_MARK)
  return at < 0 ? undefined : moveId.slice(0, at)
}

export function vanQtyProblem(qty: number): string | null {
  return isFiniteNumber(qty) && qty >= 0 ? null : 'الكمية يجب أن تكون صفرًا أو أكثر.'
}

/** The same van, where some of its goods are counted in another unit by now: 24 cans for 2 cartons. */
export function vanInUnitsNow(van: VanLoad, moves: Rows<StockMove>): VanLoad {
  const unitsOn = unitsNowIn(moves)
  // Each save writes all quantities in the units of its moment.
  const saved = { id: van.id, createdAt: van.updatedAt ?? van.createdAt }
  const inUnitsNow = (quantities: QtyByProduct): QtyByProduct =>
    Object.fromEntries(
      Object.entries(quantities).map(([productId, qty]) => [
        productId,
        roundVanQty(qty * unitsOn(saved, { productId, qty })),
      ]),
    )
  return { ...van, load: inUnitsNow(van.load), ...(van.back && { back: inUnitsNow(van.back) }) }
}

/** What the rep sold on a day, less what he took back. */
export function soldByRep(
  invoices: Documents,
  repUid: string,
  day: IsoDay,
  moves?: Rows<StockMove>,
): Map<RecordId, number> {
  const unitsOn = unitsNowIn(moves)
  const sold = new Map<RecordId, number>()
  for (const document of invoices ?? []) {
    if (document.date !== day || document.createdBy !== repUid || !isLedgerDoc(document)) continue
    const sign = document.type === 'return' ? -1 : 1
    for (const line of document.items) {
      const { productId, qty } = line
      if (!productId) continue
      addTo(sold, productId, sign * qty * unitsOn(document, line))
    }
  }
  // Once, or what is rounded off a can would add up over a day.
  return new Map(Array.from(sold, ([productId, qty]) => [productId, roundVanQty(qty)]))
}

/** Lists what was loaded or counted. What he sold besides did not come from the van. */
export function vanSheet(
  van: Pick<VanLoad, 'load' | 'back'> | null | undefined,
  invoices: Documents,
  products: Rows<Pick<Product, 'id' | 'name'>>,
  repUid: string,
  day: IsoDay,
  moves?: Rows<StockMove>,
): VanSheet {
  const counted = Boolean(van?.back)
  const loadedQty = new Map(Object.entries(van?.load ?? {}))
  const backQty = new Map(Object.entries(van?.back ?? {}))
  const soldQty = soldByRep(invoices, repUid, day, moves)

  const rowOf = (productId: RecordId): VanSheetRow => {
    const name = byId(products).get(productId)?.name ?? DELETED_PRODUCT
    const loaded = loadedQty.get(productId) ?? 0
    const sold = soldQty.get(productId) ?? 0
    const expected = roundVanQty(loaded - sold)
    const back = backQty.get(productId) ?? 0
    return {
      productId,
      name,
      loaded,
      sold,
      expected,
      ...(counted && { back, diff: roundVanQty(back - expected) }),
    }
  }

  const rows = Array.from(new Set([...loadedQty.keys(), ...backQty.keys()]), rowOf)
  rows.sort(inOrderOfNames)
  const shortfalls = rows.flatMap(({ diff = 0 }) => (diff < 0 ? -diff : []))
  return {
    rows,
    counted,
    shortItems: shortfalls.length,
    shortUnits: roundVanQty(sumOf(shortfalls, (qty) => qty)),
  }
}
