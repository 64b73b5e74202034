/** Puts items of the trash back into the books, each through its ordinary restore, what it names before it. */

import { restoreMergedProduct } from '@/books/catalogue/merge/unmergeProducts'
import { restoreExpense } from '@/books/expenses/deleteExpense'
import { refuseIfMadeAnew } from '@/books/frame/deletion'
import { startLongRun } from '@/books/frame/longRun'
import { restoreClosing } from '@/books/parties/closings'
import { restoreCustomer } from '@/books/parties/customers'
import { restoreEntry } from '@/books/parties/deleteEntry'
import { reopenAccounts } from '@/books/parties/reopenAccounts'
import { restorePurchase } from '@/books/purchases/deletePurchase'
import { restoreInvoice } from '@/books/sales/deleteInvoice'
import { collectedAgainProblem, restorePayment } from '@/books/sales/deletePayment'
import { purchaseDuplicates } from '@/core/purchases/duplicates'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { tieBeforeDeletion } from '@/core/records/trail'
import { hadGoods, type MergedProduct } from '@/core/stock/merge/mergeRecord'
import { isLookAtShelf, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import type { CapabilitySet } from '@/core/team/capabilities'
import { isSameCollection } from '@/core/trash/companions'
import { restoreOrder, restoreProblem, supplierOf } from '@/core/trash/restoreChecks'
import { binSummary } from '@/core/trash/runSummaries'
import { KIND_COLLECTION } from '@/core/trash/targets'
import type { TrashItem } from '@/core/trash/trashItem'
import { refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow, whenData } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { currentUid } from '@/store/writes/paths'
import { reasonOf } from '@/store/writes/refusalCode'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { itemsOfGroup } from './itemsOfGroup'
import { type RefusedItem, STORE_WAIT_MS, type TrashRunResult } from './runs'

const PAID_AGAIN =
  'سُدّد جزء من هذا الإيصال من جديد بعد حذفه، فلا يُستعاد. إن كنت قبضت هذا المبلغ أيضًا فسجّله دفعة جديدة.'

/** What is written in one batch with an invoice that returns. */
type Alongside = (item: TrashItem, writes: WriteBatch) => void

const OF_REPAIR =
  'حُوّلت إلى مبيعات مرحّلة، وباقيها في رصيد زبونها الافتتاحي. أعدها بالتراجع عن التصحيح من «الانتقال من نظام قديم».'

export async function restoreTrash(
  items: readonly TrashItem[],
  can?: CapabilitySet,
  alongside?: Alongside,
): Promise<TrashRunResult> {
  refuseWhileViewing()
  const nextStep = startLongRun()
  const alsoRestoring = new Set(items.map(({ id }) => id))
  const done: TrashItem[] = []
  const refused: RefusedItem[] = []
  const notes: string[] = []
  for (const item of restoreOrder(items)) {
    try {
      await nextStep()
      const books = getData()
      refuseIf(!alongside && isOfRepair(item) ? OF_REPAIR : null)
      refuseIf(
        restoreProblem(books, item, {
          can,
          uid: currentUid(),
          closedThrough: books.settings?.booksClosedThrough,
          alsoRestoring,
        }),
      )
      refuseIf(await receiptProblem(item, items))
      const leftOut = await restore(item, alongside)
      notes.push(...leftOut.map((reason) => `${item.label}: ${reason}`))
      done.push(item)
      await whenData(() => isBack(item), STORE_WAIT_MS)
    } catch (error) {
      refused.push({ item, message: reasonOf(error, 'تعذّرت استعادته، حاول مجددًا.') })
      // What names this record must now be refused as well.
      alsoRestoring.delete(item.id)
    }
  }

  const summary = binSummary('restore', done)
  if (summary) recordAudit(summary)
  // What comes back of a deleted supplier would be on no page.
  await reopenAccounts(done.flatMap(({ payload }) => supplierOf(payload) ?? NO_ROWS))
  return { done, refused, notes }
}

/** A payment may have come back as its customer's credit. */
const isBack = ({ kind, docId }: TrashItem) =>
  Boolean(storedRow(KIND_COLLECTION[kind], docId) ?? storedRow('entries', docId))

/** Restored alone, it would be owed and counted twice. */
function isOfRepair({ groupId }: TrashItem): boolean {
  const { repairs = NO_ROWS } = getData().settings?.migration ?? {}
  return repairs.some(({ trashGroup }) => trashGroup === groupId)
}

/** A receipt comes back whole or not at all: whoever collected one part of it anew has typed all of it again. */
async function receiptProblem(item: TrashItem, run: readonly TrashItem[]): Promise<string | null> {
  const { id, groupId, payload } = item
  if (payload.kind !== 'payment' && payload.kind !== 'entry') return null
  const row = payload.kind === 'payment' ? payload.payment : payload.entry
  if (!row.groupId) return null
  // Whoever restores one alone leaves the others in the trash.
  const deleted = run.length > 1 ? run : await itemsOfGroup(groupId)
  for (const other of deleted) {
    if (other.id === id || other.groupId !== groupId || other.payload.kind !== 'payment') continue
    const { payment } = other.payload
    if (isSameCollection(row, payment) && collectedAgainProblem(payment, other.deletedAt)) return PAID_AGAIN
  }
  return null
}

/** Whoever deletes a bill may type it anew, and then finds the old one in the trash. */
function typedAgain({ id, supplierId, supplierRef: ref, date, goodsTotal: goods }: Purchase): string[] {
  const { purchases = NO_ROWS } = getData()
  const [alike] = purchaseDuplicates({ id, supplierId, ref, date, goods }, purchases)
  const other = purchases.find(({ inPlaceOf }) => inPlaceOf === id) ?? alike
  if (!other) return []
  const name = other.serial ? `فاتورة الشراء ${other.serial}` : 'فاتورة شراء أخرى'
  return [`تشبهها ${name}. إن كانتا فاتورة واحدة فاحذف إحداهما، وإلا حُسبت البضاعة وثمنها مرتين.`]
}

/** A difference that was counted while they were one may be of either. */
function countedAsOne({ merge }: MergedProduct): string[] {
  const { into, intoName, mergedAt } = merge
  const isOfBoth = (move: StockMove) =>
    isLookAtShelf(move) && move.qty !== 0 && !move.mergeId && (move.createdAt ?? '') > mergedAt
  if (!hadGoods(merge) || !movesOfProduct(into, getData().stockMoves).some(isOfBoth)) return []
  return [`عُدّ مع «${intoName}» وهما صنف واحد، ولا يُعرف كم بقي من كلٍّ منهما. عُدّ الاثنين من جديد.`]
}

/** Gives what there is to say of it, as what did not come back with it. An item that was written elsewhere may lack a list that was empty. */
async function restore(item: TrashItem, alongside?: Alongside): Promise<readonly string[]> {
  const { payload, deletedAt } = item
  const { cheques } = payload
  switch (payload.kind) {
    case 'invoice': {
      const { invoice, payments = [], moves = [], entries = [], stayed } = payload
      const deleted = { invoice, payments, moves, entries, cheques, stayed }
      return (await restoreInvoice(deleted, (writes) => alongside?.(item, writes))).leftOut
    }
    case 'payment': {
      const { entries = [] } = payload
      return (await restorePayment({ ...payload, entries }, deletedAt)).leftOut
    }
    case 'customer':
      return (await restoreCustomer({ customer: payload.customer, entries: payload.entries ?? [], cheques }))
        .leftOut
    case 'entry':
      await restoreEntry(payload.entry, { cheques })
      break
    case 'expense': {
      const { expense } = payload
      refuseIfMadeAnew('expenses', expense)
      // Its supplier's return will tie it again.
      const isUntied = tieBeforeDeletion(expense, getData().trail) !== undefined
      const asDeleted = isUntied
        ? { ...expense, supplierId: undefined, paidToSupplierId: undefined }
        : expense
      // One that is back already may have been changed since.
      await restoreExpense(storedRow('expenses', expense.id) ?? asDeleted, { cheques })
      break
    }
    case 'closing':
      await restoreClosing(payload.closing)
      break
    case 'purchase':
      await restorePurchase(payload)
      return typedAgain(payload.purchase)
    case 'product': {
      const notes = countedAsOne(payload)
      await restoreMergedProduct(payload)
      return notes
    }
  }
  return NO_ROWS
}
