/** Closings of a party's account. They only list documents: saving or deleting one changes no balance. */

import { addDeletion, putBack } from '@/books/frame/deletion'
import { currentSeriesField, nextSerial } from '@/books/frame/numbering'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { clearTrash } from '@/books/frame/writeTrash'
import type { AccountClosing } from '@/core/parties/closing'
import { closingIndex, reckon } from '@/core/parties/reckoning'
import { heldFor } from '@/core/projects/contract/holds'
import { ofProject } from '@/core/projects/project'
import { NO_ROWS, recordsWith } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { deriveAll } from '@/core/sales/paymentState'
import type { TrashGroup } from '@/core/trash/trashItem'
import { type IsoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/**
 * Without an id, or with an empty one, saving makes a new closing under a fresh id; with one, it
 * writes over the row that has it.
 */
export type ClosingInput = Omit<AccountClosing, 'id'> & { readonly id?: RecordId }

export function saveClosing(input: ClosingInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const id = input.id || newId()
    const stored = storedRow('closings', id)
    // Both days go to the check, the new one and that of the stored row, so moving a closing to
    // another day cannot skip the day it leaves.
    await assertPeriodOpen(input.date, stored?.date)

    // A given 0 is kept, since only an absent value is reckoned here. Zero is then stored as no
    // field at all.
    const held = input.held ?? retentionHeld(input)
    // The input is spread first so that what follows wins over it: an edit keeps the stored
    // createdAt, and createdBy comes from the stored row alone, whatever the input says.
    const closing = withoutAbsent({
      ...input,
      id,
      notes: cleanText(input.notes),
      held: held > 0 ? held : undefined,
      createdAt: stored?.createdAt ?? input.createdAt ?? isoTime(),
      createdBy: stored?.createdBy,
      createdByName: stored?.createdByName,
    })
    await together((writes) => {
      batchPut(writes, 'closings', closing)
      // Only the first save marks the project. An edit leaves its closedAt as it is.
      if (!stored) putClosedAt(writes, closing, closing.date)
    })
    return id
  })
}

/** A final invoice ends its project, as long as it stands. */
function putClosedAt(writes: WriteBatch, { projectId }: AccountClosing, closedAt?: IsoDay): void {
  // A closing may outlive its project or have none, and then there is nothing to mark. Without a
  // day, the merge carries an undefined closedAt.
  if (projectId && storedRow('projects', projectId)) batchMerge(writes, 'projects', projectId, { closedAt })
}

/**
 * Money held back is counted for the closing's project alone if it names one, otherwise for the
 * whole customer.
 */
function retentionHeld({ party, partyId, projectId }: ClosingInput): MoneyAmount {
  if (party === 'supplier') return 0
  const { invoices, projectHolds } = getData()
  return heldFor(projectId ? { projectId } : { customerId: partyId }, invoices, projectHolds).held
}

/** Taken when the closing is first shown; asking again gives the same serial. */
export function issueClosingNumber(id: RecordId): Promise<number | undefined> {
  return inTurn(async () => {
    requireUid()
    const closing = storedRow('closings', id)
    // A closing that is gone gives undefined, and a numbered one gives its serial back before the
    // counter is touched.
    if (!closing || closing.serial) return closing?.serial

    const serial = await nextSerial('nextClosingNumber')
    await together((writes) => {
      // The serial on the closing and the step of the counter share one batch, so neither is
      // written without the other.
      batchMerge(writes, 'closings', id, { serial: serial.value, ...currentSeriesField() })
      serial.take(writes)
    })
    return serial.value
  })
}

/** The documents that it covered are open again, since nothing lists them any more, and so is its project. */
export function deleteClosing(id: RecordId, { trash }: { readonly trash?: TrashGroup } = {}): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const closing = storedRow('closings', id)
    await assertPeriodOpen(closing?.date)
    // The snapshot still holds this closing while the batch is being built, so it has to be left
    // out by hand.
    const others = getData().closings?.filter((other) => other.id !== id)
    await together((writes) => {
      addDeletion(writes, 'closing', id, { trash })
      // The project falls back to the day of the last closing left in its list, or to none if this
      // was the only one.
      if (closing) putClosedAt(writes, closing, ofProject(others, closing.projectId ?? '').at(-1)?.date)
    })
  })
}

export function restoreClosing(closing: AccountClosing): Promise<void> {
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(closing.date)
    // Checked before the batch is built, so a refused closing stays in the trash with nothing
    // changed.
    refuseIf(outdatedProblem(closing))
    await together((writes) => {
      putBack(writes, 'closings', [closing])
      putClosedAt(writes, closing, closing.date)
      untrail(writes, 'closings', closing.id)
      clearTrash(writes, 'closing', closing.id)
    })
  })
}

/** Its paper would say what is in the books no more. */
function outdatedProblem(closing: AccountClosing): string | null {
  const { id, projectId, invoiceIds, totalSales, totalReturns } = closing
  const { invoices, closings } = getData()
  // One invoice may be listed by several closings, hence the flattening. The closing itself is no
  // obstacle, so its own id is passed over below.
  const others = invoiceIds.flatMap((invoiceId) => closingIndex(closings).get(invoiceId) ?? NO_ROWS)
  if (others.some((other) => other.id !== id)) {
    return 'دخلت فواتيرها فاتورة نهائية أخرى بعد حذفها.'
  }
  const gathered = recordsWith(invoiceIds, invoices)
  // A supplier's has none. And what was deleted with it may come back after it.
  if (gathered.length === 0 || gathered.length < invoiceIds.length) return null
  // Reckoned afresh from the invoices as they stand now. If the closing says 500 in sales and they
  // now come to 450, it is refused.
  const now = reckon(deriveAll(gathered, NO_ROWS), NO_ROWS)
  const areOnProject = !projectId || gathered.every((document) => document.projectId === projectId)
  return areOnProject && now.totalSales === totalSales && now.totalReturns === totalReturns
    ? null
    : 'تغيّرت فواتيرها بعد حذفها. أصدر فاتورة نهائية جديدة.'
}
