/** Taking entries off a party's account, and putting one back. */
import { reopenChequeFor } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { trailDelete, untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { unvoidMoney, voidIfLastOfSerial } from '@/books/frame/voids'
import { clearTrash, writeTrash } from '@/books/frame/writeTrash'
import type { PartyEntry, PartyKind } from '@/core/parties/partyEntry'
import type { RecordId } from '@/core/records/record'
import type { TrashGroup } from '@/core/trash/trashItem'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putDoc, removeDoc } from '@/store/writes/primitives'

type DeleteOptions = { readonly voidedByCaller?: boolean; readonly trash?: TrashGroup }

/** A payment that is paired with the entry stays. */
export function deleteEntry(
  id: RecordId,
  { voidedByCaller, trash }: DeleteOptions = {},
): Promise<PartyEntry | undefined> {
  return inTurn(async () => {
    requireUid()
    const before = getData()
    const entry = storedRow('entries', id)
    if (!entry) return undefined
    await assertPeriodOpen(entry.date)

    await removeEntry(id)
    await trailDelete('entries', entry)
    await voidIfLastOfSerial(before, entry, voidedByCaller)
    await writeTrash(before, { kind: 'entry', id }, { kind: 'entry', entry }, trash)
    return entry
  })
}

/** A cheque that the deletion reopened stays pending. */
export async function restoreEntry(entry: PartyEntry): Promise<void> {
  requireUid()
  await assertPeriodOpen(entry.date)

  await putDoc('entries', entry)
  await untrail('entries', entry.id)
  await unvoidMoney(entry)
  await clearTrash('entry', entry.id)
}

/** Empties the account of a party that is being deleted, and gives the entries that it held. */
export async function removeEntriesOf(party: PartyKind, partyId: RecordId): Promise<PartyEntry[]> {
  const entries =
    getData().entries?.filter((entry) => entry.party === party && entry.partyId === partyId) ?? []
  for (const { id } of entries) await removeEntry(id)
  return entries
}

async function removeEntry(id: RecordId): Promise<void> {
  await removeDoc('entries', id)
  await reopenChequeFor(id)
}
