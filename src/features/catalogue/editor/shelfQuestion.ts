/**
 * Goods may turn out to be counted in something else than the books had said: as they get their first packs, another unit, or packs
 * of another size. Only he can tell what stands on the shelf, and is asked one question of it at a time.
 */
import { type PackSize, withPacksFollowing } from '@/core/catalogue/packs'
import { type PricedPack, pricedAsCounted } from '@/core/catalogue/pieceOrPack'
import { type Product, roundStock } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { ResizedPack, StockMove } from '@/core/stock/stockMove'
import { type MoneyAmount, parseFilled, parseUnitCost } from '@/core/values/money'
import { roundTo } from '@/core/values/numbers'
import type { Quantity, UnitName } from '@/core/values/units'
import { type GoodsThere, goodsIn, packsResized, type SizeInDoubt } from './packsResized'
import { wasOfPack } from './piecesTold'
import type { ProductEdits } from './productForm'
import { begunAsPack, packsPriced, shownIn, type UnitAnswer, unitAnswerOf, unitsTold } from './unitAnswer'
import { type PiecesSold, type UnitInDoubt, unitInDoubt } from './unitInDoubt'

export type ShelfQuestion = Pick<
  UnitInDoubt,
  'known' | 'edits' | 'isOfFirstPacks' | 'goods' | 'isAsked' | 'typedCount' | 'prices'
> & {
  /** The product as the store will show it, from what he has told. Figures that he hasn't typed himself follow it. */
  readonly counted: Product | undefined
  /** Asked there, too: whether a pack had held as many before. */
  readonly size?: SizeInDoubt
  /** Not asked of: what the unit itself holds more of, or less. */
  readonly part?: ResizedPack
  /** Beside that: what all of the goods are worth where he has packs there. */
  readonly worth?: MoneyAmount
  /** How many pieces one turned out to be of those that he had counted. */
  readonly timesMore?: number
  /** Asked beside the unit: how many of one there are in the other. */
  readonly unitAnswer?: UnitAnswer
  /** What the books have to know of it. */
  readonly saving: {
    readonly unitsInOne?: number
    readonly countedBy?: PackSize
    readonly pricedPack?: PricedPack
    readonly growth?: Quantity
    readonly countedAs?: UnitName
  }
}

export function shelfQuestion(
  product: Product | undefined,
  typed: ProductEdits,
  decimals: number,
  seesCost: boolean,
  moves: readonly StockMove[] = NO_ROWS,
  piecesSold: PiecesSold = () => 0,
): ShelfQuestion {
  const readAs = (edits: ProductEdits) => unitInDoubt(product, edits, decimals, seesCost, moves, piecesSold)
  /** How many more pieces there are than the books say, which took each one that was sold for such a pack. */
  const stillThere = (per: Quantity, pack: PricedPack | undefined): Quantity =>
    product?.trackStock && pack?.per === per ? piecesSold(pack) * (per - 1) : 0
  function asSold(goods: GoodsThere): GoodsThere {
    const { unit, per } = goods
    const more = stillThere(per, readAs({ ...typed, countedBy: unit }).pricedPack)
    return product && more !== 0 ? goodsIn(goods, product.stock * per + more) : goods
  }
  const { unitsInOne: told, pricedPack: packTold, goods, ...doubt } = readAs(typed)
  const { known, edits, isOfFirstPacks } = doubt
  const unitAnswer = isOfFirstPacks ? undefined : known && unitAnswerOf(known, edits, decimals, seesCost)
  if (!isOfFirstPacks && !unitAnswer) {
    const { shelf, ...resized } = packsResized(product, edits, moves)
    const price = parseFilled(edits.salePrice ?? '', decimals, product?.salePrice)
    const counted = product && withPacksFollowing(product, price, decimals)
    const question = { ...doubt, ...resized, counted, saving: {} }
    if (!counted || !shelf) return question
    const { stock, costPrice, lowStockAt } = shelf
    return {
      ...question,
      counted: { ...counted, stock: roundStock(stock), costPrice: roundTo(costPrice, 6), lowStockAt },
      timesMore: shelf.timesMore,
      saving: { growth: shelf.growth, countedAs: shelf.countedAs },
    }
  }
  const unitsInOne = isOfFirstPacks ? told : known && unitsTold(known, unitAnswer)
  const isRenamed = known?.unit && known.unit !== product?.unit && unitsInOne && unitsInOne > 1
  // Of first packs, he is asked what he had priced. Whoever may not see the cost would learn from such a price that it is below that.
  const isPriceInDoubt =
    seesCost &&
    !isOfFirstPacks &&
    !wasOfPack(known?.salePrice ?? 0, unitsInOne ?? 1, edits.salePrice, decimals)
  const typedCost = parseUnitCost(edits.costPrice ?? '', decimals)
  const priced = known && unitsInOne && isPriceInDoubt ? pricedAsCounted(known, unitsInOne, typedCost) : known
  const pricedPack =
    priced && unitsInOne && priced !== known ? { per: unitsInOne, price: priced.salePrice } : packTold
  const more = unitsInOne ? stillThere(unitsInOne, pricedPack) / unitsInOne : 0
  const held = priced && { ...priced, stock: priced.stock + more }
  const counted = held && unitsInOne ? shownIn(held, edits, unitsInOne, decimals) : product
  const barcode = begunAsPack(edits)?.barcode
  const packs = !isOfFirstPacks && counted && edits.packs && packsPriced(edits.packs, counted, decimals)
  return {
    ...doubt,
    goods: doubt.typedCount ? goods : goods.map(asSold),
    edits: { ...(barcode && { barcode }), ...edits, ...(packs && { packs }) },
    isAsked: isOfFirstPacks ? doubt.isAsked : unitsInOne === undefined,
    counted,
    unitAnswer,
    saving: {
      unitsInOne,
      countedBy: isRenamed ? { unit: known.unit, per: unitsInOne } : undefined,
      pricedPack,
    },
  }
}
