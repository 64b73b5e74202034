/** A line of goods that go back to a supplier: texts, as the user typed them, in packs where he chose one. */
import { areWhole, type PackSize, packsIn, qtyOfPacks } from '@/core/catalogue/packs'
import { priceInPack } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { packBilled } from '@/core/purchases/asBilled'
import { devicesApart } from '@/core/purchases/billedDevices'
import { type BilledGoods, type BroughtBy, billedGoods } from '@/core/purchases/billedGoods'
import type { Purchase, PurchaseReturn, PurchaseReturnItem } from '@/core/purchases/purchase'
import type { Rows } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { type LiveBatch, looseQty } from '@/core/stock/batches'
import type { SerialUnit, SoldUnitRef } from '@/core/stock/serials'
import type { StockMove } from '@/core/stock/stockMove'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { type MoneyAmount, parseUnitCost, unitCostText } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import type { Quantity } from '@/core/values/units'

export type ReturnFormLine = {
  readonly key: string
  readonly productId?: RecordId
  readonly name: string
  /** The empty text for stock that has no expiry day. */
  readonly batchId: RecordId
  readonly pack?: PackSize
  /** Since when the product's unit was counted as it was chosen: '' from the first day. */
  readonly unitSince?: IsoTime
  readonly qty: string
  /** How many units the page has proposed. Another count was typed. */
  readonly proposed?: Quantity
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
  /** To whom it goes back, and when. */
  readonly supplierId?: RecordId
  readonly date?: IsoDay
  readonly purchases?: Rows<Purchase>
  readonly purchaseReturns?: Rows<PurchaseReturn>
  readonly stockMoves?: Rows<StockMove>
  readonly serialUnits?: Rows<SerialUnit>
  /** What the lines above send back. */
  readonly earlier?: readonly PurchaseReturnItem[]
}

export function blankLine(): ReturnFormLine {
  return { key: newId(), name: '', batchId: '', qty: '1', cost: '' }
}

type Counted = Pick<ReturnFormLine, 'batchId' | 'pack' | 'qty' | 'units'>

const batchOf = ({ live }: Shelf, batchId: RecordId) => live.find(({ batch }) => batch.id === batchId)?.batch

/** In base units. */
const countOf = ({ pack, qty, units }: Counted): Quantity =>
  units ? units.length : qtyOfPacks(parseQty(qty), { per: pack?.per ?? 1 })

type Billed = BilledGoods & Pick<ReturnFormLine, 'units'>

/** What the bills that brought them say of these goods, or of one while none are counted. Each device has its own line. */
function billedOn(line: Counted, shelf: Shelf): readonly Billed[] {
  const { product, supplierId, date, earlier } = shelf
  const goods = { productId: product.id, batchId: line.batchId || undefined, packUnit: line.pack?.unit }
  const of = (qty: Quantity, brought: BroughtBy) =>
    billedGoods(shelf, { ...goods, qty, supplierId, date, earlier, ...brought })
  if (!line.units?.length)
    return of(countOf(line) || 1, { purchaseId: batchOf(shelf, line.batchId)?.purchaseId })

  return devicesApart(line.units, shelf).flatMap(({ units, ...brought }) => {
    const left = [...units]
    return of(units.length, brought).map((billed) => ({ ...billed, units: left.splice(0, billed.qty) }))
  })
}

/** What one of them was billed for on average. The empty text where no bill tells. */
function billedText(line: Counted, shelf: Shelf, decimals: number): string {
  const billed = billedOn(line, shelf)
  const count = sumOf(billed, ({ qty }) => qty)
  const value = sumOf(billed, ({ qty, unitCost }) => qty * unitCost)
  // He gives nothing back for what he gave for free.
  if (count > 0 && value === 0 && billed.every(({ told }) => told)) return '0'
  return count > 0 ? textOf(value / count, line, decimals) : ''
}

function textOf(unitCost: MoneyAmount, { pack }: Counted, decimals: number): string {
  const cost = unitCost * (pack?.per ?? 1)
  return cost > 0 ? unitCostText(cost, decimals) : ''
}

/** What the supplier billed, or else what the goods cost. Without a known cost it is left to be typed. */
function costText(line: Counted, shelf: Shelf, decimals: number): string {
  const stoodAt = batchOf(shelf, line.batchId)?.unitCost ?? shelf.product.costPrice
  return billedText(line, shelf, decimals) || textOf(stoodAt, line, decimals)
}

/** What the supplier billed for them, where that is another price than the line has. */
export function otherBilledText(line: ReturnFormLine, shelf: Shelf, decimals: number): string | undefined {
  const text = billedText(line, shelf, decimals)
  return text === line.cost ? undefined : text || undefined
}

type PickedGoods = { readonly shelf: Shelf; readonly qty: number | string; readonly hasDevices: boolean }

/** Out of the loose stock while there is any, else out of the batch that expires first. */
export function pickedLine({ shelf, qty, hasDevices }: PickedGoods, decimals: number): ReturnFormLine {
  const { product, live } = shelf
  const batchId = looseQty(product, live) > 0 ? '' : (live[0]?.batch.id ?? '')
  const picked = withoutAbsent({
    ...blankLine(),
    productId: product.id,
    name: product.name,
    unitSince: product.unitSince ?? '',
    batchId,
    qty: String(qty),
    units: hasDevices ? [] : undefined,
  })
  return recosted(picked, shelf, decimals)
}

const isTyped = ({ cost, auto }: ReturnFormLine) => auto !== undefined && cost !== auto && parseQty(cost) > 0

/** Out of another batch, at what was billed for that one, or else what it cost. A typed cost stays. */
export function fromBatch(
  line: ReturnFormLine,
  batchId: RecordId,
  shelf: Shelf,
  decimals: number,
): ReturnFormLine {
  return recosted({ ...line, batchId }, shelf, decimals)
}

/** With the cost of what is chosen by now. A typed one stays. */
export function recosted(line: ReturnFormLine, shelf: Shelf, decimals: number): ReturnFormLine {
  const auto = costText(line, shelf, decimals)
  return { ...line, auto, cost: isTyped(line) ? line.cost : auto }
}

/** A proposed count follows the unit, in whole packs: no supplier takes a part of one back. One that was typed stays. */
function qtyIn({ qty, proposed, pack: before }: ReturnFormLine, pack: PackSize | undefined): string {
  if (!proposed) return qty
  const textIn = (of?: PackSize) => String(of ? Math.floor(packsIn(proposed, of.per)) || 1 : proposed)
  return qty === textIn(before) ? textIn(pack) : qty
}

/** Counted in another unit, of which one costs as much more as it holds. */
export function countedIn(
  line: ReturnFormLine,
  chosen: PackSize | undefined,
  shelf: Shelf,
  decimals: number,
): ReturnFormLine {
  const pack = chosen && { unit: chosen.unit, per: chosen.per }
  const counted = { ...line, pack, qty: qtyIn(line, pack) }
  const cost = parseUnitCost(line.cost, decimals)
  // Worked out from the stored cost, one that was filled in does not drift with each change of the unit.
  if (line.cost === line.auto) return recosted(counted, shelf, decimals)
  if (cost <= 0) return counted
  const auto = costText(counted, shelf, decimals)
  // He may have typed what a carton costs before he chose it.
  const turned = priceInPack(cost, line.pack, pack, parseUnitCost(auto, decimals))
  return { ...counted, auto, cost: unitCostText(turned, decimals) }
}

/**
 * Counted in the pack in which such goods were last bought, unless that would cut off a part of what the page proposes. Devices are
 * counted one by one.
 */
export function asBought(line: ReturnFormLine, shelf: Shelf, decimals: number): ReturnFormLine {
  const pack = line.units ? undefined : packBilled(shelf.product, shelf.supplierId, shelf)
  const isWhole = pack && areWhole(line.proposed ?? 0, pack.per)
  return isWhole ? countedIn(line, pack, shelf, decimals) : line
}

/** As many devices as are chosen. */
export const withDevices = (line: ReturnFormLine, units: readonly SoldUnitRef[]): ReturnFormLine => ({
  ...line,
  units,
  qty: String(units.length),
})

/**
 * The line as it is stored: bill by bill, each at its own price, so that the goods follow their bills. Any other price stays as it
 * was typed. Nothing for a line without a product or a quantity, and without a shelf the product is gone.
 */
export function itemsOfLine(
  line: ReturnFormLine,
  shelf: Shelf | undefined,
  decimals: number,
): readonly PurchaseReturnItem[] {
  const { productId, name, batchId, pack, units, cost } = line
  const qty = countOf(line)
  if (!productId || qty <= 0) return []
  const per = pack?.per ?? 1
  const typed: Billed = { qty, unitCost: parseUnitCost(cost, decimals) / per, units }
  const isBilled = shelf && cost && cost === billedText(line, shelf, decimals)
  return (isBilled ? billedOn(line, shelf) : [typed]).map((goods) =>
    withoutAbsent({
      productId,
      name,
      ...goods,
      batchId: batchId || undefined,
      packUnit: pack?.unit,
      packQty: pack && goods.qty / per,
      units: goods.units?.length ? goods.units : undefined,
    }),
  )
}
