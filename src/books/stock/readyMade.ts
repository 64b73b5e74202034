/**
 * Goods that came and went ready-made, and whose product is made to order since: its sales take the ingredients, and nobody follows the
 * old shelf. What came back to it would stay in the books for good.
 */
import { isMadeToOrder } from '@/core/catalogue/recipes'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import type { ReturnableLine } from '@/core/sales/returns'
import { isIngredient } from '@/core/stock/invoiceMoves'
import { documentOf, movesByDocument, type StockMove } from '@/core/stock/stockMove'
import { sumOf } from '@/core/values/numbers'
import { exactQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { takenByMove } from './deletedGoods'
import type { StockChange } from './postMoves'

function madeToOrder(productId = '') {
  const product = storedRow('catalog', productId)
  return product && isMadeToOrder(product) ? product : undefined
}

/** Whether a sale's line has taken such goods. */
export function wasReadyMade({
  productId,
  invoiceId,
  lineIndex,
}: Pick<ReturnableLine, 'productId' | 'invoiceId' | 'lineIndex'>): boolean {
  if (!madeToOrder(productId) || storedRow('invoices', invoiceId)?.items[lineIndex]?.recipe) return false
  const moves = movesByDocument(getData().stockMoves).get(invoiceId) ?? NO_ROWS
  return moves.some((move) => move.productId === productId && !isIngredient(move))
}

/** The sales document, the bill, what went back to a supplier, or the production run. */
const paperOf = (move: StockMove) => documentOf(move) ?? move.purchaseReturnId ?? move.productionId

const evenedId = (move: StockMove) => paperOf(move) && `${paperOf(move)}-ready-${move.productId}`

/**
 * The change together with what leaves the old shelf as it is, where a paper of its time is edited, deleted or restored: what that would
 * bring there is lost, and what it would take was found.
 */
export function withReadyMade<Change extends StockChange>(change: Change) {
  const { removed = NO_ROWS, written = NO_ROWS, document, edited } = change
  const evened = [...groupBy([...written, ...removed], evenedId)].flatMap(([id, [move]]) => {
    const before = storedRow('stockMoves', id)
    const product = madeToOrder(move?.productId)
    if (!move || !(before ?? product) || edited?.id === move.productId) return NO_ROWS
    const own = (moves: readonly StockMove[]) => moves.filter((each) => evenedId(each) === id)
    // Papers only move goods whose shelf is followed. So it still was when this one was deleted that comes back.
    if (!before && own(removed).length === 0) return NO_ROWS
    const movedBy = (moves: readonly StockMove[]) => sumOf(own(moves), (each) => each.qty)
    const qty = exactQty((before?.qty ?? 0) + movedBy(removed) - movedBy(written))
    const { productId, mergedFrom, date, movedOn, createdAt } = move
    const unitCost = move.unitCost ?? takenByMove(move, document)[0] ?? product?.costPrice
    const place = { id, productId, mergedFrom, date, movedOn, createdAt, unitCost }
    const after: StockMove = { ...place, qty, reason: 'adjust', note: 'بضاعة جاهزة لم تعد تُتابَع' }
    return { before, after: qty === 0 ? undefined : withoutAbsent(after) }
  })
  if (evened.length === 0) return change
  return {
    ...change,
    removed: [...removed, ...evened.flatMap(({ before }) => before ?? NO_ROWS)],
    written: [...written, ...evened.flatMap(({ after }) => after ?? NO_ROWS)],
  }
}
