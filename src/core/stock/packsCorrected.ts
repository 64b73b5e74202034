/** What the books write as packs turn out to hold more than had been said, or fewer. */
import { NO_ROWS } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import type { IsoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity } from '@/core/values/units'
import { isCountBeside } from './foundGoods'
import { isCount } from './lateMoves'
import { gainsOf, staysAsTold } from './recounts'
import { countsAnew, isByHand, type StockMove, writtenAt } from './stockMove'

type Corrected = {
  readonly move: StockMove
  /** What was found on the shelf before, as it stands and as it is to. */
  readonly looks: readonly { readonly was: StockMove; readonly now: StockMove }[]
}

/**
 * `growth` is how many pieces more the shelf holds than the books had said. Whoever counted its pieces has found them already: he did so
 * over books that held too many, or too few. What `isFixed` stays as it is.
 */
export function packsCorrected(
  whole: StockMove,
  growth: Quantity,
  own: readonly StockMove[],
  isFixed: (look: StockMove) => boolean | undefined,
): Corrected {
  const known = [...own, whole]
  const gains = own.flatMap((move) => {
    if (countsAnew(move) || move.evensOut || staysAsTold(move)) return NO_ROWS
    const gain = gainsOf(move, known).find((each) => each.whole === whole)?.beyond
    return gain ? { at: writtenAt(move), gain } : NO_ROWS
  })
  const gainBy = (at: IsoTime) => sumOf(gains, (each) => (each.at <= at ? each.gain : 0))
  let [found, foundByHand] = [0, 0]
  const looks = looksAtPieces(own)
    .filter((look) => !isFixed(look))
    .map((was) => {
      const { shelfCount, qty } = was
      const gain = gainBy(shelfCount?.at ?? writtenAt(was))
      const more = gain - found
      found = gain
      const now = { ...was, qty: exactQty(qty - more) }
      if (!shelfCount) {
        foundByHand += more
        return { was, now, more }
      }
      const due = exactQty(shelfCount.due - gain + foundByHand)
      return {
        was,
        now: { ...now, shelfCount: { ...shelfCount, due, found: exactQty(shelfCount.found - more) } },
        more,
      }
    })
  const qty = exactQty(growth + found)
  const untold = exactQty(qty - sumOf(gains, ({ gain }) => gain))
  return {
    move: { ...whole, qty, untold: untold || undefined },
    looks: looks.filter(({ more, now, was }) => more !== 0 || now.shelfCount?.due !== was.shelfCount?.due),
  }
}

/** Counts, and quantities that were typed over those of the books, the oldest first. A count stands beside each of these. */
function looksAtPieces(own: readonly StockMove[]): readonly StockMove[] {
  const counts = own.filter(isCount)
  const typed = own.filter((move) => isByHand(move) && counts.some((count) => isCountBeside(count, move)))
  const timeOf = (look: StockMove) => look.shelfCount?.at ?? writtenAt(look)
  return [...typed, ...counts].sort((a, b) => compareText(timeOf(a), timeOf(b)))
}
