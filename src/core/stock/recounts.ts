/**
 * Goods that are counted in another unit from some day on: 10 cartons that are 120 cans. Papers from before go on speaking of
 * cartons, and so do their moves. What the shelf gains or loses beyond these stands on moves of its own. So it does where a box of 20
 * turns out to hold 24.
 */
import { isSamePack, isSameSize, packOfCode, packOfLine } from '@/core/catalogue/packs'
import { byId, groupedBy, NO_ROWS, pairedByLikeness, type Rows } from '@/core/records/lists'
import { oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoTime, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import { type CountMove, changedBy, hadNotArrived, isUnseen, silentSince } from './lateMoves'
import type { MergedLine } from './merge/mergedLine'
import {
  type CountMoment,
  isToldCost,
  movesByDocument,
  movesOfProduct,
  type Recount,
  SETTLED,
  type StockMove,
  writtenAt,
} from './stockMove'

type RecountMove = StockMove & { readonly recount: Recount }

/** A move, or as much of it as is known. */
type Goods = Pick<StockMove, 'productId'> & Partial<StockMove>

export type Paper = { readonly id: RecordId; readonly createdAt?: IsoTime }

type Line = MergedLine & {
  readonly recipe?: { readonly uses: readonly { readonly productId: RecordId }[] }
  readonly addedAt?: IsoTime
  readonly sourceId?: RecordId
  readonly costAtSale?: MoneyAmount
}

export type CountedLine = Line & Parameters<typeof packOfLine>[0]

type LineSources<Of> = {
  readonly costOf: (line: Of) => number
  /** Whether a line was typed as one that stood there: they are the same goods, whatever they cost now. */
  readonly isAsTyped: (line: Of, stood: Of) => boolean
  readonly moves: Rows<StockMove>
  readonly now: IsoTime
}

export type LateGoods = {
  readonly move: StockMove
  /** The recount that it came too late for. */
  readonly missed: RecountMove
  /** A count of the shelf before that, made without these goods, gives them back in their own unit. */
  readonly isMadeUpFor: boolean
}

export type RecountedTwice = { readonly first: RecountMove; readonly later: RecountMove }

export type Gain = { readonly whole: StockMove; readonly beyond: Quantity }

export type Change = { readonly removed: readonly StockMove[]; readonly written: readonly StockMove[] }

const recountsByProduct = groupedBy(
  (move: StockMove) => (move.recount ? move.productId : undefined),
  oldestFirst,
)

/** The recounts of a product, the oldest first: none for nearly all. */
export const recountsOf = (productId: RecordId, moves: Rows<StockMove>) =>
  (recountsByProduct(moves).get(productId) ?? NO_ROWS) as readonly RecountMove[]

const resizesByProduct = groupedBy(
  (move: StockMove) => (move.packsNow ? move.productId : undefined),
  oldestFirst,
)

/** The moves by which packs of a product turned out to hold more, or fewer, the oldest first. */
const resizesOf = (productId: RecordId, moves: Rows<StockMove>) =>
  resizesByProduct(moves).get(productId) ?? NO_ROWS

/** Since when a product's goods are counted in the unit of today, where they were counted in another before. */
export const unitSinceOf = (productId: RecordId, moves: Rows<StockMove>) =>
  recountsOf(productId, moves).at(-1)?.recount.at

/** The same for a line on which somebody chose that unit: a moment later, as against goods that came with it. */
export function unitChosenSince(productId: RecordId, moves: Rows<StockMove>): IsoTime | undefined {
  const since = unitSinceOf(productId, moves)
  return since && isoTime(Date.parse(since) + 1)
}

/** The products whose goods were counted anew with its own. */
const mergedThen = ({ recount, mergedIds }: StockMove) => recount?.mergedIds ?? mergedIds

/**
 * Whether another unit was chosen, or the size of its packs put right, once this product had the goods of a merged one. Recipes, prices
 * and batches of both speak of it since, and nothing tells whose they are, so the merge can't be taken back.
 */
export const wasRecountedWith = (productId: RecordId, mergedId: RecordId, moves: Rows<StockMove>) =>
  [...recountsOf(productId, moves), ...resizesOf(productId, moves)].some((move) =>
    mergedThen(move)?.includes(mergedId),
  )

/** Whether any goods were ever counted in another unit. */
export const holdsRecounts = (moves: Rows<StockMove>) => recountsByProduct(moves).size > 0

/** The last move by which packs of each product turned out to hold more, or fewer. */
export const lastResizes = (moves: Rows<StockMove>): readonly StockMove[] =>
  Array.from(resizesByProduct(moves).values(), (resizes) => resizes.slice(-1)).flat()

/** Whether any packs ever turned out to hold more, or fewer. */
export const holdsResizes = (moves: Rows<StockMove>) => resizesByProduct(moves).size > 0

/**
 * Goods that two phones have counted in another unit, unheard by each other: they are to be counted anew once. One pair for each
 * product, as the next depends on what becomes of it.
 */
export function recountedTwice(moves: Rows<StockMove>): readonly RecountedTwice[] {
  return [...recountsByProduct(moves).keys()].flatMap((productId) => {
    const recounts = recountsOf(productId, moves)
    const pairs = recounts.flatMap((later) => {
      const first = recounts.find((move) => isOfSameUnit(move, later) && move.recount.at < later.recount.at)
      return first ? { first, later } : NO_ROWS
    })
    return pairs.slice(0, 1)
  })
}

/** Whether both replaced the same unit. */
const isOfSameUnit = (one: RecountMove, other: RecountMove) =>
  one.recount.isNamed && one.mergedFrom === other.mergedFrom && one.unitSince === other.unitSince

/** Whether both name one product, and did so before any merge. */
const isSameProduct = (one: Line, other: Line) =>
  one.productId === other.productId && one.mergedFrom === other.mergedFrom

/** Whether they were this product's by then. Others came with a merge since, and are counted as they were. */
const wasOnShelf = ({ mergedFrom }: Goods, move: StockMove) =>
  mergedFrom === move.mergedFrom || mergedThen(move)?.includes(mergedFrom ?? '') === true

/** Whether goods arrived after their recount from a phone that had not heard of it: their quantity is of the unit before. */
function isLate(goods: Goods, move: RecountMove): boolean {
  const { unitSince = '', unitUntil, restOf, countedAnew, mergeId } = goods
  const isOfGoods = !(restOf || countedAnew || mergeId)
  const isUnaware = move.recount.isNamed && unitSince < move.recount.at
  return isOfGoods && !unitUntil && Boolean(isUnaware) && hadNotArrived(move.recount, goods)
}

/** By its goods, by what a shelf should hold, or by what one costs. Older typed costs don't name their unit. */
const speaksOfUnit = (move: StockMove) =>
  move.qty !== 0 ||
  move.shelfCount !== undefined ||
  (move.typedCost !== undefined && move.unitSince !== undefined && !isToldCost(move))

/** Goods that are yet to be counted in their new unit. */
export function lateGoods(moves: Rows<StockMove>): readonly LateGoods[] {
  return [...recountsByProduct(moves).keys()].flatMap((productId) => {
    const own = movesOfProduct(productId, moves)
    return own.flatMap((move): readonly LateGoods[] => {
      const missed = recountsOf(productId, moves).find(
        (recount) => wasOnShelf(move, recount) && isLate(move, recount),
      )
      if (!missed || !speaksOfUnit(move)) return NO_ROWS
      const isUnseenBy = (count: StockMove) =>
        count.shelfCount && isOfUnitBefore(count, missed) && isUnseen(count.shelfCount, move)
      return [{ move, missed, isMadeUpFor: move.qty !== 0 && own.some(isUnseenBy) }]
    })
  })
}

/** Whether goods speak of the unit that this recount replaced. */
function isOfUnitBefore(goods: Goods, move: RecountMove): boolean {
  const { unitSince = '', unitUntil, createdAt } = goods
  const { recount } = move
  if (unitUntil) return unitUntil <= recount.at
  const isEarlier = writtenAt(goods) < writtenAt(move)
  if (!recount.isNamed) return createdAt !== undefined && isEarlier && !isUnseen(recount, goods)
  return unitSince < recount.at && isEarlier && !isLate(goods, move)
}

/** Those that counted these goods anew. A rest is of the unit in which its whole was told, however old its paper is. */
function recountsSince(told: Goods, moves: Rows<StockMove>): readonly RecountMove[] {
  const goods = (told.restOf && byId(moves).get(told.restOf)) || told
  return recountsOf(goods.productId, moves).filter(
    (move) => wasOnShelf(goods, move) && isOfUnitBefore(goods, move),
  )
}

/** Whether a later paper that still says the old size may come from a phone which did not know better, for want of a line. */
function hadNotHeard(goods: Goods, resize: StockMove): boolean {
  const { device = resize.device, offline = resize.offline } = goods
  return device !== resize.device && offline === true && writtenAt(resize) > silentSince(writtenAt(goods))
}

/** Those by which the pack of these goods turned out to hold more, or fewer. One of the same name in another size is another pack. */
function resizesSince(goods: Goods, moves: Rows<StockMove>): readonly StockMove[] {
  const { pack, unitsBack = 1 } = goods
  const resizes = resizesOf(goods.productId, moves)
  if (!pack || resizes.length === 0) return NO_ROWS
  let size = pack.per * unitsBack * unitsNow(goods, moves)
  return resizes.filter((move) => {
    const resized = packOfCode(move.packsNow, { unit: pack.unit })
    if (!resized || !wasOnShelf(goods, move)) return false
    if (writtenAt(move) <= writtenAt(goods) && !(resized.was && hadNotHeard(goods, move))) return false
    const units = unitsNow(move, moves)
    if (resized.was && !isSameSize(resized.was, size / units)) return false
    size = resized.per * units
    return true
  })
}

const sizeIn = ({ packsNow }: StockMove, { pack }: Goods): Quantity | undefined =>
  pack && packOfCode(packsNow, { unit: pack.unit })?.per

/** What a unit from before was called, of which one is so many of today's. Older recounts don't name what they replaced. */
export const unitCalled = (productId: RecordId, units: number, moves: Rows<StockMove>) =>
  recountsOf(productId, moves).find((move) =>
    isSameSize((move.recount.units * unitsNow(move, moves)) / units, 1),
  )?.recount.was

/**
 * Goods with the pack that they are: cartons that were the unit itself are packs since cans are counted, as many as that made of one.
 */
export function inTheirPack<Of extends Goods>(goods: Of, moves: Rows<StockMove>): Of {
  if (goods.pack) return goods
  const { productId, unitsBack = 1 } = goods
  const units = unitsNow(goods, moves) * unitsBack
  const unit = unitCalled(productId, units, moves)
  return unit ? { ...goods, pack: { unit, per: 1 } } : goods
}

/** How many of today's units one of these goods is: 1 for nearly all. */
export function unitsNow(goods: Goods, moves: Rows<StockMove>): number {
  return recountsSince(goods, moves).reduce((units, { recount }) => units * recount.units, 1)
}

/** The same for what a line of a document says of a product. */
export function unitsNowOn({ id, createdAt }: Paper, line: Line, moves: Rows<StockMove>): number {
  const { productId = '', mergedFrom, addedAt = '', sourceId, costAtSale } = line
  if (recountsOf(productId, moves).length === 0) return 1
  const own = movesByDocument(moves)
    .get(id)
    // What comes back may have been sold in two units on one sale, each at its cost.
    ?.filter((move) => isSameProduct(move, line) && (!sourceId || move.unitCost === costAtSale))
  const [move] = own?.filter((each) => (each.createdAt ?? '') >= addedAt).sort(oldestFirst) ?? NO_ROWS
  // What comes back, but not to the shelf, is still of the unit in which it was sold.
  if (!move && sourceId)
    return unitsNowOn({ id: sourceId, createdAt: addedAt || createdAt }, { productId, mergedFrom }, moves)
  const goods = move ?? { productId, mergedFrom, createdAt: addedAt || createdAt }
  return unitsNow(goods, moves) * (move?.unitsBack ?? 1)
}

/** The same for goods whose pack turned out to hold more, or fewer, with `by` as it was known then. Nothing for all others. */
function unitsResized(told: Goods, moves: Rows<StockMove>, by?: IsoTime): number | undefined {
  const goods = inTheirPack(told, moves)
  const { pack } = goods
  const last = resizesSince(goods, moves).findLast((move) => by === undefined || writtenAt(move) <= by)
  const per = last && sizeIn(last, goods)
  return per && pack ? (per / pack.per) * unitsNow(last, moves) : undefined
}

/** How many of today's units one of these goods truly is: each of the 20 in a box that turned out to hold 24 is 1.2. */
export const unitsTruly = (goods: Goods, moves: Rows<StockMove>): number =>
  unitsResized(goods, moves) ?? unitsNow(goods, moves)

/** The same for a document's line: such a box has cost what it did, or comes back whole. With `by`, as it was known then. */
export function unitsTrulyOn(paper: Paper, line: CountedLine, moves: Rows<StockMove>, by?: IsoTime): number {
  const { productId = '', mergedFrom, addedAt: createdAt = paper.createdAt } = line
  if (resizesOf(productId, moves).length === 0) return unitsNowOn(paper, line, moves)
  const back = line.sourceId && goodsBackOn(paper, line, moves)
  if (back) return unitsResized(back, moves, by) ?? unitsNow(back, moves) * (back.unitsBack ?? 1)
  const own = movesByDocument(moves).get(paper.id)
  const { device, offline } = own?.find((move) => move.productId === productId) ?? {}
  const goods = { productId, mergedFrom, createdAt, pack: packOfLine(line), device, offline }
  return unitsResized(goods, moves, by) ?? unitsNowOn(paper, line, moves)
}

/** What comes back is as it was sold: its own move says so, or that of its sale where it went to no shelf. */
function goodsBackOn({ id, createdAt }: Paper, line: CountedLine, moves: Rows<StockMove>): Goods | undefined {
  const { productId = '', mergedFrom, sourceId = '', costAtSale, qty, packQty } = line
  const pack = packOfLine(line)
  const goodsOf = (paperId: RecordId) =>
    movesByDocument(moves)
      .get(paperId)
      ?.filter((move) => isSameProduct(move, line)) ?? NO_ROWS
  const isAlike = (move: StockMove) => isSamePack(move.pack, pack)
  const sold = goodsOf(sourceId)
  const told = goodsOf(id).find((move) => isAlike(move) && move.unitCost === costAtSale) ?? sold.find(isAlike)
  if (told || !pack || !packQty) return told
  // A few pieces of what was sold as a pack tell by themselves how many they are. Older moves name no pack.
  const isPart = sold.some((move) => inTheirPack(move, moves).pack)
  return isPart ? { productId, mergedFrom, createdAt, pack, unitsBack: packQty / qty } : undefined
}

/**
 * The same for the lines of many documents, whose quantities are added up. It asks only once where nothing was ever counted
 * anew.
 */
export function unitsNowIn(moves: Rows<StockMove>): (document: Paper, line: CountedLine) => number {
  if (!holdsRecounts(moves) && !holdsResizes(moves)) return () => 1
  return (document, line) => unitsTrulyOn(document, line, moves)
}

/** Whether a form holds a line from before its goods were counted in the unit of today. */
export const isOfOlderUnit = (document: Paper | undefined, saved: Line | undefined, moves: Rows<StockMove>) =>
  document !== undefined && saved !== undefined && unitsNowOn(document, saved, moves) !== 1

/** How many of today's units each of those on such a line truly is. */
export const unitsEachOn = (
  document: Paper | undefined,
  saved: CountedLine | undefined,
  moves: Rows<StockMove>,
) => (document && saved ? unitsTrulyOn(document, saved, moves) : 1)

/** What was typed as the cost of one, for goods that may be counted in another unit. */
export function typedCostFor(
  goods: Goods,
  typed: StockMove | undefined,
  moves: Rows<StockMove>,
): MoneyAmount {
  if (!typed?.typedCost) return 0
  return (typed.typedCost * unitsNow(goods, moves)) / unitsNow(typed, moves)
}

/** Goods that are told in the unit of their day: what larger packs hold beyond their papers is not among them. */
const isOfItsDayIn =
  (moves: Rows<StockMove>) =>
  ({ recount, restOf }: StockMove) =>
    restOf ? !byId(moves).get(restOf)?.packsNow : recount !== undefined

/** Some of the moves as if today's unit had been counted from the first day: their sum stays what the shelf holds. */
export function movesNow(some: readonly StockMove[], moves: Rows<StockMove>): readonly StockMove[] {
  if (!holdsRecounts(moves)) return some
  const isOfItsDay = isOfItsDayIn(moves)
  return some.flatMap((move) => {
    if (recountsOf(move.productId, moves).length === 0 || move.evensOut) return move
    // Today's unit tells these by itself.
    if (isOfItsDay(move)) return NO_ROWS
    const units = unitsNow(move, moves) * (move.unitsBack ?? 1)
    if (units === 1) return move
    const { qty, unitCost, pack } = inTheirPack(move, moves)
    return {
      ...move,
      qty: roundQty(qty * units),
      ...(unitCost && { unitCost: unitCost / units }),
      ...(pack && { pack: { ...pack, per: pack.per * units } }),
    }
  })
}

/** All that came and went of a product, in its unit of today. */
export const productMovesNow = (productId: RecordId, moves: Rows<StockMove>) =>
  movesNow(movesOfProduct(productId, moves), moves)

/** By how much `changedBy` is more in today's unit: moves from before go on speaking of the old one. */
export function countedBeyond(
  productId: RecordId,
  moment: CountMoment | undefined,
  moves: Rows<StockMove>,
): Quantity {
  const own = movesOfProduct(productId, moves)
  return changedBy(productId, moment, movesNow(own, moves)) - changedBy(productId, moment, own)
}

/** A count of goods in an older unit, as if today's had been counted. */
export function countNow(count: CountMove, moves: Rows<StockMove>): CountMove {
  const { productId, qty, unitCost, createdAt, shelfCount } = count
  const { counted } = shelfCount
  const last = recountsOf(productId, moves).at(-1)
  const units = unitsNow(count, moves)
  const due = shelfCount.due * units - countedBeyond(productId, shelfCount, moves)
  // Before anybody counted in today's unit, each would be worth one of the old.
  const since = Date.parse(last?.createdAt ?? shelfCount.at) + 1
  return withoutAbsent({
    ...count,
    qty: exactQty(qty * units),
    unitCost: unitCost && unitCost / units,
    createdAt: isoTime(Math.max(since, Date.parse(createdAt ?? shelfCount.at))),
    writtenAt: writtenAt(count),
    unitSince: last?.recount.at,
    unitUntil: undefined,
    shelfCount: {
      ...shelfCount,
      due: exactQty(due),
      found: exactQty(shelfCount.found * units),
      ...(counted && { counted: counted.map((pack) => ({ ...pack, per: pack.per * units })) }),
    },
  })
}

/**
 * Leaves a shelf as somebody has found it, though the books turn out to have held fewer goods by then: `beyondAt` tells how many. If
 * another unit was chosen before he looked, it had multiplied these as well.
 */
export function asFound(
  own: readonly StockMove[],
  beyondAt: (moment: CountMoment, move: StockMove) => Quantity,
): Change {
  let units = 1
  let isFound = false
  const changed = [...own].sort(oldestFirst).flatMap((move) => {
    const { id, qty, shelfCount, recount } = move
    const moment = shelfCount ?? recount
    const beyond = moment ? exactQty(beyondAt(moment, move) * units) : 0
    if (beyond === 0) return NO_ROWS
    if (shelfCount) {
      isFound = true
      const due = exactQty(shelfCount.due + beyond)
      return { move, stands: { ...move, id: `${id}${SETTLED}`, shelfCount: { ...shelfCount, due } } }
    }
    if (!recount || isFound) return NO_ROWS
    units *= recount.units
    return { move, stands: { ...move, qty: exactQty(qty - beyond * (recount.units - 1)) } }
  })
  return { removed: changed.map(({ move }) => move), written: changed.map(({ stands }) => stands) }
}

/**
 * The lines of a document that is edited. What stood there goes on speaking of the unit of its time, and what is added now, or
 * typed anew, of today's. What was typed just as before is the same goods, and keeps its cost at the sale. Of an old line that was
 * changed only the cost tells, while a new one says itself since when its unit is counted.
 */
export function linesWithTimes<Of extends CountedLine>(
  lines: readonly Of[],
  document: Paper & { readonly items: readonly Of[] },
  { costOf, isAsTyped, moves, now }: LineSources<Of>,
): readonly Of[] {
  const { id: documentId, createdAt = '', items } = document
  const own = movesByDocument(moves).get(documentId)
  // What is put right to what its packs truly hold goes on speaking of the same goods.
  const isRecounted = ({ productId = '', recipe }: Of) =>
    [productId, ...(recipe?.uses.map((use) => use.productId) ?? NO_ROWS)].some(
      (id) =>
        recountsOf(id, moves).some((anew) => writtenAt(anew) > createdAt) ||
        own?.some((move) => move.productId === id && move.unitUntil),
    )
  // Whatever its price seems to say.
  const isOfOtherUnit = ({ productId = '', addedAt = '' }: Of, stood: Of) =>
    addedAt !== stood.addedAt && addedAt > (unitSinceOf(productId, moves) ?? addedAt)
  const stoodAs = pairedByLikeness(lines.filter(isRecounted), items, (line, stood) =>
    isSameProduct(stood, line) && !isOfOtherUnit(line, stood) && isAsTyped(line, stood)
      ? likeness(costOf(line), costOf(stood))
      : undefined,
  )
  function asItStood(line: Of): Pick<Line, 'addedAt' | 'costAtSale'> {
    const { costAtSale } = line
    if (!isRecounted(line)) return { costAtSale }
    const same = stoodAs.get(line)
    if (same) return same
    const stood = items.filter((each) => isSameProduct(each, line) && each.addedAt === line.addedAt)
    // Each may have stayed as it stood, or been typed anew at the cost of one of today's units.
    const readings = [
      ...stood.map((each) => ({ cost: costOf(each), addedAt: each.addedAt })),
      ...stood.map((each) => ({ cost: costOf(each) / unitsTrulyOn(document, each, moves), addedAt: now })),
    ]
    const [likeliest] = readings
      .map(({ cost, addedAt }) => ({ addedAt, alike: likeness(costOf(line), cost) }))
      .filter(({ alike }) => alike > 0)
      .sort((a, b) => b.alike - a.alike)
    return { costAtSale, addedAt: likeliest ? likeliest.addedAt : now }
  }
  return lines.map((line) => {
    const { addedAt, costAtSale } = asItStood(line)
    const isUnchanged = addedAt === line.addedAt && costAtSale === line.costAtSale
    return isUnchanged ? line : withoutAbsent({ ...line, addedAt, costAtSale })
  })
}

/** 1 for the same cost, and 0 where only one is known. */
const likeness = (cost: MoneyAmount, other: MoneyAmount) =>
  cost === other ? 1 : Math.min(cost, other) / Math.max(cost, other)

/**
 * By how much goods are more than their move says, with each recount and each corrected pack since, in the unit of that time. Where
 * they came back in an older unit, their own move is the first of these.
 */
export function gainsOf(told: StockMove, moves: Rows<StockMove>): readonly Gain[] {
  const move = inTheirPack(told, moves)
  const { unitsBack = 1 } = move
  let qty = move.qty * unitsBack
  // What its pack holds, as far as was known by then.
  let per = (move.pack?.per ?? 1) * unitsBack
  const back = unitsBack === 1 ? NO_ROWS : [{ whole: told, beyond: qty - move.qty }]
  const since = [...recountsSince(move, moves), ...resizesSince(move, moves)].sort(oldestFirst)
  const gains = since.map((whole) => {
    const units = whole.recount?.units ?? (sizeIn(whole, move) ?? per) / per
    const beyond = qty * (units - 1)
    qty *= units
    per *= units
    return { whole, beyond }
  })
  return [...back, ...gains]
}

/**
 * A shelf is counted in the unit of its day, whatever comes in later of the time before. Goods that a count has found go with it.
 */
export const staysAsTold = ({ shelfCount, mergeId, foundAt }: StockMove) =>
  Boolean(shelfCount ?? mergeId ?? foundAt)

/**
 * What the shelf gains or loses beyond a change of its moves. Each document has one such move of its own for each recount, so
 * that where two phones edit one document unseen by each other, that of the later stands, as the document does.
 */
export function restsBeyond({ removed, written }: Change, moves: Rows<StockMove>): Change {
  const rests = new Map<RecordId, StockMove>()
  const isOfItsDay = isOfItsDayIn(moves)
  function add(whole: StockMove, move: StockMove, beyond: number): void {
    const id = restId(whole, move)
    const qty = (rests.get(id) ?? byId(moves).get(id) ?? { qty: 0 }).qty + beyond
    const { productId, mergedFrom, date, createdAt } = whole
    const shared = { reason: 'adjust', note: 'فرق الوحدة', unitCost: 0, restOf: whole.id } as const
    const { batchId, foundAt, device, offline } = move
    const goods = { productId, mergedFrom, batchId, foundAt }
    // A count that was made without these goods was made without their rest.
    const signature = device && { device, offline, writtenAt: writtenAt(move) }
    rests.set(id, withoutAbsent({ ...shared, ...signature, ...goods, id, qty, date, createdAt }))
  }
  function follow(move: StockMove, sign: 1 | -1): void {
    if (isOfItsDay(move)) return
    for (const { whole, beyond } of gainsOf(move, moves)) {
      // Goods that came back in an older unit were found in that of the count, with all that they are more in it.
      if (whole === move || !staysAsTold(move)) add(whole, move, sign * beyond)
    }
  }
  for (const move of removed) follow(move, -1)
  for (const move of written) follow(move, 1)
  const all = Array.from(rests.values(), (rest) => ({ ...rest, qty: roundQty(rest.qty) }))
  return {
    removed: all.flatMap(({ id }) => byId(moves).get(id) ?? NO_ROWS),
    written: all.filter(({ qty }) => qty !== 0),
  }
}

function restId(whole: StockMove, { id, batchId, ...goods }: StockMove): RecordId {
  const source = goods.purchaseId ?? goods.invoiceId ?? goods.purchaseReturnId ?? goods.siteIssueId ?? id
  return [whole.id, source, batchId].filter(Boolean).join('-')
}
