/** Saving a supplier's bill for goods. Totals, landed costs and what was paid are the caller's, and are stored as given. */

import { rederiveForeignSettlements } from '@/books/expenses/foreignSettlements'
import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { currentSeriesField, nextSerial } from '@/books/frame/numbering'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { cameBackProblem } from '@/books/projects/siteIssues'
import { bankFor } from '@/core/money/paymentMethods'
import type { Purchase } from '@/core/purchases/purchase'
import { cleanReference } from '@/core/records/fieldCleaners'
import { NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { deliveredToSite, filingOf, type PurchaseDelivery, plannedIssueOf } from './delivery'
import { plannedGoods, putGoods, withItsBatch } from './goods'

/** An edit keeps `supplierRef`, `projectId`, `bankAccountId` and the delivery unless it names them. */
export type PurchaseInput = Omit<Purchase, 'id'> & {
  readonly id?: RecordId
  /** Counts only for a purchase that is filed under a project. */
  readonly delivery?: PurchaseDelivery
}

export function savePurchase({ delivery: chosen, ...input }: PurchaseInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const id = input.id || newId()
    const stored = storedRow('purchases', id)
    await assertPeriodOpen(input.date, stored?.date)
    if (stored) refuseUntilMovesArrive('batches', 'siteIssues')

    const delivery = chosen ?? deliveryOf(stored)
    const known = [stored, input].find((purchase) => purchase?.serial)
    const serial = known ? undefined : await nextSerial('nextPurchaseNumber')
    const purchase: Purchase = withoutAbsent({
      ...input,
      ...filingOf('projectId' in input ? input.projectId : stored?.projectId, delivery),
      id,
      serial: known?.serial ?? serial?.value,
      series: known ? known.series : currentSeriesField().series,
      supplierRef: 'supplierRef' in input ? cleanReference(input.supplierRef) : stored?.supplierRef,
      items: input.items.map((item) => withItsBatch(id, item)),
      bankAccountId: accountPaidFrom(input, stored),
      createdAt: stored?.createdAt ?? isoTime(),
      createdBy: stored?.createdBy,
      createdByName: stored?.createdByName,
    })

    const goods = plannedGoods(purchase)
    const issue = delivery === 'site' ? plannedIssueOf(purchase, goods) : undefined
    refuseIf(cameBackProblem(goods.goneIssues, issue))
    const others = (getData().purchases ?? NO_ROWS).filter((other) => other.id !== id)
    await together((writes) => {
      batchPut(writes, 'purchases', purchase)
      serial?.take(writes)
      for (const supplierId of new Set([stored?.supplierId, purchase.supplierId])) {
        rederiveForeignSettlements(writes, supplierId, [...others, purchase])
      }
      putGoods(writes, goods, issue)
    })
    return id
  })
}

function deliveryOf(stored: Purchase | undefined): PurchaseDelivery | undefined {
  if (stored && deliveredToSite(stored.id).issues.length > 0) return 'site'
  return stored?.toStore ? 'store' : undefined
}

/** The stored account holds only for as long as the method does. */
function accountPaidFrom(input: PurchaseInput, stored: Purchase | undefined): RecordId | undefined {
  const kept = input.method === stored?.method ? stored?.bankAccountId : undefined
  return bankFor(input.method ?? 'cash', 'bankAccountId' in input ? input.bankAccountId : kept, 'out')
}
