/** Closings of a party's account. They only list documents: saving or deleting one changes no balance. */
import { takeSerial } from '@/books/frame/numbering'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { trailDelete, untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { clearTrash, writeTrash } from '@/books/frame/writeTrash'
import type { AccountClosing } from '@/core/parties/closing'
import { heldFor } from '@/core/projects/contract/holds'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import type { TrashGroup } from '@/core/trash/trashItem'
import { isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { putDoc, removeDoc, updateDoc } from '@/store/writes/primitives'

export type ClosingInput = Omit<AccountClosing, 'id'> & { readonly id?: RecordId }

export async function saveClosing(input: ClosingInput): Promise<RecordId> {
  requireUid()
  const id = input.id || newId()
  const stored = storedRow('closings', id)
  await assertPeriodOpen(input.date, stored?.date)

  const held = input.held ?? (await retentionHeld(input))
  const closing = withoutAbsent({
    ...input,
    id,
    notes: cleanText(input.notes),
    held: held > 0 ? held : undefined,
    createdAt: stored?.createdAt ?? input.createdAt ?? isoTime(),
    createdBy: stored?.createdBy,
    createdByName: stored?.createdByName,
  })
  await putDoc('closings', closing)
  return id
}

async function retentionHeld({ party, partyId, projectId }: ClosingInput): Promise<MoneyAmount> {
  if (party === 'supplier') return 0
  const { decimals } = await getSettings()
  const { invoices, projectHolds } = getData()
  return heldFor(projectId ? { projectId } : { customerId: partyId }, invoices, projectHolds, decimals).held
}

/** Taken when the closing is first shown; asking again gives the same serial. */
export function issueClosingNumber(id: RecordId): Promise<number | undefined> {
  return inTurn(async () => {
    requireUid()
    const closing = storedRow('closings', id)
    if (!closing || closing.serial) return closing?.serial

    const serial = await takeSerial('nextClosingNumber')
    await updateDoc(userDoc('closings', id), { serial })
    return serial
  })
}

/** The documents that it covered are open again, since nothing lists them any more. */
export async function deleteClosing(
  id: RecordId,
  { trash }: { readonly trash?: TrashGroup } = {},
): Promise<void> {
  requireUid()
  const before = getData()
  const closing = storedRow('closings', id)
  await assertPeriodOpen(closing?.date)

  await removeDoc('closings', id)
  if (!closing) return
  await trailDelete('closings', closing)
  await writeTrash(before, { kind: 'closing', id }, { kind: 'closing', closing }, trash)
}

export async function restoreClosing(closing: AccountClosing): Promise<void> {
  requireUid()
  await assertPeriodOpen(closing.date)

  await putDoc('closings', closing)
  await untrail('closings', closing.id)
  await clearTrash('closing', closing.id)
}
