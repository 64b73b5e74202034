/** Suppliers: saving one, and deleting one whom no purchase and no subcontract names. */

import { trailDelete } from '@/books/frame/trail'
import { updateStamp } from '@/books/frame/updateStamp'
import type { Books } from '@/core/books'
import { type SupplierInput, type SupplierRecord, supplierRecord } from '@/core/parties/parties'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import { counted, NOUNS } from '@/core/values/counted'
import { isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc, putDoc, removeDoc } from '@/store/writes/primitives'
import { removeEntriesOf } from './deleteEntry'

/** A blank name saves nothing. */
export async function saveSupplier(
  input: SupplierInput & { readonly id?: RecordId },
): Promise<RecordId | undefined> {
  if (!cleanText(input.name)) return undefined
  requireUid()
  const id = input.id || newId()
  await putDoc('suppliers', supplierRecord(id, input, storedRow('suppliers', id), isoTime()))
  return id
}

/** So that the form of his next bill starts where the last one stood. */
export async function rememberBillKind(
  id: RecordId,
  billKind: NonNullable<SupplierRecord['billKind']>,
): Promise<void> {
  requireUid()
  const supplier = storedRow('suppliers', id)
  if (supplier && supplier.billKind !== billKind) await mergeDoc(userDoc('suppliers', id), { billKind })
}

/** For good: there is no trash item. What was paid to him stays in the books as ordinary expenses. */
export async function deleteSupplier(id: RecordId): Promise<void> {
  requireUid()
  const supplier = storedRow('suppliers', id)
  refuseIf(deletionProblem(getData(), id))

  await removeEntriesOf('supplier', id)
  await untieSpending(id)
  await removeClosings(id)
  await removeDoc('suppliers', id)
  if (supplier) await trailDelete('suppliers', supplier)
}

function deletionProblem({ purchases, subcontracts }: Books, id: RecordId): string | null {
  if (!purchases) return 'لم تكتمل قراءة فواتير الشراء بعد. حاول بعد لحظة.'
  const bills = purchases.filter(({ supplierId }) => supplierId === id).length
  if (bills > 0)
    return `لهذا المورّد ${counted(bills, NOUNS.purchase)} في الدفتر. احذفها أولًا، أو اترك المورّد كما هو.`
  return subcontracts?.some(({ supplierId }) => supplierId === id)
    ? 'لهذا المورّد عقد مقاول فرعي على مشروع. احذف العقد من صفحة المشروع أولًا، أو اترك المورّد كما هو.'
    : null
}

async function untieSpending(id: RecordId): Promise<void> {
  const { expenses = NO_ROWS, expenseSchedules = NO_ROWS } = getData()
  for (const expense of expenses) {
    if (expense.supplierId === id) await mergeDoc(userDoc('expenses', expense.id), { supplierId: undefined })
    if (expense.paidToSupplierId === id)
      await mergeDoc(userDoc('expenses', expense.id), { paidToSupplierId: undefined })
  }
  for (const schedule of expenseSchedules) {
    if (schedule.paidToSupplierId !== id) continue
    await mergeDoc(userDoc('expenseSchedules', schedule.id), {
      paidToSupplierId: undefined,
      ...updateStamp(),
    })
  }
}

async function removeClosings(id: RecordId): Promise<void> {
  for (const closing of getData().closings ?? NO_ROWS) {
    if (closing.party === 'supplier' && closing.partyId === id) await removeDoc('closings', closing.id)
  }
}
