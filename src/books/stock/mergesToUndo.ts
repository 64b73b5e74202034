/**
 * Bills from before two products became one. What had gone out by then had the cost of its own product. For as long as the merge can be
 * taken back, sales follow that, and a bill may not change what else has gone.
 */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { trashDays, trashDoc } from '@/books/frame/writeTrash'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { countedShelves } from '@/core/stock/lateMoves'
import { hadGoods } from '@/core/stock/merge/mergeRecord'
import { mergedBack } from '@/core/stock/merge/shelvesApart'
import { unitSinceOf, wasRecountedWith } from '@/core/stock/recounts'
import { mergesByProduct, type StockMove } from '@/core/stock/stockMove'
import { type TrashItem, trashId } from '@/core/trash/trashItem'
import { DAY_MS, type IsoTime, isoTime } from '@/core/values/days'
import { answerWithin } from '@/platform/device/answerWithin'
import { now } from '@/platform/device/clock'
import { type ReadDocument, readDoc, readKeptDoc } from '@/store/live/reads'
import { getData, storedRow } from '@/store/state/snapshot'
import { inContact } from '@/store/sync/progress'
import { requireShopUid } from '@/store/writes/paths'
import { type Change, type Corrections, correctionsBy } from './correctedCosts'
import { mayFollowNow } from './mistypedCosts'

const LONGEST_WAIT_MS = 2_000

type Merge = Pick<StockMove, 'productId' | 'createdAt'> & {
  /** What one had oversold has the cost of the other's goods since. */
  readonly isOversold?: boolean
}

/**
 * Of the products on these lines, and of all others that were given a common cost lately. A bill that was typed since had no part in
 * what they cost apart, whatever its day.
 */
export async function mergesToUndo(
  typedAt: IsoTime | undefined,
  lines: readonly Partial<Merge>[],
): Promise<readonly Merge[]> {
  const oldest = [isoTime(now() - trashDays() * DAY_MS), typedAt ?? ''].sort().at(-1) ?? ''
  const merged = [...mergesByProduct(getData().stockMoves).values()].flat()
  const recent = merged.filter(({ qty, createdAt = '' }) => qty > 0 && createdAt > oldest)
  const productIds = new Set([...lines, ...recent].flatMap(({ productId }) => productId ?? NO_ROWS))
  const merges = await Promise.all(
    Array.from(productIds, async (productId): Promise<readonly Merge[]> => {
      const unknown = recent.filter((move) => move.productId === productId)
      const items = await trashedInto(productId, unknown.length > 0)
      return items.flatMap((item): readonly Merge[] => {
        // Where nobody can tell, it may still be there.
        if (!item) return unknown
        const { deletedAt = '', payload } = (item.data() ?? {}) as Partial<TrashItem>
        const merged = payload?.kind === 'product' ? payload.merge : undefined
        if (deletedAt <= oldest || (merged && !hadGoods(merged))) return NO_ROWS
        return [{ productId, createdAt: deletedAt, isOversold: merged?.handedOver !== undefined }]
      })
    }),
  )
  return merges.flat()
}

/**
 * What the trash has of the products that were merged into this one. Where this device can't tell, as once they are deleted
 * for good, a save waits for a line that is there, and not for long.
 */
function trashedInto(productId: RecordId, mayWait: boolean): Promise<(ReadDocument | undefined)[]> {
  const merged = storedRow('catalog', productId)?.mergedIds ?? NO_ROWS
  const undoable = merged.filter((id) => !wasRecountedWith(productId, id, getData().stockMoves))
  const places = undoable.map((id) => trashDoc(requireShopUid(), trashId('product', id)))
  return Promise.all(
    places.map(async (place) => {
      const kept = await readKeptDoc(place)
      return kept ?? (mayWait && inContact() ? answerWithin(LONGEST_WAIT_MS, readDoc(place)) : undefined)
    }),
  )
}

/** What a bill changes, and why it may not. */
export function correctionsApart(
  change: Change,
  merges: readonly Merge[],
): Corrections & { readonly problem: string | null } {
  const apart = merges.filter(isToldApart)
  const mayFollow = (move: StockMove) =>
    apart.some((merge) => merge.productId === move.productId) &&
    (move.mergeId ?? move.invoiceId) !== undefined &&
    mayFollowNow(move) &&
    !isInClosedPeriod(move.date)
  const corrected = correctionsBy({ ...change, apart })
  const short = corrected.corrections.flatMap((correction) => correction.short)
  const left = goneIn(corrected).filter((move) => !mayFollow(move))
  if (!mergeAfter([...short, ...left], merges)) return { ...corrected, problem: null }
  const together = correctionsBy(change)
  const uncounted = merges.filter((merge) => !makesUpTogether(merge, change))
  const merge = mergeAfter(left, merges) ?? mergeAfter(short, uncounted)
  if (!merge) return { ...together, problem: null }
  const { name = '' } = storedRow('catalog', merge.productId) ?? {}
  const problem = `أُدمج صنف في «${name}» بعد هذه الفاتورة. تراجع عن الدمج من سلة المحذوفات أولًا، ثم أعد المحاولة وادمج من جديد.`
  return { ...together, problem }
}

/**
 * Nobody knows whose goods are missing where a merge has left less than nothing, nor what each had where a third product came. And where
 * it has left none, there are no goods that could make up for what others had cost.
 */
function isToldApart({ productId }: Merge): boolean {
  const { stockMoves } = getData()
  const [merge, ...others] = mergedBack(mergesByProduct(stockMoves).get(productId) ?? NO_ROWS)
  const isKnown = merge?.firstCosts !== undefined && merge.qty > 0 && others.length === 0
  return isKnown && !unitSinceOf(productId, stockMoves)
}

/** A count of both mostly stays with the first once they are parted, and can't make up any more for a mistyped bill of the other. */
function makesUpTogether({ productId, createdAt: mergedAt = '' }: Merge, { removed }: Change): boolean {
  const counts = countedShelves(getData().stockMoves).get(productId) ?? NO_ROWS
  const isOfOther = removed.some((move) => move.productId === productId && move.mergedFrom)
  return isOfOther && counts.some(({ createdAt = '' }) => createdAt > mergedAt)
}

const goneIn = ({ corrections }: Corrections) => corrections.flatMap(({ gone }) => gone)

/** The one before which any of these had gone. */
const mergeAfter = (gone: readonly StockMove[], merges: readonly Merge[]) =>
  merges.find(({ productId, createdAt: mergedAt = '', isOversold }) =>
    gone.some((move) => {
      const { mergeId, createdAt = '' } = move
      // Goods that went out since under an earlier day had the common cost, and are told apart once it is taken back.
      return move.productId === productId && (mergeId ? isOversold : createdAt < mergedAt)
    }),
  )
