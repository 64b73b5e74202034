/**
 * Goods that came back of a sale, once it is put right: its customer gets for them what they had really cost him, on the project of
 * the sale.
 */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { updateStamp } from '@/books/frame/updateStamp'
import { byId, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import { linkedIds } from '@/core/sales/dues'
import { documentsByCustomer, type InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import {
  type EditedDocument,
  filedBySales,
  pricedBySales,
  returnsFollowing,
} from '@/core/sales/returnsFollowing'
import { gatheredEditProblem } from '@/core/trash/gathered'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchReplace } from '@/store/writes/batch'
import { storedPaymentsOf } from './paymentsOf'

export const RETURN_OUTDATED = 'أُرجعت هذه البضاعة في مرتجع آخر بعد حذفه، أو تغيّرت فاتورة بيعها.'

/**
 * Money that went back with them stays what it was: what it was too much or too little by stands on his account. Whoever has
 * none can't owe it.
 */
export async function followingReturns(
  sale: EditedDocument,
  decimals: number,
): Promise<readonly EditedDocument[]> {
  const { invoices, closings } = getData()
  const returns = returnsFollowing(sale, invoices, decimals)
  for (const { before, after } of returns) {
    await assertPeriodOpen(before.date)
    refuseIf(gatheredEditProblem(closings, before, after))
    if (!after.customerId && storedPaymentsOf(after.id).length > 0) throw new LedgerRefusal(paidBack(before))
  }
  return returns
}

/** A return that comes back from the trash, after its sale was put right. */
export async function asSoldNow(back: InvoiceRecord, payments: readonly Payment[]): Promise<InvoiceRecord> {
  if (back.type !== 'return') return back
  const { decimals } = await getSettings()
  const { invoices } = getData()
  const priced = pricedBySales(back, invoices, decimals)
  if (priced !== back && !back.customerId && payments.length > 0) throw new LedgerRefusal(RETURN_OUTDATED)
  return filedBySales(priced, invoices)
}

const paidBack = ({ number }: InvoiceRecord) =>
  `رُدّ للزبون ثمن ما رجع من هذه الفاتورة في المرتجع ${number}، فلا تتغيّر أسعارها. احذف المرتجع أولًا.`

/** All that tells what is left of the edited sale. Of every document, indexes would be built anew. */
export function documentsOnceEdited(
  sale: InvoiceRecord,
  returns: readonly EditedDocument[],
): Rows<InvoiceRecord> {
  const { invoices } = getData()
  if (returns.length === 0) return invoices
  const edited = byId(returns.map(({ after }) => after))
  const his = documentsByCustomer(invoices).get(sale.customerId ?? '') ?? NO_ROWS
  const ids = new Set([...linkedIds(sale, invoices), ...his.map(({ id }) => id)])
  return recordsWith([...ids], invoices).map((document) => edited.get(document.id) ?? document)
}

/** Only what follows: another phone may have deleted the return meanwhile. */
export function putFollowing(writes: WriteBatch, { after }: EditedDocument): void {
  const { id, projectId, items, discount, taxRate, subtotal, total } = after
  const fields = { projectId, items, discount, taxRate, subtotal, total, ...updateStamp() }
  batchReplace(writes, 'invoices', id, fields)
}
