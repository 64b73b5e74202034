/**
 * The quantity and the cost that a list states of goods. Where the books have learnt more of them since somebody typed them
 * in, a list that is older would take that back.
 */
import type { Books } from '@/core/books'
import { type Product, roundStock } from '@/core/catalogue/product'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { batchesByProduct, type StockBatch, soleShelf } from '@/core/stock/batches'
import { productMovesNow } from '@/core/stock/recounts'
import { countsAnew, movesGoods, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { setsCost } from '@/core/stock/valuation'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { formatNumber, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import type { ProductFields } from './goodsUnits'
import { type ImportIssue, note, problem } from './numberCell'
import type { ProductImportRow } from './plannedRows'

/** What the user says of a whole list. */
export type GoodsAnswers = {
  /** Whether it was counted today, or before the latest sales and deliveries. */
  readonly quantitiesOf: 'before' | 'today'
  /** Whether goods go on costing what their bills say on average. */
  readonly costsOf: 'bills' | 'list'
}

type GoodsNow = {
  /** How many have come, less those that went. */
  readonly moved: Quantity
  /** Some were sold, bought or counted since the quantity was typed in with the product or came from a list. */
  readonly hasMoved: boolean
  /** Its cost is an average of what was paid. */
  readonly isBought: boolean
  /** Its pieces are registered one by one. */
  readonly isNumbered: boolean
  readonly batches: readonly StockBatch[]
}

export type GoodsRules = GoodsAnswers & {
  readonly decimals: number
  readonly goodsNow: (product: Product) => GoodsNow
}

const isLearnt = (move: StockMove) =>
  movesGoods(move) && !countsAnew(move) && move.broughtIn === undefined && !move.imported

/** What has come and gone of a product beside what lists say of it, in the unit of today. */
export const movedBy = (productId: RecordId, moves: Rows<StockMove>): Quantity =>
  roundQty(sumOf(productMovesNow(productId, moves).filter(isLearnt), ({ qty }) => qty))

export function goodsNow({ stockMoves, serialUnits, batches }: Books): GoodsRules['goodsNow'] {
  const numbered = new Set(serialUnits?.map(({ productId }) => productId))
  return ({ id, trackStock, serialized }) => {
    const moves = trackStock ? movesOfProduct(id, stockMoves) : NO_ROWS
    return {
      moved: movedBy(id, stockMoves),
      hasMoved: moves.some(isLearnt),
      isBought: moves.some((move) => move.reason === 'purchase' && setsCost(move)),
      isNumbered: serialized === true && numbered.has(id),
      batches: batchesByProduct(batches).get(id) ?? NO_ROWS,
    }
  }
}

/** What is left of a row's figures, and whether the user's answers decide that. */
export function goodsOver(
  known: Product,
  fields: ProductFields,
  { goodsNow, quantitiesOf, costsOf, decimals }: GoodsRules,
  issues: ImportIssue[],
): ProductFields & Pick<ProductImportRow, 'movedThen' | 'unitSince' | 'hasOtherStock' | 'hasOtherCost'> {
  const { moved, hasMoved, isBought, isNumbered, batches } = goodsNow(known)
  const then = withoutAbsent({ movedThen: moved, unitSince: known.unitSince })
  // The same goods in another unit: neither figure goes without the other.
  if (fields.unitsInOne) return { ...fields, ...then, expiresAt: dayOver(known, fields, batches, issues) }
  const stock: Figure = {
    what: isNumbered ? 'كميته بعدد أجهزته' : 'كميته عندك',
    stored: roundStock(known.stock),
    stated: fields.stock === undefined ? undefined : roundStock(fields.stock),
    isTaken: quantitiesOf === 'today' && !isNumbered,
    write: formatNumber,
  }
  const cost: Figure = {
    what: isBought ? 'تكلفته من فواتيرك' : 'تكلفته عندك',
    stored: known.costPrice,
    stated: fields.costPrice,
    isTaken: !isBought || costsOf === 'list',
    write: (amount) => formatMoney(amount, decimals),
  }
  const taken = { ...fields, stock: hasMoved || isNumbered ? figureOver(stock, issues) : fields.stock }
  return withoutAbsent({
    ...taken,
    ...then,
    expiresAt: dayOver(known, taken, batches, issues),
    costPrice: figureOver(cost, issues),
    hasOtherStock: (hasMoved && !isNumbered && isOther(stock)) || undefined,
    hasOtherCost: (isBought && isOther(cost)) || undefined,
  })
}

/** A product with batches expires when they do. */
function dayOver(
  known: Product,
  { expiresAt, stock = known.stock }: ProductFields,
  batches: readonly StockBatch[],
  issues: ImportIssue[],
): IsoDay | undefined {
  if (!expiresAt || batches.length === 0) return expiresAt
  if (stock > 0 && soleShelf(batches)) return expiresAt
  if (stock > 0 && expiresAt !== known.expiresAt) {
    const day = formatDay(expiresAt)
    issues.push(note(`تُرك تاريخ الانتهاء في الملف (${day}): تواريخ هذا الصنف تُعدّل من صفحته`))
  }
  return undefined
}

type Figure = {
  readonly what: string
  readonly stored: number
  readonly stated: number | undefined
  readonly isTaken: boolean
  readonly write: (figure: number) => string
}

const isOther = ({ stored, stated }: Figure) => stated !== undefined && stated !== stored

/** Says both where they differ, and gives what is written. */
function figureOver(figure: Figure, issues: ImportIssue[]): number | undefined {
  const { what, stored, stated = stored, isTaken, write } = figure
  if (isOther(figure)) {
    const [is, listed] = [write(stored), write(stated)]
    issues.push(
      isTaken
        ? note(`${what} ${is}، وتصير ${listed}`)
        : problem(`${what} ${is}، وفي الملف ${listed}: تُركت كما هي`),
    )
  }
  return isTaken ? figure.stated : undefined
}
