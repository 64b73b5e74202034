/**
 * A line of the editor, and its way from and to a stored line. The editor holds what the user sees:
 * texts, counted in packs where the line sells packs. A stored line holds numbers, in base units.
 */
import { type PackSize, packLine, packOfLine } from '@/core/catalogue/packs'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceLine } from '@/core/sales/invoice'
import type { SoldUnitRef } from '@/core/stock/serials'
import { isAsSaved } from '@/core/stock/unsavedLines'
import type { IsoTime } from '@/core/values/days'
import { type MoneyAmount, parseMoney, roundUnitCost, toDecimalString } from '@/core/values/money'
import { isFiniteNumber, roundHalfAway, roundTo } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'

export type EditLine = {
  readonly key: string
  readonly name: string
  /** Absent for an item typed by hand. */
  readonly productId?: RecordId
  readonly qty: string
  /** Of one unit, or of one pack, and so is the cost. */
  readonly price: string
  readonly cost: MoneyAmount
  /** The price as it was filled in. While the two are equal the line follows the customer's prices. */
  readonly auto?: string
  /** The price to the last fraction, where a change of the unit has rounded its text. */
  readonly exactPrice?: MoneyAmount
  readonly pack?: PackSize
  /** Since when the product's unit was counted as it was chosen: '' from the first day. */
  readonly unitSince?: IsoTime
  /** The numbered devices on it, whose count is then the quantity. Empty while they are yet to be chosen. */
  readonly units?: readonly SoldUnitRef[]
  /** A typed item that becomes a product when the document is saved. */
  readonly toCatalogue?: boolean
  readonly hold?: InvoiceLine['hold']
  readonly area?: { readonly unit?: string }
  /** The stored line that it was opened from. */
  readonly saved?: InvoiceLine
  /** The line of another document that gave it its figures. */
  readonly copied?: InvoiceLine
}

export function blankLine(): EditLine {
  return { key: newId(), name: '', qty: '1', price: '', cost: 0 }
}

export function qtyText(qty: number): string {
  return isFiniteNumber(qty) ? String(roundTo(qty, 3)) : ''
}

/** How many units, packs or devices the line sells. */
export function countOf({ units, qty }: Pick<EditLine, 'units' | 'qty'>): number {
  return units ? units.length : parseQty(qty)
}

/** No price is known of it, and nobody has typed one. A 0 that was typed is a gift. */
export function isUnpriced({ price, auto }: Pick<EditLine, 'price' | 'auto'>): boolean {
  return parseMoney(price) === 0 && (price === '' || price === auto)
}

export function withDevices(line: EditLine, units: readonly SoldUnitRef[]): EditLine {
  return { ...line, units, qty: String(units.length) }
}

export function editLineOf(saved: InvoiceLine, decimals: number): Omit<EditLine, 'key'> {
  const { productId, name, qty, unitPrice, costAtSale = 0, packQty, hold, units } = saved
  const pack = packOfLine(saved)
  const per = pack?.per ?? 1
  return withoutAbsent({
    productId,
    name,
    qty: qtyText(pack && packQty ? packQty : qty),
    price: toDecimalString(roundHalfAway(unitPrice * per), decimals),
    cost: roundUnitCost(costAtSale * per),
    pack,
    hold,
    area: saved.area ? withoutAbsent({ unit: saved.unit }) : undefined,
    units: units?.length ? units : undefined,
    saved,
  })
}

export function itemOfLine(line: EditLine, decimals: number): InvoiceLine {
  const { productId, pack, area, units } = line
  const base = isAsSaved(line) ? line.saved : undefined
  const count = countOf(line)
  const per = pack?.per ?? 1
  const model = base ?? line.copied
  const exact = model && untouchedFigures(line, model, decimals)
  const price = parseMoney(line.price, decimals)
  const typed = pack ? packLine(pack, count, price) : { qty: count, unitPrice: price }

  return withoutAbsent({
    ...base,
    productId,
    name: line.name.trim(),
    qty: exact?.qty ?? typed.qty,
    unitPrice: exact?.unitPrice ?? typed.unitPrice,
    costAtSale: exact?.costAtSale ?? line.cost / per,
    packUnit: pack?.unit,
    packQty: pack && count,
    hold: line.hold,
    area: area ? true : undefined,
    unit: area?.unit ?? base?.unit,
    units: units?.length ? units : undefined,
    // A new line tells since when its unit is counted. The books put the time of the save in its place.
    addedAt: base ? base.addedAt : line.unitSince,
  })
}

/** The stored figures whose texts were left alone. The texts are rounded: read back, they would drift. */
function untouchedFigures(line: EditLine, base: InvoiceLine, decimals: number): Partial<InvoiceLine> {
  const opened = editLineOf(base, decimals)
  if (opened.pack?.unit !== line.pack?.unit || opened.pack?.per !== line.pack?.per) return {}
  return {
    qty: !line.units && line.qty === opened.qty ? base.qty : undefined,
    unitPrice: line.price === opened.price ? base.unitPrice : undefined,
    costAtSale: line.cost === opened.cost ? (base.costAtSale ?? 0) : undefined,
  }
}
