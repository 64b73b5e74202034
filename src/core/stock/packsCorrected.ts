/** What the books write as packs turn out to hold more than had been said, or fewer. */
import { addTo, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { type IsoTime, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity } from '@/core/values/units'
import { isCountBeside } from './foundGoods'
import { isCount } from './lateMoves'
import { backInPacks } from './packsNow'
import { gainsOf, staysAsTold, unitsNow } from './recounts'
import { countsAnew, dayOnShelf, inShelfOrder, isByHand, type StockMove, writtenAt } from './stockMove'

export type Corrected = {
  readonly move: StockMove
  /** What was found on the shelf before, as it stands and as it is to. */
  readonly looks: readonly { readonly was: StockMove; readonly now: StockMove }[]
}

type AsPacks = {
  /** What the books hold before that. */
  readonly stock: Quantity
  /** How many pieces one of those truly is that were typed. */
  readonly times: number
}

type Known = {
  readonly isFixed: (look: StockMove) => boolean
  /** Those by which nothing was left. */
  readonly emptied?: ReadonlySet<RecordId>
  readonly asPacks?: AsPacks
}

/**
 * `growth` is how many pieces more the shelf holds than the books had said. Whoever counted its pieces has found them already: he did so
 * over books that held too many, or too few. Whoever counted packs, and typed them as so many pieces, has found as many packs as he said.
 * And whoever has thrown all away did so with all that there was. What `isFixed` stays as it is.
 */
export function packsCorrected(
  whole: StockMove,
  growth: Quantity,
  own: readonly StockMove[],
  { isFixed, emptied, asPacks }: Known,
): Corrected {
  const known = [...own, whole]
  const gains = own.flatMap((move) => {
    if (countsAnew(move) || move.evensOut || staysAsTold(move)) return NO_ROWS
    const gain = gainsOf(move, known).find((each) => each.whole === whole)?.beyond
    return gain ? { move, at: writtenAt(move), gain } : NO_ROWS
  })
  // No paper tells of the goods that came with their product.
  const first = asPacks ? firstAsPacks(own, asPacks) : 0
  const gainBy = (at: IsoTime) => first + sumOf(gains, (each) => (each.at <= at ? each.gain : 0))
  /** Only where packs were counted. */
  const heldBefore = (at: IsoTime) =>
    asPacks ? asPacks.stock - sumOf(own, (move) => (timeOf(move) >= at ? move.qty : 0)) : 0
  let [found, foundByHand] = [0, 0]
  const foundIn = new Map<RecordId | undefined, Quantity>()
  const isLast = ({ id }: StockMove) => emptied?.has(id) === true
  const sentBack = (move: StockMove) => backInPacks(move, whole.packsNow)
  const others = own.filter((move) => isLast(move) || isTypedMore(move) || sentBack(move))
  /** How many more had been there than the books held. */
  function moreIn(look: StockMove): Quantity {
    const { qty, batchId } = look
    const at = timeOf(look)
    if (isLast(look)) {
      const ofBatch = gains.filter((each) => each.move.batchId === batchId && each.at <= at)
      return sumOf(ofBatch, ({ gain }) => gain) + (batchId ? 0 : first) - (foundIn.get(batchId) ?? 0)
    }
    const { per = 1, was = per } = sentBack(look) ?? {}
    if (was !== per) return qty - (qty * per) / was
    if (isTypedMore(look)) return asPacks ? qty - Math.round(qty * asPacks.times) : 0
    const missed = gainBy(at) - found
    // As large a part of the packs was found, or missing, as of the pieces.
    const held = heldBefore(at)
    return held > 0 ? Math.round((-qty * missed) / held) : missed
  }
  const looks = [...looksAtPieces(own), ...others]
    // Boxes that were counted while they were the unit itself are as many.
    .filter((look) => !isFixed(look) && unitsNow(look, own) === 1)
    .sort((a, b) => compareText(timeOf(a), timeOf(b)))
    .map((was) => {
      const { shelfCount, qty, unitCost, batchId } = was
      const more = moreIn(was)
      found += more
      addTo(foundIn, batchId, more)
      const now = { ...was, qty: exactQty(qty - more) }
      if (!shelfCount) {
        foundByHand += more
        const isSameWorth = others.includes(was) && unitCost && now.qty !== 0
        return { was, now: isSameWorth ? { ...now, unitCost: (unitCost * qty) / now.qty } : now }
      }
      const due = exactQty(shelfCount.due - found + foundByHand)
      return {
        was,
        now: { ...now, shelfCount: { ...shelfCount, due, found: exactQty(shelfCount.found - more) } },
      }
    })
  const told = sumOf(gains, ({ gain }) => gain)
  const left = exactQty(growth + found - told)
  // Pieces that were counted or typed beside whole packs are no part of any.
  const hasBeside = ({ now }: (typeof looks)[number]) =>
    now.qty !== 0 && (now.shelfCount !== undefined || isTypedMore(now))
  const last = first === 0 && left !== 0 ? looks.findLast(hasBeside) : undefined
  const untold = last ? 0 : left
  return {
    move: withoutAbsent({
      ...whole,
      qty: exactQty(told + untold),
      untold: untold || undefined,
      untoldSince: first === 0 || untold === 0 ? undefined : placeOfFirst(own),
    }),
    looks: looks
      .map((look) => (look === last ? { ...look, now: withMore(look.now, left) } : look))
      .filter(({ now, was }) => now.qty !== was.qty || now.shelfCount?.due !== was.shelfCount?.due),
  }
}

function withMore({ shelfCount, ...look }: StockMove, more: Quantity): StockMove {
  const add = (qty: Quantity) => exactQty(qty + more)
  const count = shelfCount && { ...shelfCount, due: add(shelfCount.due), found: add(shelfCount.found) }
  return withoutAbsent({ ...look, qty: add(look.qty), shelfCount: count })
}

/** By how much those are more. An earlier correction may have told of them as well. */
function firstAsPacks(own: readonly StockMove[], { stock, times }: AsPacks): Quantity {
  const first = stock - sumOf(own, ({ qty, untold = 0 }) => qty - untold)
  return Math.max(0, first) * (times - 1)
}

/** Goods of another unit, or of two products, are one shelf only since then. */
function placeOfFirst(own: readonly StockMove[]): StockMove['untoldSince'] {
  const inLine = [...own].sort(inShelfOrder)
  const since = inLine.findLast(({ recount, mergeId }) => recount ?? mergeId)
  if (since) return { date: dayOnShelf(since), createdAt: `${since.createdAt} ` }
  return { date: inLine[0] ? dayOnShelf(inLine[0]) : isoDay(), createdAt: '' }
}

/** Typed over fewer. They came by no paper. */
const isTypedMore = (move: StockMove) =>
  isByHand(move) && !isCount(move) && !move.writeOff && !move.productionId && move.qty > 0

const timeOf = (look: StockMove) => look.shelfCount?.at ?? writtenAt(look)

/** Counts, and quantities that were typed over those of the books. A count stands beside each of these. */
function looksAtPieces(own: readonly StockMove[]): readonly StockMove[] {
  const counts = own.filter(isCount)
  const typed = own.filter((move) => isByHand(move) && counts.some((count) => isCountBeside(count, move)))
  return [...typed, ...counts]
}
