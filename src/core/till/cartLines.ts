/**
 * What a cashier does to the lines of a sale. Each operation gives new lines, in which those that it did not change
 * are the same records; each that adds also names the line that received the goods.
 */
import {
  isSamePack,
  type ProductPack,
  packCost,
  packPrice,
  packsIn,
  partCountedBefore,
} from '@/core/catalogue/packs'
import { priceInPack } from '@/core/catalogue/pieceOrPack'
import { packSizeIn } from '@/core/catalogue/printedCodes'
import type { Product } from '@/core/catalogue/product'
import { sameChoice } from '@/core/food/dishChoice'
import { byId, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { unitSinceOf } from '@/core/stock/recounts'
import type { SoldUnitRef } from '@/core/stock/serials'
import type { StockMove } from '@/core/stock/stockMove'
import { unitsOnUnsaved } from '@/core/stock/unsavedLines'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import type { CartLine } from './cart'

type Lines = readonly CartLine[]

export type Added = { readonly lines: Lines; readonly key: string }

type Pack = Pick<ProductPack, 'unit' | 'per' | 'price'>

/** A dish as the sheet chose it. */
export type CartDish = Omit<CartLine, 'key' | 'qty'> & { readonly qty?: number }

const UNNAMED = 'صنف'

const KEY_LETTERS = '0123456789abcdefghijklmnopqrstuvwxyz'

/** Eight letters: it only tells a line from its neighbours. */
export function newLineKey(): string {
  return Array.from({ length: 8 }, () => KEY_LETTERS[Math.floor(Math.random() * KEY_LETTERS.length)]).join('')
}

/** Puts goods on the latest line that takes them, or on a new one at the end. */
function merge(lines: Lines, takes: (line: CartLine) => boolean, added: Omit<CartLine, 'key'>): Added {
  const line = lines.findLast(takes)
  if (!line) {
    const key = newLineKey()
    return { lines: [...lines, withoutAbsent({ ...added, key, qty: exactQty(added.qty) })], key }
  }
  return {
    lines: changeLine(lines, line.key, ({ qty }) => ({ qty: exactQty(qty + added.qty) })),
    key: line.key,
  }
}

/** A field that is changed to nothing is taken off the line. */
function changeLine(lines: Lines, key: string, change: (line: CartLine) => Partial<CartLine>): Lines {
  return lines.map((line) => (line.key === key ? withoutAbsent({ ...line, ...change(line) }) : line))
}

export function addProduct(
  lines: Lines,
  product: Product,
  qty = 1,
  unitPrice: MoneyAmount = product.salePrice,
): Added {
  const { id: productId, name, costPrice: cost, unitSince } = product
  return merge(
    lines,
    (line) =>
      line.productId === productId &&
      line.unitSince === unitSince &&
      !(line.priceTouched || line.options?.length || line.note || line.pack || line.units),
    { productId, name, qty, unitSince, unitPrice, cost },
  )
}

/** `qty` counts packs. */
export function addPack(
  lines: Lines,
  product: Product,
  pack: Pack,
  qty = 1,
  unitPrice: MoneyAmount = packPrice(product, pack),
): Added {
  const { unit, per } = pack
  return merge(
    lines,
    (line) => line.productId === product.id && !line.priceTouched && isSamePack(line.pack, pack),
    {
      productId: product.id,
      name: product.name,
      qty,
      unitSince: product.unitSince,
      unitPrice,
      cost: packCost(product, pack),
      pack: { unit, per },
    },
  )
}

export function addDish(lines: Lines, dish: CartDish): Added {
  return merge(lines, (line) => !line.priceTouched && !line.pack && sameChoice(line, dish), {
    ...dish,
    qty: dish.qty ?? 1,
  })
}

/** Numbered devices share a line, whose quantity is how many they are. */
export function addUnits(lines: Lines, product: Product, units: readonly SoldUnitRef[]): Added {
  const line = lines.findLast(
    (candidate) => candidate.productId === product.id && candidate.units && !candidate.priceTouched,
  )
  if (!line) {
    const { id: productId, name, salePrice: unitPrice, costPrice: cost, unitSince } = product
    const key = newLineKey()
    const goods = { productId, name, qty: units.length, unitSince, unitPrice, cost, units }
    return { lines: [...lines, withoutAbsent({ ...goods, key })], key }
  }
  const known = new Set(line.units?.map(({ id }) => id))
  const all = [...(line.units ?? []), ...units.filter(({ id }) => !known.has(id))]
  return { lines: changeLine(lines, line.key, () => ({ units: all, qty: all.length })), key: line.key }
}

/** Something that is in no catalogue. */
export function addFree(lines: Lines, name: string, unitPrice: MoneyAmount, qty = 1): Added {
  const free = { name: name.trim() || UNNAMED, qty, unitPrice, cost: 0, priceTouched: true } as const
  return merge(lines, () => false, free)
}

/**
 * So many packs as whole ones, where goods were tapped: no tap means a part of one. Cans make up cartons. Nothing makes up a sheet of
 * 2.98 m², so three taps were three sheets. What was weighed or measured stays as much as it is.
 */
function wholePacks(count: Quantity, tapped: Quantity, size: number): Quantity {
  if (Number.isInteger(count) || !Number.isInteger(tapped)) return count
  return Number.isInteger(size) ? Math.ceil(count) : tapped
}

/**
 * Sells the same goods by the pack, or by the unit again. A price set by hand goes along. Whoever chooses the box for a single
 * strip means a box, not a third of one, and whoever chooses the can for a single carton means a can.
 */
export function setLinePack(
  lines: Lines,
  key: string,
  product: Product,
  pack?: Pack,
  priceOf?: (pack?: Pack) => MoneyAmount | undefined,
): Lines {
  return changeLine(lines, key, (line) => {
    const [held, per] = [line.pack?.per ?? 1, pack?.per ?? 1]
    const listed = priceOf?.(pack) ?? packPrice(product, pack)
    const isForOneUnit = per < 1 && !line.pack && line.qty === 1
    const count = isForOneUnit ? 1 : roundQty(packsIn(line.qty * held, per))
    const qty = pack ? wholePacks(count, line.qty, packsIn(per, held)) : count
    return {
      pack: pack && { unit: pack.unit, per },
      qty: pack || per > held ? Math.max(1, qty) : qty,
      unitPrice: line.priceTouched
        ? roundHalfUp(priceInPack(line.unitPrice, line.pack, pack, listed))
        : listed,
      cost: packCost(product, pack),
    }
  })
}

export function setLineBatch(lines: Lines, key: string, batchId?: RecordId): Lines {
  return changeLine(lines, key, () => ({ batchId }))
}

/** Leaves alone what was priced by hand, what is in no catalogue, and dishes. */
export function repriceLines(
  lines: Lines,
  priceOf: (productId: RecordId, pack?: CartLine['pack']) => MoneyAmount | undefined,
): Lines {
  return lines.map((line) => {
    if (line.priceTouched || !line.productId || line.options?.length) return line
    const unitPrice = priceOf(line.productId, line.pack)
    return unitPrice === undefined || unitPrice === line.unitPrice ? line : { ...line, unitPrice }
  })
}

/**
 * The same goods for the same money, where some are counted in another unit since they were put on the bill, perhaps on another
 * phone: 12 cans for a carton. Cans stay cans, and boxes stay boxes that turned out to hold more.
 */
export function recountLines(lines: Lines, moves: Rows<StockMove>, catalog: Rows<Product>): Lines {
  const recounted = lines.map((line) => {
    const { productId = '', unitPrice, cost } = line
    const units = unitsOnUnsaved(line, moves, catalog)
    if (units === 1) return line
    const unitSince = unitSinceOf(productId, moves)
    const per = packSizeIn(line.pack?.per ?? 1, units)
    const pack = line.pack ?? partCountedBefore(byId(catalog).get(productId), units)
    if (pack && per !== 1) return { ...line, unitSince, pack: { unit: pack.unit, per } }
    const qty = exactQty(line.qty * per)
    const times = line.qty / qty
    return withoutAbsent({
      ...line,
      unitSince,
      qty,
      unitPrice: unitPrice * times,
      cost: cost * times,
      pack: undefined,
    })
  })
  return recounted.every((line, at) => line === lines[at]) ? lines : recounted
}

/** At nothing, the line goes. Numbered devices only become fewer: more of them are scanned or picked. */
export function setQty(lines: Lines, key: string, qty: number): Lines {
  const count = exactQty(qty)
  if (!(count > 0)) return removeLine(lines, key)
  const units = lines.find((line) => line.key === key)?.units?.slice(0, Math.floor(count))
  if (units?.length === 0) return lines
  return changeLine(lines, key, () => (units ? { units, qty: units.length } : { qty: count }))
}

export function bumpQty(lines: Lines, key: string, delta: number): Lines {
  const line = lines.find((candidate) => candidate.key === key)
  return line ? setQty(lines, key, line.qty + delta) : lines
}

export function setPrice(lines: Lines, key: string, price: MoneyAmount): Lines {
  return changeLine(lines, key, () => ({ unitPrice: Math.max(0, price), priceTouched: true }))
}

/** What stands in the keypad of a line, and is not taken over yet. */
export type TypedLine = { readonly key: string; readonly qty?: number; readonly price?: MoneyAmount }

export function withTyped(lines: Lines, { key, qty, price }: TypedLine): Lines {
  const counted = qty === undefined ? lines : setQty(lines, key, qty)
  return price === undefined ? counted : setPrice(counted, key, price)
}

export function removeLine(lines: Lines, key: string): Lines {
  return lines.filter((line) => line.key !== key)
}

export function removeUnit(lines: Lines, key: string, unitId: RecordId): Lines {
  const left = lines.find((line) => line.key === key)?.units?.filter(({ id }) => id !== unitId)
  if (!left) return lines
  return left.length > 0
    ? changeLine(lines, key, () => ({ units: left, qty: left.length }))
    : removeLine(lines, key)
}

/** What was added to the lines after they were as `before`. */
export function linesSince(lines: Lines, before: Lines): Lines {
  const earlier = new Map(before.map((line) => [line.key, line]))
  return lines.flatMap((line) => {
    const was = earlier.get(line.key)
    if (!was) return line
    const qty = exactQty(line.qty - was.qty)
    return qty > 0 ? withoutAbsent({ ...line, qty, units: line.units?.slice(was.units?.length) }) : []
  })
}

export function unitsOnBill(lines: Lines): ReadonlySet<RecordId> {
  return new Set(lines.flatMap(({ units = [] }) => units.map(({ id }) => id)))
}
