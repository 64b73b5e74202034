/** What a rep's van was loaded with, what came back at night, and the goods that are missing. */
import { refuseUntilMovesArrive, wholeList } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { moveByHand } from '@/books/stock/adjustments'
import { postMoves } from '@/books/stock/postMoves'
import { deleteAmongOthers } from '@/books/stock/soldCosts'
import { NO_SUCH_PRODUCT } from '@/core/catalogue/product'
import { byId, NO_ROWS } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { isByHand } from '@/core/stock/stockMove'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { quantityLimitProblem } from '@/core/values/typedLimits'
import {
  type QtyByProduct,
  roundVanQty,
  shortMoveId,
  type VanLoad,
  type VanSheetRow,
  vanInUnitsNow,
  vanLoadId,
  vanQtyProblem,
} from '@/core/wholesale/vanLoads'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

type VanLoadInput = {
  readonly repUid: string
  readonly repName?: string
  /** Today without one. */
  readonly date?: IsoDay
  /** Each is laid over the stored quantities, or takes their place where `mode` is "set". Absent, they stay. */
  readonly load?: QtyByProduct
  readonly back?: QtyByProduct
  readonly mode?: 'set'
  /** Blank removes it; absent, it stays. */
  readonly note?: string
}

type ShortfallInput = {
  readonly repUid: string
  readonly repName: string
  readonly date: IsoDay
  readonly rows: readonly VanSheetRow[]
}

const NOT_LOADED = 'لا توجد حمولة لهذا اليوم.'
const BOOKED_BEFORE = 'سُجّل عجز هذا اليوم في المخزون من قبل.'

/** There is one record for a rep and a day, however often he loads. */
export function saveVanLoad(input: VanLoadInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { repUid, repName, date = isoDay(), mode, note } = input
    const id = vanLoadId(repUid, date)
    const stored = storedRow('vanLoads', id)
    const before = stored && vanInUnitsNow(stored, getData().stockMoves)
    const quantities = (given: QtyByProduct | undefined, known: QtyByProduct | undefined) =>
      given ? checkedQuantities(mode === 'set' ? given : { ...known, ...given }) : known

    const load = quantities(input.load, before?.load)
    const van: VanLoad = {
      ...stored,
      id,
      repUid,
      date,
      load: load ?? {},
      back: quantities(input.back, before?.back),
      repName: cleanText(repName) ?? stored?.repName,
      createdAt: stored?.createdAt ?? isoTime(),
      ...(note !== undefined && { note: cleanText(note) }),
    }
    // The manager may be booking the shortfall while the rep corrects his count.
    await together((writes) => putEdited(writes, 'vanLoads', van, stored))
    return id
  })
}

/** Without the products of which there are none. */
function checkedQuantities(quantities: QtyByProduct): QtyByProduct {
  const catalog = wholeList('catalog')
  const kept = Object.entries(quantities).flatMap(([productId, qty]) => {
    refuseIf(vanQtyProblem(qty) ?? quantityLimitProblem(qty))
    if (catalog && !byId(catalog).has(productId)) throw new LedgerRefusal(NO_SUCH_PRODUCT)
    const rounded = roundVanQty(qty)
    return rounded > 0 ? [[productId, rounded] as const] : []
  })
  return Object.fromEntries(kept)
}

/** Takes what is missing out of the stock, once for a day. Gives the number of products. */
export function bookVanShortfall({ repUid, repName, date, rows }: ShortfallInput): Promise<number> {
  return inTurn(async () => {
    requireUid()
    const id = vanLoadId(repUid, date)
    const van = storedRow('vanLoads', id)
    if (!van) throw new LedgerRefusal(NOT_LOADED)
    if (van.shortBookedAt) throw new LedgerRefusal(BOOKED_BEFORE)

    const today = isoDay()
    const note = `عجز سيارة المندوب ${repName} يوم ${date}`.trim()
    const missing = rows.flatMap(({ productId, diff = 0 }) => {
      const qty = roundVanQty(diff)
      const move = { id: shortMoveId(id, productId), productId, qty, date: today, note }
      return qty < 0 ? moveByHand({ ...move, reason: 'adjust' }) : []
    })
    if (missing.length === 0) return 0
    await assertPeriodOpen(today)
    await together((writes) => {
      batchMerge(writes, 'vanLoads', id, { shortBookedAt: isoTime() })
      postMoves(writes, { written: missing })
    })
    return missing.length
  })
}

/**
 * Puts what a day was short of back into the stock, or what this one move took out: a sale that came in late has taken the same
 * goods. Once nothing of it is left, the day can be booked anew.
 */
export function undoVanShortfall(vanId: RecordId, moveId?: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    refuseUntilMovesArrive('invoices')
    const booked = (getData().stockMoves ?? NO_ROWS).filter(
      (move) => move.id.startsWith(shortMoveId(vanId, '')) && isByHand(move),
    )
    const removed = moveId ? booked.filter(({ id }) => id === moveId) : booked
    await assertPeriodOpen(...removed.map(({ date }) => date))
    await together((writes) => {
      deleteAmongOthers(writes, removed)
      if (removed.length === booked.length)
        batchMerge(writes, 'vanLoads', vanId, { shortBookedAt: undefined })
    })
  })
}
