/** A line of goods that go back to a supplier: texts, as the user typed them, in packs where he chose one. */
import { packOf } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { billedCost } from '@/core/purchases/billedCost'
import type { Purchase, PurchaseReturnItem } from '@/core/purchases/purchase'
import { byId, groupBy, type Rows } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { type LiveBatch, looseQty } from '@/core/stock/batches'
import type { SerialUnit, SoldUnitRef } from '@/core/stock/serials'
import type { StockMove } from '@/core/stock/stockMove'
import { type MoneyAmount, parseUnitCost, roundUnitCost, unitCostText } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { type Quantity, roundQty } from '@/core/values/units'

export type ReturnFormLine = {
  readonly key: string
  readonly productId?: RecordId
  readonly name: string
  /** The empty text for stock that has no expiry day. */
  readonly batchId: RecordId
  /** The pack's, or the empty text for the base unit. */
  readonly unit: string
  readonly qty: string
  /** Of one unit, or of one pack. */
  readonly cost: string
  /** The cost as it was filled in. One that differs was typed. */
  readonly auto?: string
  /** The numbered devices, whose count is then the quantity. Empty while they are yet to be chosen. */
  readonly units?: readonly SoldUnitRef[]
}

/** What there is of a product, in which batches, and the bills that may have brought it. */
export type Shelf = {
  readonly product: Product
  readonly live: readonly LiveBatch[]
  /** To whom it goes back. */
  readonly supplierId?: RecordId
  readonly purchases?: Rows<Purchase>
  readonly stockMoves?: Rows<StockMove>
  readonly serialUnits?: Rows<SerialUnit>
}

export function blankLine(): ReturnFormLine {
  return { key: newId(), name: '', batchId: '', unit: '', qty: '1', cost: '' }
}

function perUnit(unit: string, product: Pick<Product, 'packs'> | undefined): Quantity {
  return (product && packOf(product, unit)?.per) ?? 1
}

type FromShelf = Pick<ReturnFormLine, 'batchId' | 'unit' | 'units'>

const batchOf = ({ live }: Shelf, batchId: RecordId) => live.find(({ batch }) => batch.id === batchId)?.batch

const billOf = ({ id }: SoldUnitRef, { serialUnits }: Shelf) => byId(serialUnits).get(id)?.purchaseId

/** Each device was billed on the day it came. Of several that go back together, one costs their average. */
function billedOn(shelf: Shelf, { batchId, units }: Omit<FromShelf, 'unit'>) {
  const { product, supplierId } = shelf
  const bills = units?.length
    ? units.map((unit) => billOf(unit, shelf))
    : [batchOf(shelf, batchId)?.purchaseId]
  const billed = bills.flatMap(
    (purchaseId) => billedCost(shelf, { productId: product.id, purchaseId, supplierId }) ?? [],
  )
  if (billed.length === 0) return undefined
  return {
    unitCost: sumOf(billed, ({ unitCost }) => unitCost) / billed.length,
    isHisCredit: billed.some(({ isHisCredit }) => isHisCredit),
  }
}

function textOf(unitCost: MoneyAmount, unit: string, { product }: Shelf, decimals: number): string {
  const cost = roundUnitCost(unitCost * perUnit(unit, product))
  return cost > 0 ? unitCostText(cost, decimals) : ''
}

/** What the goods cost, or what he billed where he gives back that alone. Without a known cost it is left to be typed. */
function costText(shelf: Shelf, from: FromShelf, decimals: number): string {
  const billed = billedOn(shelf, from)
  const stoodAt = batchOf(shelf, from.batchId)?.unitCost ?? shelf.product.costPrice
  return textOf(billed?.isHisCredit ? billed.unitCost : stoodAt, from.unit, shelf, decimals)
}

/** What the supplier billed for them, where that is another price than the line has. */
export function otherBilledText(line: ReturnFormLine, shelf: Shelf, decimals: number): string | undefined {
  const text = billedText(line, shelf, decimals)
  return text === line.cost ? undefined : text || undefined
}

const billedText = (line: ReturnFormLine, shelf: Shelf, decimals: number) =>
  textOf(billedOn(shelf, line)?.unitCost ?? 0, line.unit, shelf, decimals)

type PickedGoods = { readonly shelf: Shelf; readonly qty: number | string; readonly hasDevices: boolean }

/** Out of the loose stock while there is any, else out of the batch that expires first. */
export function pickedLine({ shelf, qty, hasDevices }: PickedGoods, decimals: number): ReturnFormLine {
  const { product, live } = shelf
  const batchId = looseQty(product, live) > 0 ? '' : (live[0]?.batch.id ?? '')
  const auto = costText(shelf, { batchId, unit: '' }, decimals)
  return withoutAbsent({
    ...blankLine(),
    productId: product.id,
    name: product.name,
    batchId,
    qty: String(qty),
    cost: auto,
    auto,
    units: hasDevices ? [] : undefined,
  })
}

const isTyped = ({ cost, auto }: ReturnFormLine) => auto !== undefined && cost !== auto && parseQty(cost) > 0

/** Out of another batch, at what that one cost. A typed cost stays. */
export function fromBatch(
  line: ReturnFormLine,
  batchId: RecordId,
  shelf: Shelf,
  decimals: number,
): ReturnFormLine {
  return recosted({ ...line, batchId }, shelf, decimals)
}

/** With the cost of what is chosen by now. A typed one stays. */
function recosted(line: ReturnFormLine, shelf: Shelf, decimals: number): ReturnFormLine {
  const auto = costText(shelf, line, decimals)
  return { ...line, auto, cost: isTyped(line) ? line.cost : auto }
}

/** Counted in another unit, of which one costs as much more as it holds. */
export function countedIn(
  line: ReturnFormLine,
  unit: string,
  shelf: Shelf,
  decimals: number,
): ReturnFormLine {
  const cost = parseUnitCost(line.cost, decimals)
  // Worked out from the stored cost, one that was filled in does not drift with each change of the unit.
  if (line.cost === line.auto) return recosted({ ...line, unit }, shelf, decimals)
  if (cost <= 0) return { ...line, unit }
  const { product } = shelf
  const scaled = roundUnitCost((cost * perUnit(unit, product)) / perUnit(line.unit, product))
  return { ...line, unit, cost: unitCostText(scaled, decimals) }
}

/** Without a shelf, the product is gone. */
export function withDevices(
  line: ReturnFormLine,
  units: readonly SoldUnitRef[],
  shelf: Shelf | undefined,
  decimals: number,
): ReturnFormLine {
  const chosen = { ...line, units, qty: String(units.length) }
  return shelf ? recosted(chosen, shelf, decimals) : chosen
}

/**
 * Devices that go back at what was billed for them, bill by bill, each at its own price: so they follow their bills. Any other line
 * stays one.
 */
export function linesByBill(line: ReturnFormLine, shelf: Shelf, decimals: number): readonly ReturnFormLine[] {
  if (!line.units || line.cost !== billedText(line, shelf, decimals)) return [line]
  const byBill = groupBy(line.units, (unit) => billOf(unit, shelf) ?? '')
  return Array.from(byBill.values(), (units) => {
    const ofOne = { ...line, units }
    return billedOn(shelf, ofOne) ? { ...ofOne, cost: billedText(ofOne, shelf, decimals) } : ofOne
  })
}

/** The line as it is stored. Nothing for one without a product or a quantity. */
export function itemOf(
  line: ReturnFormLine,
  product: Pick<Product, 'packs'> | undefined,
  decimals: number,
): PurchaseReturnItem | undefined {
  const { productId, name, batchId, unit, units, cost } = line
  const count: Quantity = units ? units.length : parseQty(line.qty)
  if (!productId || count <= 0) return undefined
  const per = perUnit(unit, product)
  const unitCost: MoneyAmount = parseUnitCost(cost, decimals) / per
  return withoutAbsent({
    productId,
    name,
    qty: roundQty(count * per),
    unitCost,
    batchId: batchId || undefined,
    packUnit: unit || undefined,
    packQty: unit ? count : undefined,
    units: units?.length ? units : undefined,
  })
}
