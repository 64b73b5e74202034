/** Saving a supplier's bill for goods. Totals, landed costs and what was paid are the caller's, and are stored as given. */

import { rederiveForeignSettlements } from '@/books/expenses/foreignSettlements'
import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { takeSerial } from '@/books/frame/numbering'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { inTurn } from '@/books/frame/turns'
import { bankFor } from '@/core/money/paymentMethods'
import type { Purchase } from '@/core/purchases/purchase'
import { cleanReference } from '@/core/records/fieldCleaners'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { deliveredToSite, filingOf, issuePurchase, type PurchaseDelivery } from './delivery'
import { replaceGoods, withItsBatch } from './goods'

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
    const purchase: Purchase = withoutAbsent({
      ...input,
      ...filingOf('projectId' in input ? input.projectId : stored?.projectId, delivery),
      id,
      serial: stored?.serial ?? input.serial ?? (await takeSerial('nextPurchaseNumber')),
      supplierRef: 'supplierRef' in input ? cleanReference(input.supplierRef) : stored?.supplierRef,
      items: input.items.map((item) => withItsBatch(id, item)),
      bankAccountId: accountPaidFrom(input, stored),
      createdAt: stored?.createdAt ?? isoTime(),
      createdBy: stored?.createdBy,
      createdByName: stored?.createdByName,
    })

    await replaceGoods(purchase, (writes) => batchPut(writes, 'purchases', purchase))
    if (delivery === 'site') await issuePurchase(purchase)
    for (const supplierId of new Set([stored?.supplierId, purchase.supplierId])) {
      await rederiveForeignSettlements(supplierId, getData().purchases)
    }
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
