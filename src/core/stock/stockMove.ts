/**
 * A stock move: one signed change of a product's stock. Moves are written and removed, never edited, but for what a typed
 * cost came to (`revaluedBy`), what goods cost once their bill is corrected, what is written off of a deleted product, and the
 * product after a merge.
 */
import type { PackSize } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import type { MadeAlong } from '@/core/catalogue/recipes'
import type { MistypedCost } from '@/core/purchases/purchase'
import { groupedBy, groupedByEach, NO_ROWS, type Rows, summedBy } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { Quantity, UnitName } from '@/core/values/units'
import type { SoldUnitRef } from './serials'

/**
 * A production run takes its ingredients as a "sale" and brings its output as a "purchase".
 * Goods sent back to a supplier are a negative "purchase"; write-offs and site issues are an "adjust".
 */
export type StockMoveReason = 'sale' | 'return' | 'purchase' | 'count' | 'adjust'

export type WriteOffKind = 'expired' | 'damaged'

/** When a shelf was counted, and what the books of that device held then. */
export type CountMoment = {
  /** By the server's clock. */
  readonly at: IsoTime
  /** By device, when it had written the latest of its moves that had arrived. */
  readonly seen: Readonly<Record<string, IsoTime>>
  /** The device had no line then. */
  readonly offline?: true
}

/** What a count keeps, so that goods which had left unseen by then are not missing twice. */
export type ShelfCount = CountMoment & {
  /** The product, and all that had been merged into it by then. */
  readonly shelf: string
  /** Its place among the counts of this shelf: the time in milliseconds, but after all that its device knew of. */
  readonly place: number
  /** What the counts of this shelf had to correct in all, as far as was known then. */
  readonly due: Quantity
  /** The difference that was approved. */
  readonly found: Quantity
  /** The packs among what was there. All else was counted piece by piece. Where nothing is said, he may have counted either. */
  readonly counted?: readonly CountedPack[]
}

export type CountedPack = PackSize & { readonly count: Quantity }

/** When goods began to be counted in another unit, and what the books held by then. */
export type Recount = Pick<CountMoment, 'at' | 'seen'> & {
  /** How many of the new unit one of the old is. */
  readonly units: number
  /** What the old one was called: it is a pack from then on. Older moves don't tell. */
  readonly was?: UnitName
  /** What one of those sells for, where the price that they had was that of one of the new. */
  readonly packPrice?: MoneyAmount
  /** What was written since names it. Of older ones, the time alone tells what came later. */
  readonly isNamed?: true
  /** The products that had been merged into this one by then: their goods were counted anew with its own. */
  readonly mergedIds?: readonly RecordId[]
}

/** A pack that turned out to hold more than it `was` said to, or fewer. Older moves don't tell what that was. */
export type ResizedPack = PackSize & { readonly was?: Quantity }

export type UncountedGoods = {
  readonly productId: RecordId
  readonly qty: Quantity
  readonly unit?: string
  /** At which they are in what was made: 0 until somebody types it. */
  readonly cost: MoneyAmount
  /** The bill that has told it: it follows that one, and no other. Older runs name none. */
  readonly purchaseId?: RecordId
  /** When it was learnt or put right, where it was not known from the start. */
  readonly learntOn?: IsoDay
}

export type SoldBefore = {
  readonly qty: Quantity
  /** They were of goods that no run tells of. Otherwise they are among those that were made, and the move is of the rest. */
  readonly areOthers?: true
  /** Since when they were sold, unless since the day of the run: what is baked in the morning may have been ordered the evening before. */
  readonly since?: IsoDay
}

export type StockMove = StoredRecord & {
  readonly productId: RecordId
  /** The product that it named until that was merged into this one. */
  readonly mergedFrom?: RecordId
  /** In the product's base unit: above zero into stock, below zero out of it. */
  readonly qty: number
  /** In which they were bought or sold, or came back, as their paper has it: it may turn out to hold more. Older moves have none. */
  readonly pack?: PackSize
  readonly date: IsoDay
  /**
   * Goods of a sale that is dated back go at the cost of when it was written: they stand among the moves of this day. So do those of a
   * bill among the moves of the day on which they had been found. Empty for what had been there before all moves, or never had been.
   */
  readonly movedOn?: IsoDay
  /**
   * When its bill was written, where this line was only typed since, in another unit: it keeps its place in that day. So does what puts
   * a first quantity right that was typed then.
   */
  readonly billedAt?: IsoTime
  readonly reason: StockMoveReason
  /** A sale carries none. */
  readonly unitCost?: MoneyAmount
  readonly note?: string
  readonly writeOff?: WriteOffKind
  /** The numbered devices of a write-off, which leave the register. */
  readonly units?: readonly SoldUnitRef[]
  readonly batchId?: RecordId

  readonly invoiceId?: RecordId
  readonly purchaseId?: RecordId
  /** Goods of a bill that was typed late: the count of that moment had found them on the shelf. */
  readonly foundAt?: IsoTime
  readonly purchaseReturnId?: RecordId
  /**
   * Beside that, where those that stay would cost less or more than anybody has paid: which part of these left at the average, so that
   * they don't. What the supplier gave beyond it is a gain. `true` is all of them, also on older moves. Of the others, the goods that stay
   * bear the difference.
   */
  readonly atAverage?: true | number
  /** The same goods in another unit, or in packs that hold more: 90 strips that are 30 boxes from now on are worth what they were. */
  readonly countedAnew?: true
  /** Beside that, unless the same goods only have another name. Older moves have none. */
  readonly recount?: Recount
  /** Of packs that hold more, or fewer: how many each of them holds since, by every name it has had. Older moves have none. */
  readonly packsNow?: readonly ResizedPack[]
  /** Beside that: how many pieces more there are than these packs tell. */
  readonly untold?: Quantity
  /** Where these had been typed as packs, and not as pieces: their place on the shelf, on which they were as many all the time. */
  readonly untoldSince?: Pick<StockMove, 'date' | 'createdAt'>
  /**
   * What the books held by then: whoever counted the shelf on a phone of which nothing had arrived may not have heard of it. Beside
   * `soldBefore`: what these are told of.
   */
  readonly arrivedThen?: Pick<CountMoment, 'at' | 'seen'>
  /**
   * The move that this is a part of. It was written in an older unit, or its goods were changed later on a paper that speaks of
   * one, or of packs as they were said to be, and this is what the shelf gained or lost beyond it.
   */
  readonly restOf?: RecordId
  /** As its phone knew the product then. One that had not heard of another unit speaks of the one before. */
  readonly unitSince?: IsoTime
  /** Since when another is counted of which that phone had not heard, once the shelf has been brought in step. */
  readonly unitUntil?: IsoTime
  /** Goods come back in the unit in which they were sold: how many of the product's own one was by then, unless 1. */
  readonly unitsBack?: number
  /**
   * What the books learn here of goods that came with their product and from no purchase: they are the owner's, and no
   * profit. With a quantity of 0 where the goods were on the shelf already.
   */
  readonly broughtIn?: MoneyAmount
  /**
   * For how much of such goods the opening figures go on standing, though their product no longer tells of them. Below 0
   * for goods that documents had brought before anybody followed their quantity.
   */
  readonly ofOpening?: MoneyAmount
  /** The expense or the bill that has paid for goods whose quantity was typed in by hand. */
  readonly boughtBy?: RecordId
  /** For goods that came with their product: what their owner was given for them before they named their purchase. */
  readonly putRightBy?: MoneyAmount
  /** What the goods are worth more since somebody typed another cost over that of their purchases. No profit either. */
  readonly revaluedBy?: MoneyAmount
  /** That cost. It stands whatever is learnt later of the goods before it, and `revaluedBy` follows. Older moves have none. */
  readonly typedCost?: MoneyAmount
  /**
   * Beside that, where a bill has told it: what those goods had cost that had left before the books were closed. They were the owner's,
   * and are an expense now. Below 0 for what comes back of them, and for what a count had taken for a loss until its sale learnt its
   * cost, or these turned up under another name. On a count that makes up for a bill: what sales lack of its price that had taken
   * such goods before, as before a merge, or all that it takes off again of a surplus, which was a profit.
   */
  readonly leftUncosted?: MoneyAmount
  /**
   * What had been typed in its place until it was put right, the first of them first. Without a typed cost: what goods were taken
   * to have cost until this move was typed late.
   */
  readonly mistypedCosts?: readonly MistypedCost[]
  /** Beside those of first goods: all runs that were known have learnt of it, and so should one that another phone sends late. */
  readonly haveRunsLearnt?: true
  /** Whose goods are written off here because it was deleted. Its papers go on by it. Older moves have none. */
  readonly deleted?: Product
  /** Of no goods: from its day on, whatever is sold of its product leaves the shelf, however late the sale comes in. */
  readonly isFirstBill?: true
  /**
   * Of no goods: what those that had left before the books were closed, or before a merge, turn out to have cost beyond what these say.
   * Beside `mergeId`, what the goods of that merge can't bear of a bill that was corrected. Beside `ofFirst`, what was sold without a
   * cost, and won't learn it any more.
   */
  readonly costSinceClosing?: MoneyAmount
  /**
   * Of no goods: here stood those of a bill, among sales that are closed by now, and these are the costs at which goods left while they
   * did. Any other cost of such a sale was typed.
   */
  readonly costsHad?: readonly MoneyAmount[]
  readonly siteIssueId?: RecordId
  /** Shared by the moves of one production run, which has no record of its own. */
  readonly productionId?: RecordId
  /** On what a run has made: the ingredients whose cost nobody knew then. */
  readonly uncosted?: readonly RecordId[]
  /** Beside that: what went into it of goods whose quantity nobody follows, so that no move tells of them. */
  readonly uncounted?: readonly UncountedGoods[]
  /** Beside that: what was made to order along with each of them. Older runs tell of none. */
  readonly madeAlong?: readonly MadeAlong[]
  /** Beside that: how many had been sold to order by then, whose ingredients went with their sales. */
  readonly soldBefore?: SoldBefore
  /** Left by the merging of two products. */
  readonly mergeId?: RecordId
  /**
   * The products that were one with this by then: the merge gave a common cost to what they had, their packs turned out to hold more
   * together, or a run was told of what had been sold of each. Older moves have none.
   */
  readonly mergedIds?: readonly RecordId[]
  /** What the first goods of each had cost by then, for those that had been sold before anybody knew. Older moves have none. */
  readonly firstCosts?: Readonly<Record<RecordId, MoneyAmount>>
  /** How many of the first goods were those of the product that was merged into the other, unless none. Older moves have none. */
  readonly firstQty?: Quantity
  /** What goods cost by then that had gone from one of them before they were there, by the moves that took them. Older moves have none. */
  readonly costsThen?: Readonly<Record<RecordId, MoneyAmount>>
  /**
   * What was there beyond all that moves and papers told of these goods. What the merge left follows them by it, also where a phone
   * changes them that has not heard. Older moves have none.
   */
  readonly leftUntold?: { readonly qty: Quantity; readonly worth: MoneyAmount }
  /** Where the replay of all their moves begins. Older moves have none. */
  readonly costAnchor?: Product['costAnchor']
  /** The one on which it was first written. Older moves name none. */
  readonly device?: string
  /** That one had no line then, or had yet to download the others. */
  readonly offline?: true
  /** `createdAt` by the server's clock, where that of the device was wrong. */
  readonly writtenAt?: IsoTime
  readonly shelfCount?: ShelfCount
  /** Of no goods: somebody found on the shelf just what there had been before nobody followed it for a while. */
  readonly isFoundSame?: true
  /**
   * It corrects goods that came with their product: they were the owner's, and no profit. So does what makes up for a bill after a
   * closed count had found its goods, as far as `leftUncosted` doesn't say otherwise.
   */
  readonly ofFirst?: true
  /** One of two that cancel each other out: they only tell counts that a document was changed, and when. */
  readonly evensOut?: true
}

/** When it was written, by the server's clock as far as that is known. */
export const writtenAt = ({ createdAt = '', writtenAt: byServer = createdAt }: Partial<StockMove>): IsoTime =>
  byServer

type OnShelf = Pick<StockMove, 'id' | 'date' | 'movedOn' | 'createdAt' | 'billedAt' | 'foundAt'>

/** Among the moves of which day it stands. */
export const dayOnShelf = ({ movedOn, date }: Pick<OnShelf, 'date' | 'movedOn'>): IsoDay => movedOn ?? date

/** When goods had come on their day: those of a bill that was typed late were there once somebody had found them. */
export function cameBy({
  createdAt = '',
  billedAt = createdAt,
  foundAt = billedAt,
}: Pick<StockMove, 'createdAt' | 'billedAt' | 'foundAt'>): IsoTime {
  return foundAt < billedAt ? foundAt : billedAt
}

/** The order in which goods came to their shelf and left it. Their average cost is replayed by it. */
export function inShelfOrder(a: OnShelf, b: OnShelf): number {
  const byDay = compareText(dayOnShelf(a), dayOnShelf(b))
  const byTime = byDay || compareText(cameBy(a), cameBy(b))
  return byTime || Number(!a.foundAt) - Number(!b.foundAt) || compareText(a.id, b.id)
}

/**
 * Some only tell the books what goods are worth, or counts of a change, and have no place in a list of what came and went.
 * A count that has found a difference has, also where it has settled to nothing.
 */
export const movesGoods = ({
  qty,
  shelfCount,
  evensOut,
}: Pick<StockMove, 'qty' | 'shelfCount' | 'evensOut'>) =>
  (qty !== 0 || Boolean(shelfCount?.found)) && !evensOut

/** The same goods in another unit, or in packs that hold more: nothing has come or gone, and they are worth what they were. */
export const countsAnew = ({ countedAnew, restOf }: StockMove) => Boolean(countedAnew ?? restOf)

/** More than there had been, and not only back from a customer. */
export const bringsGoods = (move: StockMove) =>
  move.qty > 0 && move.reason !== 'return' && !countsAnew(move) && movesGoods(move)

/** Counted, typed or written off: no document tells what the goods cost. */
export function isByHand(move: StockMove): boolean {
  const { reason, siteIssueId } = move
  const isTyped = (reason === 'count' || reason === 'adjust') && !countsAnew(move)
  return isTyped && movesGoods(move) && !siteIssueId
}

/** Somebody has looked at the shelf, and typed what was there. */
export function isLookAtShelf(move: StockMove): boolean {
  return move.isFoundSame ?? (isByHand(move) && !move.writeOff && !isShortMove(move))
}

/** Goods that came with their product. The move that deletes a product may carry such a value too. */
export const isFirstQuantity = ({ broughtIn, qty }: StockMove) => broughtIn !== undefined && qty > 0

/** The sales document or the purchase that a move belongs to. */
export const documentOf = ({ invoiceId, purchaseId }: StockMove) => invoiceId ?? purchaseId

/** The sales document or the production run by which goods go. */
export const takerOf = ({ invoiceId, productionId }: Pick<StockMove, 'invoiceId' | 'productionId'>) =>
  invoiceId ?? productionId

/** Also of what went back to a supplier. */
export const movesByDocument = groupedBy((move: StockMove) => documentOf(move) ?? move.purchaseReturnId)

export const movesByRun = groupedBy(({ productionId }: StockMove) => productionId)

/** What runs have made, by the goods that went into it while nobody counted them. */
export const madeWithUncounted = groupedByEach(({ uncounted }: StockMove) =>
  uncounted?.map(({ productId }) => productId),
)

const movesByProduct = groupedBy((move: Pick<StockMove, 'productId'>) => move.productId)

/** One product's moves in their given order: the same list for as long as `moves` is the same. */
export function movesOfProduct<Move extends Pick<StockMove, 'productId'>>(
  productId: RecordId,
  moves: Rows<Move>,
): readonly Move[] {
  return (movesByProduct(moves).get(productId) as Move[] | undefined) ?? NO_ROWS
}

/** By it, a bill tells what goods had cost that were there before it. */
export const isToldCost = ({ purchaseId, typedCost }: StockMove) =>
  purchaseId !== undefined && typedCost !== undefined

const TOLD = '-told'

/** What a merge has left: the common cost, and what the goods of one had cost. The id of that names both products. */
export const isOfMerge = ({ id, mergeId }: StockMove) => mergeId !== undefined || id.includes(`${TOLD}-`)

/** What goods had cost that nobody had told before: as much as those with which they became one. */
export const isToldByMerge = (move: StockMove) => move.typedCost !== undefined && isOfMerge(move)

export const toldId = ({ id }: StockMove): RecordId => `${id}${TOLD}`

/** What goods had cost that were there before any bill: as the first has told it, or as somebody has put that right. */
export const toldOfFirst = (moves: readonly StockMove[]): StockMove | undefined =>
  moves.filter(({ id, typedCost }) => typedCost !== undefined && id.endsWith(TOLD)).sort(inShelfOrder)[0]

/** The moves that typed a cost, by product. */
export const typedCosts = groupedBy(({ typedCost, productId }: StockMove) =>
  typedCost === undefined ? undefined : productId,
)

/**
 * Whether other phones may have heard of it late: it was written without a line or changed since, is the trace of a change, or gave
 * all goods another cost.
 */
export const toldLate = ({
  offline,
  updatedAt,
  typedCost,
  mergeId,
  mistypedCosts,
  evensOut,
}: StockMove): boolean =>
  Boolean(offline ?? updatedAt ?? mergeId ?? mistypedCosts ?? evensOut) || typedCost !== undefined

/** Those moves by product, and all that say what their goods cost: another phone may have sold some at that moment. */
export const movedApart = groupedBy((move: StockMove) =>
  toldLate(move) || move.unitCost !== undefined ? move.productId : undefined,
)

/** How many moves each device has written. */
const writtenOn = summedBy(
  ({ device }: StockMove) => device,
  () => 1,
)

/** Whether all that the books know was written on this one phone or another: it has missed nothing then. */
export const isOfOnePhone = (moves: Rows<StockMove>) => writtenOn(moves).size === 1

/** The moves that merges have left, by the product that stayed: few, if any. */
export const mergesByProduct = groupedBy(({ mergeId, productId }: StockMove) => mergeId && productId)

/** Whether these goods had a part in what a merge left on the shelf. Others came with a later one. */
export const hadPartIn = (
  { mergeId, mergedIds, mergedFrom }: StockMove,
  goods: Pick<StockMove, 'mergedFrom'>,
): boolean =>
  mergeId !== undefined &&
  (goods.mergedFrom === mergedFrom || !mergedIds || mergedIds.includes(goods.mergedFrom ?? ''))

/**
 * The id of a document's move, by its place among them. Where two phones edit one document unseen by each
 * other, the moves of the later then overwrite those of the earlier, as the document does.
 */
export function moveIdAt(documentId: RecordId, place: number): RecordId {
  return `${documentId}-${place}`
}

/** The id of a move grows by it where any phone that notices may put the move right, and only the first does. */
export const SETTLED = '+'

/** Its id before that. */
export const firstMoveId = ({ id }: Pick<StockMove, 'id'>): RecordId => id.split(SETTLED, 1)[0] ?? id

/** In the ids of moves that book what a rep's van was short of. */
export const SHORT_MARK = '-short-'

export const isShortMove = ({ id }: StockMove) => id.includes(SHORT_MARK)
