/** Puts items of the trash back into the books, each through its ordinary restore, what it names before it. */

import { restoreExpense } from '@/books/expenses/deleteExpense'
import { startLongRun } from '@/books/frame/longRun'
import { restoreClosing } from '@/books/parties/closings'
import { restoreCustomer } from '@/books/parties/customers'
import { restoreEntry } from '@/books/parties/deleteEntry'
import { restoreInvoice } from '@/books/sales/deleteInvoice'
import { restorePayment } from '@/books/sales/deletePayment'
import type { CapabilitySet } from '@/core/team/capabilities'
import { restoreOrder, restoreProblem } from '@/core/trash/restoreChecks'
import { binSummary } from '@/core/trash/runSummaries'
import { KIND_COLLECTION } from '@/core/trash/targets'
import type { TrashItem, TrashPayload } from '@/core/trash/trashItem'
import { LedgerRefusal, messageOf, refuseIf } from '@/core/values/refusal'
import { getData, whenInStore } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { type RefusedItem, STORE_WAIT_MS, type TrashRunResult } from './runs'

export async function restoreTrash(
  items: readonly TrashItem[],
  can?: CapabilitySet,
): Promise<TrashRunResult> {
  refuseWhileViewing()
  const nextStep = startLongRun()
  const alsoRestoring = new Set(items.map(({ id }) => id))
  const done: TrashItem[] = []
  const refused: RefusedItem[] = []
  for (const item of restoreOrder(items)) {
    try {
      await nextStep()
      const books = getData()
      refuseIf(
        restoreProblem(books, item, {
          can,
          closedThrough: books.settings?.booksClosedThrough,
          alsoRestoring,
        }),
      )
      await restore(item.payload)
      done.push(item)
      await whenInStore(KIND_COLLECTION[item.kind], [item.docId], STORE_WAIT_MS)
    } catch (error) {
      refused.push({ item, message: messageOf(error, String(error)) })
      // What names this record must now be refused as well.
      alsoRestoring.delete(item.id)
    }
  }

  const summary = binSummary('restore', done)
  if (summary) recordAudit(summary)
  return { done, refused }
}

/** An item that was written elsewhere may lack a list that was empty. */
function restore(payload: TrashPayload): Promise<unknown> {
  switch (payload.kind) {
    case 'invoice': {
      const { invoice, payments = [], moves = [], entries = [] } = payload
      return restoreInvoice({ invoice, payments, moves, entries })
    }
    case 'payment':
      return restorePayment({ payment: payload.payment, entries: payload.entries ?? [] })
    case 'customer':
      return restoreCustomer({ customer: payload.customer, entries: payload.entries ?? [] })
    case 'entry':
      return restoreEntry(payload.entry)
    case 'expense':
      return restoreExpense(payload.expense)
    case 'closing':
      return restoreClosing(payload.closing)
    case 'product':
      throw new LedgerRefusal('لا يُستعاد من هنا')
  }
}
