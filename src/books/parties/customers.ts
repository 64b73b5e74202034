/** Customers: added by a form or in passing by a sale, deleted into the trash, and brought back. */
import { lookUp } from '@/books/frame/lookUp'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { trailDelete, untrail } from '@/books/frame/trail'
import { clearTrash, writeTrash } from '@/books/frame/writeTrash'
import {
  type CustomerInput,
  type CustomerRecord,
  customerFill,
  customerRecord,
  matchCustomer,
} from '@/core/parties/parties'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import type { DeletedCustomer, TrashGroup } from '@/core/trash/trashItem'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { putDoc, removeDoc, updateDoc } from '@/store/writes/primitives'
import { removeEntriesOf } from './deleteEntry'

export function getCustomer(id: RecordId): Promise<CustomerRecord | undefined> {
  return lookUp('customers', id)
}

/**
 * With an id it saves that customer. Without one it finds him by name and phone, and only fills in what his
 * record lacks, or adds him. A blank name is a walk-in, who has no record.
 */
export async function upsertCustomer(
  input: CustomerInput & { readonly id?: RecordId },
): Promise<RecordId | undefined> {
  const name = cleanText(input.name)
  if (!name) return undefined
  requireUid()

  const known = input.id ? null : customerCalled(name, cleanText(input.phone))
  if (known) {
    const learned = customerFill(known, input)
    if (Object.keys(learned).length > 0) await updateDoc(userDoc('customers', known.id), learned)
    return known.id
  }

  const id = input.id || newId()
  await putDoc('customers', customerRecord(id, input, storedRow('customers', id), isoTime()))
  return id
}

function customerCalled(name: string, phone: string | undefined): CustomerRecord | null {
  return matchCustomer(getData().customers?.filter((customer) => customer.name === name) ?? [], phone)
}

/** His entries go with him. His documents are the caller's matter. */
export async function deleteCustomer(
  id: RecordId,
  { trash }: { readonly trash?: TrashGroup } = {},
): Promise<void> {
  requireUid()
  const before = getData()
  const customer = storedRow('customers', id)
  if (before.leases?.some((lease) => lease.customerId === id && !lease.endedOn)) {
    throw new LedgerRefusal('لهذا المستأجر عقد إيجار سارٍ. أنهِ العقد أولًا.')
  }

  const entries = await removeEntriesOf('customer', id)
  await removeDoc('customers', id)
  if (!customer) return
  await trailDelete('customers', customer)
  await writeTrash(before, { kind: 'customer', id }, { kind: 'customer', customer, entries }, trash)
}

export async function restoreCustomer({ customer, entries }: DeletedCustomer): Promise<void> {
  requireUid()
  await assertPeriodOpen(...entries.map((entry) => entry.date))

  await putDoc('customers', customer)
  for (const entry of entries) await putDoc('entries', entry)
  await untrail('customers', customer.id)
  await clearTrash('customer', customer.id)
}
