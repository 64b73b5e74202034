/** What the editor knows of goods that are counted in another unit from now on: how many of one there are in the other. */
import {
  countedIn,
  ownRecounted,
  pricesIn,
  type UnitQuestion,
  unitQuestion,
  wereOfOldUnit,
} from '@/core/catalogue/anotherUnit'
import { baseUnitOf, isSamePack } from '@/core/catalogue/packs'
import { isFarBelowCost, mayBeSlip } from '@/core/catalogue/pieceOrPack'
import { type Product, roundStock } from '@/core/catalogue/product'
import { type PackRow, proposing } from '@/core/catalogue/productForm'
import type { ProductInput } from '@/core/catalogue/productInput'
import {
  formatMoney,
  isSameUnitCost,
  parseFilled,
  parseMoney,
  parseUnitCost,
  unitDecimals,
} from '@/core/values/money'
import { formatNumber, isPositive, timesApart } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import type { UnitName } from '@/core/values/units'
import type { ProductEdits } from './productForm'

export type UnitAnswer = Omit<UnitQuestion, 'count'> & {
  readonly count: string
  /** Only he can tell in which of the two the goods were counted until now. */
  readonly isOfEither?: boolean
  /** Once he has said so. */
  readonly countedBy?: UnitName
}

/** The question as it stands, with its answer. Nothing where there is none to ask. */
export function unitAnswerOf(
  product: Product,
  edits: ProductEdits,
  decimals: number,
  seesCost: boolean,
): UnitAnswer | undefined {
  const answer = howManyInOne(product, edits, decimals, seesCost)
  const units = unitsTold(product, answer) ?? 0
  const { salePrice, costPrice } = product
  // A price below the cost had been that of a part already.
  const isPrice = salePrice > (seesCost ? costPrice : 0)
  const isTypedBack = isPrice && parseFilled(edits.salePrice ?? '', decimals, salePrice) === salePrice
  if (!answer || answer.isOfEither || units <= 1 || !isTypedBack) return answer
  return { ...answer, isOfEither: true, countedBy: countedAsTyped(product, answer, units, edits, decimals) }
}

/**
 * He types for a can what his carton had sold for. Either that had been a can all along, and only its name was wrong, or he had counted
 * cartons and priced a can. Where he types the cost back, too, his quantity tells which.
 */
function countedAsTyped(
  { trackStock, stock, costPrice }: Product,
  { small, large }: UnitAnswer,
  units: number,
  typed: ProductEdits,
  decimals: number,
): UnitName | undefined {
  const cost = parseUnitCost(typed.costPrice ?? '', decimals, costPrice)
  if (!isPositive(cost) || !isSameUnitCost(cost, costPrice)) return undefined
  if (!trackStock || stock <= 0) return small
  const count = parseQty(typed.stock)
  if (count <= 0) return undefined
  return timesApart(count, stock) < timesApart(count, stock * units) ? small : large
}

function howManyInOne(
  product: Product,
  { unit = product.unit ?? '', stock = '', costPrice, packs, unitAnswer }: ProductEdits,
  decimals: number,
  seesCost: boolean,
): UnitAnswer | undefined {
  const shelf = {
    stock: stock.trim() ? parseQty(stock) : product.stock,
    costPrice:
      costPrice === undefined ? product.costPrice : parseUnitCost(costPrice, decimals, product.costPrice),
  }
  const question = unitQuestion(product, unit, shelf)
  if (!question) return undefined
  // Once answered, it isn't turned round by a figure that is typed later.
  const asked = [unitAnswer?.small, unitAnswer?.large]
  const isOfThese = [product, { unit }].every((each) => asked.includes(baseUnitOf(each)))
  if (unitAnswer && isOfThese) return unitAnswer
  // He may have typed already how many of one the other holds.
  const { small, large, count, usual } = question
  const names = large === baseUnitOf(product) ? [large, small] : [large]
  const size = packs?.find((row) => names.includes(row.unit.trim()))?.per
  return {
    ...question,
    count: String(count ?? (size || usual) ?? ''),
    isOfEither: count === undefined && !wereOfOldUnit(product, unit),
    // What costs far more than it sells for was the larger one, and the price is that of a part.
    countedBy: seesCost && isFarBelowCost(product) ? large : undefined,
  }
}

/** How many of the new unit one of the product's own was, once he has said so. */
export function unitsTold(product: Product, answer: UnitAnswer | undefined): number | undefined {
  if (!answer) return undefined
  const { large, isOfEither, countedBy } = answer
  const before = baseUnitOf(product)
  // Only its name was wrong.
  if (isOfEither && countedBy !== before) return countedBy ? 1 : undefined
  const count = parseQty(answer.count)
  if (!(count > 0)) return undefined
  return large === before ? count : 1 / count
}

/** The unit that he has typed, where he had begun it as a pack. */
export const begunAsPack = ({ unit = '', packs }: ProductEdits) =>
  packs?.find((row) => row.unit.trim() === baseUnitOf({ unit }))

/** The product as the store will show it in the new unit, at the price that he types, or else at those that the editor proposes. */
export function shownIn(
  product: Product,
  edits: ProductEdits,
  unitsInOne: number,
  decimals: number,
): Product {
  const { unit = '', salePrice = begunAsPack(edits)?.price || undefined } = edits
  const { stock, costPrice } = countedIn(product, unitsInOne)
  const prices = {
    ...pricesIn(product, unitsInOne, decimals),
    // Beside another price than the proposed one, the old unit needs its own to go on costing what it did.
    ...(salePrice !== undefined && { salePrice: parseMoney(salePrice, decimals) }),
  }
  return {
    ...product,
    ...ownRecounted({ ...product, ...prices, unit }, product, unitsInOne),
    ...prices,
    stock: roundStock(stock),
    costPrice,
  }
}

/** A pack that he has begun himself costs what it did as the unit, unless he types a price. A stored one may be left to follow. */
export const packsPriced = (packs: readonly PackRow[], counted: Product, decimals: number) =>
  packs.map((row) => {
    const size = { unit: row.unit.trim(), per: parseQty(row.per) }
    const price = counted.packs?.find((pack) => isSamePack(pack, size))?.price
    return row.stored ? row : proposing(row, price, decimals)
  })

/**
 * Asks for the figures that he may have typed for one of the old unit: no shelf changes by that much while it is counted
 * anew. `counted` is what they would be without them.
 */
export function slipQuestion(
  { stock = 0, costPrice = 0, ...typed }: ProductInput,
  counted: Product,
  decimals: number,
): string | undefined {
  const unit = baseUnitOf(typed)
  const asTyped = (cost: number) => formatMoney(cost, unitDecimals(cost, decimals))
  const figures = [
    mayBeSlip(stock, counted.stock, counted.packs) &&
      `${formatNumber(stock)} ${unit} بدل ${formatNumber(counted.stock)}`,
    mayBeSlip(costPrice, counted.costPrice, counted.packs) &&
      `التكلفة ${asTyped(costPrice)} بدل ${asTyped(counted.costPrice)}`,
  ].filter(Boolean)
  return figures.length > 0 ? `${figures.join('، و')}؟` : undefined
}
