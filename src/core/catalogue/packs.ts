/** Packs: a carton of 24, a box of 12. Stock, prices and costs stay in the product's base unit. */

import { cleanCutText } from '@/core/records/cutText'
import { cleanReference } from '@/core/records/fieldCleaners'
import { groupedByEach, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import { cleanText, withoutAbsent } from '@/core/records/record'
import type { InvoiceLine } from '@/core/sales/invoice'
import { lineTotal, type MoneyAmount, quantise, roundUnitCost } from '@/core/values/money'
import { isPositive, roundHalfUp } from '@/core/values/numbers'
import {
  exactQty,
  type Quantity,
  roundQty,
  sameUnit,
  smallerUnitOf,
  type UnitName,
} from '@/core/values/units'
import { type Product, roundStock } from './product'

export type ProductPack = {
  /** The pack's name: unique within the product, and never that of the base unit. */
  readonly unit: string
  /** How many base units it holds. Below 1 for what the unit itself holds: a can of its carton. */
  readonly per: number
  /** Absent when the price follows from that of the base unit. */
  readonly price?: MoneyAmount
  readonly barcode?: string
}

/** A pack as a form, a sheet or the assistant hands it over. */
export type PackInput = {
  readonly unit?: string
  readonly per?: number | string
  readonly price?: number | string
  readonly barcode?: string
}

export type PackSize = Pick<ProductPack, 'unit' | 'per'>

/** A stored line, as far as it tells how its goods were counted. */
type CountedLine = Pick<InvoiceLine, 'qty' | 'packUnit' | 'packQty'>

/** A barcode of a pack beside that which it is stored with. Without a size, nobody has said how many such a pack holds. */
export type PackCode = Omit<ProductPack, 'per'> & {
  readonly per?: number
  readonly barcode: string
  /** What the product's own unit cost when the pack cost its price. Nobody sees that price, so it keeps pace with this one. */
  readonly salePrice?: MoneyAmount
}

type Coded = Pick<Product, 'packs' | 'packCodes' | 'altNames' | 'salePrice'>

export type ScannedPack = { readonly product: Product; readonly pack: ProductPack }

export const MAX_PACKS = 4

export const MAX_PER_PACK = 100_000

/** What goods without a unit are counted in. */
export const PIECE = 'حبة'

/** What a pack is called that nobody has named. */
export const SOME_PACK = 'عبوة'

/** The unit in which a product's stock is counted. */
export function baseUnitOf({ unit }: Pick<Product, 'unit'>): UnitName {
  return cleanText(unit) ?? PIECE
}

/** The packs worth storing; the others are dropped without a word. */
export function cleanPacks(inputs: Rows<PackInput>, baseUnit?: string): ProductPack[] | undefined {
  const takenNames = new Set([baseUnit?.trim()])
  const packs: ProductPack[] = []
  for (const input of inputs ?? []) {
    const pack = cleanPack(input)
    if (!pack || takenNames.has(pack.unit)) continue
    takenNames.add(pack.unit)
    packs.push(pack)
  }
  return packs.length > 0 ? packs.slice(0, MAX_PACKS) : undefined
}

function cleanPack({ unit: name, per: size, price, barcode }: PackInput): ProductPack | undefined {
  const unit = cleanCutText(name, 20)
  const per = Number(size)
  if (!unit || !(per > 0 && per <= MAX_PER_PACK) || per === 1) return undefined
  return withoutAbsent({
    unit,
    // A can is exactly a 24th of its carton.
    per: per < 1 ? per : roundQty(per),
    price: isPositive(price) ? roundHalfUp(price) : undefined,
    barcode: cleanReference(barcode),
  })
}

/** What one of these sells for; without a pack, one of the product's own units. */
export function packPrice({ salePrice }: Pick<Product, 'salePrice'>, pack?: ProductPack): MoneyAmount {
  return pack?.price ?? roundHalfUp(salePrice * (pack?.per ?? 1))
}

/**
 * The goods as one unit is about to sell for another price. A plank of 3.9 m that costs what its metres do, but for the rounding of
 * their price, follows that. A carton may have been priced first, and stays.
 */
export function withPacksFollowing<Goods extends Pick<Product, 'packs' | 'salePrice'>>(
  goods: Goods,
  price: MoneyAmount | undefined,
  decimals: number,
): Goods {
  const { salePrice, packs = NO_ROWS } = goods
  const follows = ({ per, price: own = 0 }: ProductPack) =>
    per > 1 && !Number.isInteger(per) && quantise(own / per, decimals) === salePrice
  if (!isPositive(price) || price === salePrice || !packs.some(follows)) return goods
  return {
    ...goods,
    packs: packs.map((pack) => (follows(pack) ? withoutAbsent({ ...pack, price: undefined }) : pack)),
  }
}

/** What one of these has cost; without a pack, one of the product's own units. */
export function packCost(
  { costPrice }: Pick<Product, 'costPrice'>,
  pack?: Pick<PackSize, 'per'>,
): MoneyAmount {
  return roundUnitCost(costPrice * (pack?.per ?? 1))
}

export function packOf(product: Pick<Product, 'packs'>, unit: string | undefined): ProductPack | null {
  return product.packs?.find((pack) => pack.unit === unit) ?? null
}

/** What one of the packs `before` is `now`, where it is only called something else. */
export function renamedPack<Pack extends { readonly unit: string; readonly per: unknown }>(
  { unit: name, per: size }: Pack,
  before: readonly Pack[],
  now: readonly Pack[],
): Pack | undefined {
  const isIn = (packs: readonly Pack[], sought: string) => packs.some(({ unit }) => unit === sought)
  const gone = before.filter(({ unit, per }) => per === size && !isIn(now, unit))
  const come = now.filter(({ unit, per }) => per === size && !isIn(before, unit))
  return gone.length === come.length ? come[gone.findIndex(({ unit }) => unit === name)] : undefined
}

/** Whether it is sold by less than its unit as well, so that a figure has to say which one it means. */
export const hasParts = ({ packs }: Pick<Product, 'packs'>) => packs?.some(({ per }) => per < 1) ?? false

/** The smallest thing that it is sold by, where that is less than its unit: a can of its carton. */
export const smallestPart = ({ packs }: Pick<Product, 'packs'>) =>
  packs?.filter(({ per }) => per < 1).sort((a, b) => a.per - b.per)[0]

/** The same where it tells so much of the product: of a sack, a loaf takes so many kilos. Those have grams of their own. */
export const partTelling = (product: Pick<Product, 'unit' | 'packs'>, qty: Quantity) =>
  Number.isInteger(qty) || smallerUnitOf(product.unit) ? undefined : smallestPart(product)

/** What was the unit before, of which one is so many of today's. */
export const packCountedBefore = (product: Pick<Product, 'packs'> | undefined, units: number) =>
  product?.packs?.find(({ per }) => roundQty(per / units) === 1)

/** The same where it is a part of today's: a can, now that cartons are counted. A carton is told in cans. */
export const partCountedBefore = (product: Pick<Product, 'packs'> | undefined, units: number) =>
  units < 1 ? packCountedBefore(product, units) : undefined

/** The pack in which a stored line was counted, in the size that it had then. */
export function packOfLine({ qty, packUnit, packQty }: CountedLine): PackSize | undefined {
  if (!packUnit || !packQty) return undefined
  const per = roundQty(qty / packQty)
  // A can is exactly a 24th of its carton, whatever was rounded off.
  const held = Math.round(packQty / qty)
  const isPart = held > 1 && roundQty(packQty / held) === roundQty(qty)
  return isPositive(per) ? { unit: packUnit, per: isPart ? 1 / held : per } : undefined
}

/**
 * The same pack in the same size, or no pack at all. A line's quantity may be kept in thousandths, so the size that is
 * read out of it is only nearly the pack's.
 */
export function isSamePack(a: PackSize | undefined, b: PackSize | undefined): boolean {
  return a?.unit === b?.unit && isSameSize(a?.per ?? 1, b?.per ?? 1)
}

export const isSameSize = (a: number, b: number) => Math.abs(a - b) < 0.002

/** That of its unit, and those that its packs are stored with. */
export const barcodesOf = ({ barcode, packs = NO_ROWS }: Pick<Product, 'barcode' | 'packs'>) => [
  barcode,
  ...packs.map((pack) => pack.barcode),
]

/**
 * The pack on which such a barcode is printed, whatever its unit was spelled like there. A piece that holds several was the unit of
 * goods without one, and is any pack of its size.
 */
export function packOfCode<Pack extends PackSize>(
  packs: Rows<Pack>,
  { unit, per }: Omit<PackCode, 'barcode'>,
): Pack | undefined {
  const isUnnamed = unit === PIECE && per !== undefined && per > 1
  const isCalledSo = (pack: PackSize) => isUnnamed || sameUnit(pack.unit, unit)
  return packs?.find((pack) => isCalledSo(pack) && (per === undefined || isSameSize(pack.per, per)))
}

/**
 * What is called today as the pack on a paper, in whatever size. Where nothing is, that may have got another name since: it is the only
 * one of its size.
 */
export function packOnPaper(packs: Rows<ProductPack>, { unit, per }: PackSize): ProductPack | undefined {
  const alike = packs?.filter((pack) => isSameSize(pack.per, per))
  return packOfCode(packs, { unit }) ?? (alike?.length === 1 ? alike[0] : undefined)
}

/** Whether they have such a pack in another size. The price of a carton says nothing of one that holds more, or less. */
export function isResized({ unit, per }: PackSize, packs: Product['packs']): boolean {
  const like = packOfCode(packs, { unit })
  return like !== undefined && !isSameSize(like.per, per)
}

/** Those that are still among its other names, as they are stored. */
export const keptCodes = ({ packCodes = NO_ROWS, altNames }: Pick<Product, 'packCodes' | 'altNames'>) =>
  packCodes.filter(({ barcode }) => altNames?.includes(barcode))

/** Its further barcodes on the packs as they are today, or as they were where the product has none like them any more. */
export function codesOnPacks(product: Coded): readonly PackCode[] {
  return keptCodes(product).map(({ salePrice, ...code }) => {
    const { barcode, price } = code
    const pack = packOfCode(product.packs, code)
    if (pack) return { ...pack, barcode }
    return price && salePrice
      ? { ...code, price: roundHalfUp((price * product.salePrice) / salePrice) }
      : code
  })
}

/** What they sell. A carton that nobody has sized is one of whatever the product is counted in, as it was when it came to it. */
export function packsByCode(product: Coded): readonly (ProductPack & PackCode)[] {
  return codesOnPacks(product).map((code) => ({ ...code, per: code.per ?? 1 }))
}

/**
 * The packs that a line offers, and of them the one it is counted in now. Beside those of its product stand the ones
 * that it was counted in, where the product has lost them or has them in another size today. `unitsEach` is how many pieces
 * each of the saved line's truly is: a pack that was put right since is that of today.
 */
export function packChoice(
  packs: readonly ProductPack[] | undefined,
  now: PackSize | undefined,
  saved?: CountedLine,
  unitsEach = 1,
): { readonly offered: readonly ProductPack[]; readonly chosen: ProductPack | undefined } {
  const offered = [...(packs ?? [])]
  const before = saved && packOfLine(saved)
  const truly = before && { ...before, per: before.per * unitsEach }
  const today = truly && packOnPaper(packs, truly)
  const isSame = today && isSameSize(today.per, truly.per)
  const asToday = (held: PackSize | undefined) => (isSame && isSamePack(held, before) ? today : held)
  const chosen = asToday(now)
  for (const held of [chosen, asToday(before)]) {
    if (held && !offered.some((pack) => isSamePack(pack, held))) offered.push(held)
  }
  return { offered, chosen: chosen && offered.find((pack) => isSamePack(pack, chosen)) }
}

/** As other names are, a code is also found in other capitals. */
const codeKey = (code: string | undefined) => cleanReference(code)?.toLowerCase() ?? ''

const byCode = groupedByEach((product: Product) =>
  [...barcodesOf(product), product.code].flatMap((code) => codeKey(code) || NO_ROWS),
)

/**
 * All that a barcode, their own or a pack's, or an item code names. Different goods may truly share one: then only whoever holds
 * them knows which he means.
 */
export function productsOfCode(catalog: Rows<Product>, code: string): readonly Product[] {
  return byCode(catalog).get(codeKey(code)) ?? NO_ROWS
}

const packsByBarcode = perList((catalog: readonly Product[]) => {
  const index = new Map<string, ScannedPack>()
  const enter = (product: Product, packs: readonly ProductPack[] = NO_ROWS) => {
    for (const pack of packs) {
      const key = codeKey(pack.barcode)
      if (key && !index.has(key)) index.set(key, { product, pack })
    }
  }
  for (const product of catalog) enter(product, product.packs)
  for (const product of catalog) if (product.packCodes) enter(product, packsByCode(product))
  return index
})

export function findPackByBarcode(catalog: Rows<Product>, scanned: string): ScannedPack | null {
  return packsByBarcode(catalog).get(codeKey(scanned)) ?? null
}

/** What the last digits of several quantities may come to. */
const ROUNDED_OFF = 0.000_01

/** How many packs so much is. Three cans are three, though as parts of a carton they were rounded. */
export function packsIn(qty: Quantity, per: number): Quantity {
  const count = qty / per
  const whole = Math.round(count)
  return Math.abs(count - whole) * per < ROUNDED_OFF ? whole : count
}

/** Whether so much may have been counted in whole packs. 23.4 metres are six lengths of 3.9, though no remainder says so. */
export const areWhole = (qty: Quantity, per: number): boolean => Number.isInteger(packsIn(qty, per))

/** A unit behind its figure. The name of a bottle of "6 مل" begins with one of its own: two are "2 (6 مل)". */
export const behindFigure = (unit: string): string => (/^\p{Nd}/u.test(unit) ? `(${unit})` : unit)

/**
 * A quantity as the storekeeper counts it: in the largest pack, in the unit, and where that leaves a part of one, in the smallest
 * thing that comes out whole. "2 كرتونة و5 حبة".
 */
export function inPacks(qty: number, product: Pick<Product, 'unit' | 'packs'>): string {
  const base = { unit: baseUnitOf(product), per: 1 }
  const sizes = [...(product.packs ?? NO_ROWS)].sort((a, b) => b.per - a.per)
  const rounded = roundQty(qty)
  const size = Math.abs(rounded)
  // Stock is kept to the thousandth, and with every can that is sold a little adds up.
  const wholeOf = (per: number) => Math.round(size / per) * per
  const part = sizes.findLast(({ per }) => per < 1 && isSameSize(wholeOf(per), size))
  const [largest] = sizes

  const parts: string[] = []
  let left = part ? roundQty(wholeOf(part.per)) : size
  for (const { unit, per } of [
    largest && largest.per > 1 ? largest : NO_ROWS,
    base,
    part ?? NO_ROWS,
  ].flat()) {
    const count = packsIn(left, per)
    const isLast = per === (part ?? base).per
    const told = isLast ? roundStock(count) : Math.floor(count)
    left = told === count ? 0 : left - told * per
    if (told > 0) parts.push(`${rounded < 0 && parts.length === 0 ? '-' : ''}${told} ${behindFigure(unit)}`)
  }
  return parts.join(' و') || `0 ${behindFigure(base.unit)}`
}

/** A line's quantity the way it was sold: in packs, or in its own unit. */
export function lineQtyText(line: Pick<InvoiceLine, 'qty' | 'unit' | 'packUnit' | 'packQty'>): string {
  if (line.packUnit && line.packQty) return `${roundQty(line.packQty)} ${behindFigure(line.packUnit)}`
  return line.unit ? `${roundQty(line.qty)} ${behindFigure(line.unit)}` : `${roundQty(line.qty)}`
}

/** What one of the goods is called: "كولا (كرتونة)", or by the name alone where it is one of their own unit. */
export const packedName = (name: string, pack: Pick<PackSize, 'unit'> | undefined) =>
  pack ? `${name} (${pack.unit})` : name

/** What one pack of the line cost; without packs, one unit. */
export function priceAsSold(
  line: Pick<InvoiceLine, 'qty' | 'unitPrice' | 'packUnit' | 'packQty'>,
): MoneyAmount {
  const { qty, unitPrice, packUnit, packQty } = line
  return packUnit && packQty ? (unitPrice * qty) / packQty : unitPrice
}

/** How much so many packs are in base units. */
export const qtyOfPacks = (count: number, { per }: Pick<ProductPack, 'per'>): Quantity =>
  per < 1 ? exactQty(count * per) : roundQty(count * per)

/** Some packs as a line in base units. Its unit price keeps its fraction, so the total is the packs' own. */
export function packLine(
  pack: Pick<ProductPack, 'unit' | 'per'>,
  count: number,
  pricePerPack: MoneyAmount,
): { qty: number; unitPrice: MoneyAmount; packUnit: string; packQty: number } {
  return {
    qty: qtyOfPacks(count, pack),
    unitPrice: pricePerPack / pack.per,
    packUnit: pack.unit,
    packQty: roundQty(count),
  }
}

/**
 * How much an amount buys, for the customer who asks for five dinars' worth. Of saffron, or of steel by the ton, six decimals
 * would cost him another amount.
 */
export function qtyForAmount(amount: MoneyAmount, unitPrice: MoneyAmount): number | null {
  if (!(amount > 0 && unitPrice > 0)) return null
  const qty = roundQty(amount / unitPrice)
  return lineTotal(unitPrice, qty) === amount ? qty : exactQty(amount / unitPrice)
}
