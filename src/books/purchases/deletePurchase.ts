/**
 * Deleting a purchase with all that it brought in, except the batches and pieces that later documents use, and putting
 * it back.
 */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { putBack, refuseIfMadeAnew } from '@/books/frame/deletion'
import { afterwards } from '@/books/frame/followUps'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { deleteWithTrail, untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { clearTrash, writeTrash } from '@/books/frame/writeTrash'
import { cameBackProblem } from '@/books/projects/siteIssues'
import { costAt } from '@/books/stock/costAt'
import { followedProduct } from '@/books/stock/deletedGoods'
import { billedLeftOut, countedAgain, followBills } from '@/books/stock/firstBills'
import { withProductsNow } from '@/books/stock/mergedGoods'
import { correctionsApart, mergesToUndo } from '@/books/stock/mergesToUndo'
import { leftByDeletion, mayFollowNow } from '@/books/stock/mistypedCosts'
import { postCostedMoves } from '@/books/stock/postMoves'
import { numbersProblem, numberTaken } from '@/books/stock/serialUnits'
import { keepAsFound } from '@/books/stock/settleCounts'
import { correctSales, putSoldCosts } from '@/books/stock/soldCosts'
import { withToldCosts } from '@/books/stock/toldCosts'
import { passFirstCostsOn } from '@/books/stock/uncountedGoods'
import { keepFirstCounts } from '@/books/stock/unseenGoods'
import { devicesByBill, devicesByLine } from '@/core/purchases/billedDevices'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { SerialUnit } from '@/core/stock/serials'
import { mergesByProduct, type StockMove } from '@/core/stock/stockMove'
import { departuresOf } from '@/core/stock/unitDepartures'
import type { DeletedPurchase } from '@/core/trash/trashItem'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { putBilledCosts } from './billedCosts'
import { atCostNow, plannedGoods, putGoods } from './goods'
import { returnsFollowing } from './purchaseReturns'
import { putNewSupplier } from './savePurchase'

/**
 * Takes a bill out of the books together with what it brought in, and returns it from the trash
 * row that the deletion left. Both directions run in a turn, make their checks first and then hand
 * their own writes to one batch. The moves of the goods and of the supplier returns are gathered
 * into one change, from which correctionsApart tells the costs that sales and other moves have to
 * follow. unitsLeft sorts the bill's devices into those that leave and those that stay, and both
 * lists go into the trash, since restorePurchase needs them to link the devices again.
 */
export function deletePurchase(purchaseId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const purchase = storedRow('purchases', purchaseId)
    // A bill that is already gone ends here without an error, so a second call for the same id
    // changes nothing.
    if (!purchase) return
    await assertPeriodOpen(purchase.date)
    refuseUntilMovesArrive('batches', 'siteIssues', 'serialUnits', 'invoices', 'purchases', 'purchaseReturns')
    const merges = await mergesToUndo(purchase.createdAt, purchase.items)

    await passFirstCostsOn()
    // The bill is planned as if it were corrected to one without lines, which makes its moves,
    // batches and site issues fall away. The plan has to come after passFirstCostsOn is awaited,
    // so that it starts from the books as that leaves them.
    const goods = plannedGoods({ ...purchase, items: NO_ROWS })
    refuseIf(cameBackProblem(goods.goneIssues))
    const { gone, found } = unitsLeft(purchase)
    const returns = await returnsFollowing({ before: purchase })
    // Goods and returns are judged as one change. Taken one by one, each would have its
    // corrections worked out on a shelf that the other is still to alter.
    const change = {
      removed: [...goods.removed, ...returns.removed],
      written: [...goods.written, ...returns.written],
    }
    const { corrections, soldCosts, following, problem } = correctionsApart(change, merges)
    // The last refusal comes before the batch is opened, so a refused deletion leaves the bill,
    // its devices and the trash as they were.
    refuseIf(problem, 'merged_since')
    await together((writes) => {
      deleteWithTrail(writes, 'purchases', purchase, {
        purchase,
        correction: leftByDeletion(purchase, corrections),
      })
      for (const { id } of gone) batchDelete(writes, 'serialUnits', id)
      // Just the link to the bill is cleared, and the rest of the device's row stays as stored.
      for (const { id } of found) batchMerge(writes, 'serialUnits', id, { purchaseId: undefined })
      const { removed: moves, goneBatches: batches, goneIssues: issues } = goods
      // The rows of both lists were read before the writes above, so the copies in the trash still
      // carry their purchaseId.
      const deleted: DeletedPurchase = { purchase, moves, batches, units: [...gone, ...found], issues }
      writeTrash(writes, getData(), { kind: 'purchase', id: purchaseId }, { kind: 'purchase', ...deleted })
      // The moves of the returns are no part of goods, so they go along as following, beside those
      // that correctionsApart found.
      putGoods(writes, { ...goods, following: [...following, ...returns.written] })
      returns.write(writes)
      keepFirstCounts(writes, { before: { purchases: [purchase] }, moves })
      correctSales(writes, soldCosts.filter(mayFollowNow))
      putBilledCosts(writes)
      keepAsFound(writes)
      afterwards(writes, () => followBills(purchase.items))
    })
  })
}

/** As it was, down to the numbers of its devices. One that is back already may have been changed since, and stays. */
export function restorePurchase({ issues, ...deleted }: DeletedPurchase): Promise<void> {
  return inTurn(async () => {
    requireUid()
    // What lay in the trash may name products that were merged since. Bill, moves, batches and
    // devices are all translated before they are compared with the books or written.
    const purchase = withProductsNow(deleted.purchase)
    const { items: goods } = withProductsNow({ items: deleted.moves })
    // What went straight on to a site was on no shelf.
    const moves = issues.length > 0 ? goods : [...goods, ...billedLeftOut(purchase, goods)]
    const { items: batches } = withProductsNow({ items: deleted.batches })
    const { items: units } = withProductsNow({ items: deleted.units })
    refuseIfMadeAnew('purchases', purchase)
    await assertPeriodOpen(purchase.date)
    refuseUntilMovesArrive('batches', 'siteIssues', 'serialUnits', 'expenses', 'purchases', 'purchaseReturns')
    // The trash row is all that is left to clear then. Posting the moves again would count the
    // same goods twice.
    if (storedRow('purchases', purchase.id)) {
      return together((writes) => clearTrash(writes, 'purchase', purchase.id))
    }
    refuseIf(numbersProblem(units))
    // They have stayed on their shelf, and may be on another bill by now.
    const found = units.flatMap(({ id }) => storedRow('serialUnits', id) ?? NO_ROWS)
    // The default lets a device without a bill pass, as it then compares equal to this purchase.
    // One that has bill B by now, while A is being restored, is caught and refuses the restore.
    const billed = found.find(({ purchaseId = purchase.id }) => purchaseId !== purchase.id)
    refuseIf(billed ? numberTaken(billed) : null)
    const merges = await mergesToUndo(purchase.createdAt, purchase.items)
    await passFirstCostsOn()
    const returns = await returnsFollowing({ after: purchase, inPlaceOf: purchase.id })
    const counted = countedAgain(purchase.date, moves)
    const written = [...counted.written, ...sentAtCostNow(moves)]
    // No moves of the goods are removed, as those went with the deletion. Just the returns give up
    // old moves for new ones.
    const change = { removed: returns.removed, written: [...written, ...returns.written] }
    const { soldCosts, following, problem } = correctionsApart(change, merges)
    refuseIf(problem, 'merged_since')
    await together((writes) => {
      putBack(writes, 'purchases', [purchase])
      putBack(writes, 'batches', atCostNow(batches, purchase, moves))
      putBack(writes, 'serialUnits', units)
      // The trashed copies went to putBack. This sets the link on the rows that were still stored,
      // where the deletion had cleared it.
      for (const { id } of found) batchMerge(writes, 'serialUnits', id, { purchaseId: purchase.id })
      putBack(writes, 'siteIssues', issues)
      putNewSupplier(writes, purchase)
      untrail(writes, 'purchases', purchase.id)
      clearTrash(writes, 'purchase', purchase.id)
      counted.write(writes)
      postCostedMoves(writes, { written, following: [...following, ...returns.written] })
      returns.write(writes)
      keepFirstCounts(writes, { after: { purchases: [purchase] }, moves })
      putSoldCosts(writes, purchase.id, soldCosts)
      putBilledCosts(writes)
      keepAsFound(writes)
      afterwards(writes, () => followBills(purchase.items))
    })
  })
}

/**
 * The shelf may have got another cost while the bill lay in the trash, and what it had sent on to a site takes that. Goods that were
 * merged with others since keep theirs, as only that is known of their own product.
 */
function sentAtCostNow(moves: readonly StockMove[]): readonly StockMove[] {
  // Moves without a siteIssueId are what came in. If that is all of them, nothing went on to a
  // site and the list is returned untouched.
  const brought = moves.filter(({ siteIssueId }) => !siteIssueId)
  if (brought.length === moves.length) return moves
  const { stockMoves = NO_ROWS } = getData()
  // The moves coming back are not stored yet, so they are laid beside the stored ones. If the
  // shelf holds 10 at 100 and the bill brings 10 at 200, what goes on leaves at the average of
  // 150, which the stored moves alone would not show.
  const shelf = [...stockMoves, ...withToldCosts({ removed: NO_ROWS, written: brought }).written]
  return moves.map((move) => {
    const { date, createdAt = '', siteIssueId, productId } = move
    const product = siteIssueId && followedProduct(productId)
    if (!product || mergesByProduct(stockMoves).has(productId)) return move
    return { ...move, unitCost: costAt({ date, createdAt }, product, shelf) }
  })
}

/**
 * A device may be in neither list. One that an invoice names, or that has departed, stays as it is
 * with its link to the bill, unless its line had found it on the shelf.
 */
type UnitsLeft = {
  /** They leave with the purchase: no document names them. One that was sold and came back keeps its history. */
  readonly gone: readonly SerialUnit[]
  /** They had been found on the shelf, and stay there as if they had been numbered from it. */
  readonly found: readonly SerialUnit[]
}

/**
 * Of three devices, say A is from a line with foundAt, B is named on an invoice and C is neither.
 * Then found is [A], gone is [C], and B is left alone. Being found goes first, so A stays in found
 * even if it was sold.
 */
function unitsLeft({ id: purchaseId, items: lines }: Purchase): UnitsLeft {
  const books = getData()
  const { serialUnits, invoices = NO_ROWS } = books
  const received = devicesByBill(serialUnits).get(purchaseId) ?? NO_ROWS
  if (received.length === 0) return { gone: received, found: received }
  // The set holds the rows themselves, not their ids, so the test below relies on devicesByLine
  // handing back the same objects that it was given.
  const found = new Set(
    devicesByLine(lines, received).flatMap((units, at) => (lines[at]?.foundAt ? units : NO_ROWS)),
  )
  const named = invoices.flatMap(({ items }) => items.flatMap(({ units = NO_ROWS }) => units))
  const namedIds = new Set(named.map(({ id }) => id))
  const gone = received.filter(
    (unit) => !found.has(unit) && !namedIds.has(unit.id) && departuresOf(unit.id, books).length === 0,
  )
  return { gone, found: [...found] }
}
