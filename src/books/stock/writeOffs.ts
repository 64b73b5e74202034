/** Goods that are thrown away, expired or damaged. A write-off is a stock move and nothing more. */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { Product } from '@/core/catalogue/product'
import { recordsWith } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { isExpired, looseQty } from '@/core/stock/batches'
import { leavingUnitsProblem } from '@/core/stock/invoiceUnits'
import { type SoldUnitRef, soldUnitOf } from '@/core/stock/serials'
import type { WriteOffKind } from '@/core/stock/stockMove'
import { exceeds } from '@/core/stock/valuation'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchesNow } from '@/store/views/kept/batches'
import { exactStockOf, productNow } from '@/store/views/kept/products'
import { requireUid } from '@/store/writes/paths'
import { nextMoveId, tellCountsOfNow } from './acrossPhones'
import { moveByHand } from './adjustments'
import { leftInBatch } from './batches'
import { postMoves } from './postMoves'
import { deleteAmongOthers } from './soldCosts'

export type WriteOffInput = {
  /** Made by the form when it opens, so that a second press writes off nothing more. */
  readonly id?: RecordId
  readonly productId: RecordId
  readonly qty: Quantity
  readonly kind: WriteOffKind
  readonly batchId?: RecordId
  /** The numbered devices among them. */
  readonly units?: readonly SoldUnitRef[]
  readonly date?: IsoDay
  readonly note?: string
}

type ExpiredOptions = {
  readonly today?: IsoDay
  /** All products when absent. */
  readonly productIds?: readonly RecordId[]
  readonly note?: string
}

export type ExpiredWriteOff = {
  readonly count: number
  readonly products: number
  /** At each product's cost of today, which is what the moves carry. */
  readonly value: MoneyAmount
  readonly moveIds: readonly RecordId[]
}

/** Gives the id of the move, by which the write-off can be deleted. */
export function writeOffStock(input: WriteOffInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { id, productId, kind: writeOff } = input
    if (id && storedRow('stockMoves', id)) return id
    const date = input.date || isoDay()
    await assertPeriodOpen(date)
    const product = productNow(productId)
    if (!product) throw new LedgerRefusal('هذا الصنف غير موجود.')
    const qty = roundQty(Number(input.qty))
    const batchId = input.batchId || undefined
    refuseIf(writeOffProblem(product, qty, batchId))

    const units = input.units?.length ? input.units.map(soldUnitOf) : undefined
    refuseIf(leavingUnitsProblem([{ productId, name: product.name, qty, units }], date, getData()))

    const note = cleanText(input.note)
    const details = { writeOff, batchId, units, note }
    const taken = qty === product.stock ? exactStockOf(product) : qty
    const move = moveByHand({ id, productId, qty: -taken, date, reason: 'adjust', ...details })
    await together((writes) => {
      postMoves(writes, { written: [move] })
      tellCountsOfNow(writes, { hasNoDay: true })
    })
    return move.id
  })
}

function writeOffProblem(product: Product, qty: Quantity, batchId: RecordId | undefined): string | null {
  if (!product.trackStock) return 'هذا الصنف لا يُتابَع مخزونه.'
  if (qty <= 0) return 'اكتب الكمية المُتلَفة.'
  if (batchId) {
    const left = leftInBatch(product.id, batchId)
    return exceeds(qty, left) ? `الكمية أكبر من الموجود بهذا التاريخ (${left}).` : null
  }
  return exceeds(qty, Math.max(0, product.stock))
    ? `الكمية أكبر من المخزون (${roundQty(product.stock)}).`
    : null
}

/** Empties every batch whose last day has passed, but for those of numbered devices: whoever writes these off has to name them. */
export function writeOffExpired(options: ExpiredOptions = {}): Promise<ExpiredWriteOff> {
  return inTurn(async () => {
    requireUid()
    refuseUntilMovesArrive('batches')
    const { today = isoDay(), productIds, note } = options
    const listed = productIds && new Set(productIds)
    const rests = new Map<RecordId, Quantity>()
    const expired = batchesNow(getData()).flatMap(({ batch, left }) => {
      const { id: batchId, productId } = batch
      const product = storedRow('catalog', productId)
      const isDue = isExpired(batch, today) && (!listed || listed.has(productId))
      if (!isDue || !product?.trackStock || product.serialized) return []
      const stock = rests.get(productId) ?? exactStockOf(product)
      // Nothing stays of the last ones, though each batch is known to the thousandth alone.
      const qty = looseQty({ stock }, [{ left }]) > 0 ? left : stock
      rests.set(productId, exactQty(stock - qty))
      return qty > 0 ? { productId, batchId, qty, cost: product.costPrice } : []
    })

    await assertPeriodOpen(today)
    const shared = { date: today, reason: 'adjust', writeOff: 'expired', note: cleanText(note) } as const
    const written = expired.map(({ productId, batchId, qty }) =>
      moveByHand({ ...shared, id: nextMoveId(`${batchId}-expired`), productId, batchId, qty: -qty }),
    )
    if (written.length > 0) {
      await together((writes) => {
        postMoves(writes, { written })
        tellCountsOfNow(writes, { hasNoDay: true })
      })
    }
    const moveIds = written.map(({ id }) => id)
    return {
      count: moveIds.length,
      products: new Set(expired.map(({ productId }) => productId)).size,
      value: sumOf(expired, ({ qty, cost }) => roundHalfUp(qty * cost)),
      moveIds,
    }
  })
}

/** Puts the quantities back on the shelf. Any other kind of move is left alone. */
export function deleteWriteOff(...moveIds: readonly RecordId[]): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const removed = recordsWith(moveIds, getData().stockMoves).filter(({ writeOff }) => writeOff)
    if (removed.length === 0) return
    await assertPeriodOpen(...removed.map(({ date }) => date))
    refuseUntilMovesArrive('invoices')
    await together((writes) => deleteAmongOthers(writes, removed))
  })
}
