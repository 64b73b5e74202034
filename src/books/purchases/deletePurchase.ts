/** Deleting a purchase with all that it brought in, except the batches and pieces that later documents use. */

import { rederiveForeignSettlements } from '@/books/expenses/foreignSettlements'
import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { cameBackProblem } from '@/books/projects/siteIssues'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { SerialUnit } from '@/core/stock/serials'
import { departuresOf } from '@/core/stock/unitDepartures'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { plannedGoods, putGoods } from './goods'

export function deletePurchase(purchaseId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const purchase = storedRow('purchases', purchaseId)
    if (!purchase) return
    await assertPeriodOpen(purchase.date)
    refuseUntilMovesArrive('batches', 'siteIssues', 'serialUnits', 'invoices', 'purchaseReturns')

    const goods = plannedGoods({ ...purchase, items: NO_ROWS })
    refuseIf(cameBackProblem(goods.goneIssues))
    const others = getData().purchases?.filter(({ id }) => id !== purchaseId)
    await together((writes) => {
      deleteWithTrail(writes, 'purchases', purchase)
      for (const { id } of untouchedUnits(purchaseId)) batchDelete(writes, 'serialUnits', id)
      rederiveForeignSettlements(writes, purchase.supplierId, others)
      putGoods(writes, goods)
    })
  })
}

/** The purchase's numbered pieces that no document names. One that was sold and came back keeps its history. */
function untouchedUnits(purchaseId: RecordId): SerialUnit[] {
  const books = getData()
  const { serialUnits = NO_ROWS, invoices = NO_ROWS } = books
  const received = serialUnits.filter((unit) => unit.purchaseId === purchaseId)
  if (received.length === 0) return received
  const named = invoices.flatMap(({ items }) => items.flatMap(({ units = NO_ROWS }) => units))
  const namedIds = new Set(named.map(({ id }) => id))
  return received.filter(({ id }) => !namedIds.has(id) && departuresOf(id, books).length === 0)
}
