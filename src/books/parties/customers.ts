/** Customers: added by a form or in passing by a sale, deleted into the trash, and brought back. */

import { refuseUntilArrived } from '@/books/frame/arrival'
import {
  addDeletion,
  chequeClosedSince,
  chequeLeftOut,
  clearChequesAgain,
  putBack,
  type Restored,
} from '@/books/frame/deletion'
import { lookUp } from '@/books/frame/lookUp'
import { refuseIfSettled } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { putRebuilt } from '@/books/frame/putEdited'
import { CUSTOMERS_STILL_LOADING } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { unvoidMoney } from '@/books/frame/voids'
import { clearTrash } from '@/books/frame/writeTrash'
import { knownOpeningProblem } from '@/core/parties/openingSide'
import {
  type CustomerInput,
  type CustomerRecord,
  customerFill,
  customerRecord,
  matchCustomer,
} from '@/core/parties/parties'
import { projectsByCustomer } from '@/core/projects/project'
import { groupedBy, NO_ROWS } from '@/core/records/lists'
import { cleanName, cleanText, newId, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { entriesOfCustomer } from '@/core/trash/companions'
import type { DeletedCustomer, TrashGroup } from '@/core/trash/trashItem'
import { isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { putEntry } from './entries'

export function getCustomer(id: RecordId): Promise<CustomerRecord | undefined> {
  return lookUp('customers', id)
}

type Billed = Pick<InvoiceRecord, 'customerId' | 'customerName' | 'customerPhone'>

/** Whom a new paper names. His name and number may have changed since the record that it is made from was written. */
export function customerNow({ customerId, customerName, customerPhone }: Billed): Billed {
  const known = customerId ? storedRow('customers', customerId) : undefined
  return {
    customerId,
    customerName: known?.name ?? customerName,
    customerPhone: known?.phone || customerPhone,
  }
}

/** A customer as a save would leave him, with the write that it takes. */
export type PlannedCustomer = { readonly id: RecordId; readonly write: (writes: WriteBatch) => void }

/**
 * With an id it saves that customer. Without one it finds him by name and phone, and only fills in what his
 * record lacks, or adds him. A blank name is a walk-in, who has no record.
 */
export function upsertCustomer(
  input: CustomerInput & { readonly id?: RecordId },
): Promise<RecordId | undefined> {
  return inTurn(async () => {
    if (!input.id) refuseUntilCustomersArrive()
    const planned = plannedCustomer(input)
    if (planned) await together(planned.write)
    return planned?.id
  })
}

/** He may be among those that are still to come, and would get a second account. A sale never waits for them. */
const refuseUntilCustomersArrive = () => refuseUntilArrived(['customers'], CUSTOMERS_STILL_LOADING)

type NewCustomer = CustomerInput & {
  /** Made by the form when it opens, so that a second press adds nobody. */
  readonly id: RecordId
  /** What he owed before the books began. Below 0 he had money here. */
  readonly opening?: MoneyAmount
}

/**
 * Somebody of that name and phone may be there already: he is given what his record lacks. His account has begun, so a
 * balance from before it is refused.
 */
export function addCustomer({ id, opening = 0, ...input }: NewCustomer): Promise<RecordId | undefined> {
  return inTurn(async () => {
    refuseUntilCustomersArrive()
    const planned = plannedCustomer(input, id)
    if (!planned) return undefined
    refuseIf(amountLimitProblem(opening))
    if (opening !== 0 && planned.id !== id)
      throw new LedgerRefusal(knownOpeningProblem(cleanName(input.name)))
    const date = isoDay()
    const isOpened = opening !== 0 && !storedRow('customers', id)
    if (isOpened) await assertPeriodOpen(date)
    await together((writes) => {
      planned.write(writes)
      if (isOpened)
        putEntry(writes, { party: 'customer', partyId: id, kind: 'opening', amount: opening, date })
    })
    return planned.id
  })
}

/** The same for an operation that has more to write. `newCustomerId` is for whoever is not known yet. */
export function plannedCustomer(
  input: CustomerInput & { readonly id?: RecordId },
  newCustomerId: RecordId = newId(),
): PlannedCustomer | undefined {
  const name = cleanText(input.name)
  if (!name) return undefined
  requireUid()
  refuseIf(amountLimitProblem(input.creditLimit ?? 0, 'سقف الدين'))

  const known = input.id ? null : customerCalled(name, input.phone)
  if (known) {
    const learned = customerFill(known, input)
    const write = (writes: WriteBatch) => batchMerge(writes, 'customers', known.id, learned)
    return { id: known.id, write: Object.keys(learned).length > 0 ? write : () => {} }
  }

  const id = input.id || newCustomerId
  const stored = storedRow('customers', id)
  const record = customerRecord(id, input, stored, isoTime())
  return { id, write: (writes) => putRebuilt(writes, 'customers', record, stored) }
}

const customersByName = groupedBy(({ name }: CustomerRecord) => name)

/** Whom a name that is typed means once it is saved. Nobody has it where this gives nothing. */
export function customerCalled(name: string, phone?: string): CustomerRecord | null {
  const called = customersByName(getData().customers).get(cleanName(name))
  return matchCustomer(called ?? NO_ROWS, cleanText(phone))
}

/** His entries go with him. His documents are the caller's matter. */
export function deleteCustomer(id: RecordId, { trash }: { readonly trash?: TrashGroup } = {}): Promise<void> {
  return inTurn(async () => together(await customerDeletion(id, { trash })))
}

/** For an operation that deletes more. */
export async function customerDeletion(
  id: RecordId,
  options: { readonly trash?: TrashGroup },
): Promise<(writes: WriteBatch) => void> {
  requireUid()
  const before = getData()
  if (before.leases?.some((lease) => lease.customerId === id && !lease.endedOn)) {
    throw new LedgerRefusal('لهذا المستأجر عقد إيجار سارٍ. أنهِ العقد أولًا.')
  }
  if (before.recurring?.some((row) => row.customerId === id && row.active && row.everyRun)) {
    throw new LedgerRefusal('لهذا المشترك اشتراك يتجدد تلقائيًا. أوقف فوترته التلقائية أو احذفه أولًا.')
  }
  const entries = entriesOfCustomer(before, id)
  const received = new Set(entries.map((entry) => entry.id))
  // It would go with his account, and the project would still be spending it.
  if (before.projectHolds?.some(({ party, entryId = '' }) => party === 'customer' && received.has(entryId))) {
    throw new LedgerRefusal('استلمت من هذا العميل مالًا على أحد مشاريعه، فلا يُحذف.')
  }
  if (projectsByCustomer(before.projects).has(id)) {
    throw new LedgerRefusal('لهذا العميل مشروع. احذف المشروع أولًا، أو اترك العميل كما هو.')
  }
  await assertPeriodOpen(...entries.map(({ date }) => date))
  refuseIfSettled(entries.map((entry) => entry.id))
  return (writes) => {
    addDeletion(writes, 'customer', id, options)
  }
}

/** Money of a cheque that was cashed anew since stays out. */
export function restoreCustomer(deleted: DeletedCustomer): Promise<Restored> {
  return inTurn(async () => {
    requireUid()
    const { customer } = deleted
    const leftOut: string[] = []
    const entries = deleted.entries.filter((entry) => {
      const cheque = chequeClosedSince(deleted.cheques, entry)
      if (cheque) leftOut.push(chequeLeftOut(cheque))
      return !cheque
    })
    await assertPeriodOpen(...entries.map((entry) => entry.date))
    await together((writes) => {
      putBack(writes, 'customers', [customer])
      putBack(writes, 'entries', entries)
      for (const entry of entries) unvoidMoney(writes, entry)
      clearChequesAgain(writes, deleted.cheques)
      untrail(writes, 'customers', customer.id)
      clearTrash(writes, 'customer', customer.id)
    })
    return { leftOut }
  })
}
