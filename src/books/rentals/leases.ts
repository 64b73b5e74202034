/** Writing a lease, renewing and ending it. Its rent schedule goes with it, in the same batch. */
import { assertMovementsLoaded } from '@/books/accounting/accountUse'
import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { customerNow, type PlannedCustomer, plannedCustomer } from '@/books/parties/customers'
import { cleanPositive } from '@/core/records/fieldCleaners'
import { cleanName, cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import {
  type Lease,
  type LeaseRenewal,
  leaseLastDay,
  leaseProblem,
  type RentTerms,
} from '@/core/rentals/leases'
import { DEFAULT_GRACE_DAYS, periodStart, rentOn } from '@/core/rentals/rentPeriods'
import { salesIssuedBy } from '@/core/sales/recurring'
import { addDays, formatDayShort, hasDayShape, type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { type DepositInput, plannedReceipt } from './deposits'
import { leaseById, leaseScheduleRow } from './leaseSchedule'

export type LeaseInput = Pick<Lease, 'unitId' | 'customerName' | 'startOn' | 'endOn' | 'rent' | 'every'> &
  Partial<
    Pick<
      Lease,
      'id' | 'customerId' | 'customerPhone' | 'graceDays' | 'increasePct' | 'deposit' | 'firstBillOn' | 'note'
    >
  > & {
    /** How the deposit was handed over with the signature. Read for a new lease only. */
    readonly depositReceived?: Omit<DepositInput, 'amount' | 'moveId'>
  }

export type RenewalInput = Pick<LeaseRenewal, 'toEnd'> &
  Partial<Pick<LeaseRenewal, 'on'> & Pick<RentTerms, 'rent' | 'increasePct'>>

/** What is refused here rests on these: half of them would let a unit twice, or move a lease that was billed. */
function assertRentalsLoaded(): void {
  assertMovementsLoaded(['units', 'leases', 'recurring', 'invoices', 'customers'])
}

function hasBills(leaseId: RecordId): boolean {
  return salesIssuedBy(leaseId, getData().invoices).length > 0
}

export function saveLease(input: LeaseInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    assertRentalsLoaded()
    const { id = newId() } = input
    const stored = storedRow('leases', id)
    const unit = storedRow('units', input.unitId)
    if (!unit) throw new LedgerRefusal('هذه الوحدة غير موجودة.')
    const firstBillOn = firstBillOf(input, stored)
    refuseIf(leaseProblem({ ...input, firstBillOn }, getData().leases, id))
    refuseIf(amountLimitProblem(input.rent * input.every) ?? amountLimitProblem(input.deposit ?? 0))
    if (stored && hasBills(id)) refuseIf(billedLeaseProblem(input, stored))

    const { tenant, customer } = tenantOf(input, stored)
    const lease: Lease = {
      ...stored,
      id,
      unitId: unit.id,
      propertyId: unit.propertyId,
      ...tenant,
      startOn: input.startOn,
      endOn: input.endOn,
      rent: input.rent,
      every: input.every,
      graceDays: input.graceDays ?? stored?.graceDays ?? DEFAULT_GRACE_DAYS,
      increasePct: cleanPositive(input.increasePct),
      rentFrom: rentFromOf(input, stored),
      firstBillOn,
      deposit: cleanPositive(input.deposit),
      note: cleanText(input.note),
      createdAt: stored?.createdAt ?? isoTime(),
    }
    const receipt =
      !stored && lease.deposit && input.depositReceived
        ? await plannedReceipt(lease, { ...input.depositReceived, amount: lease.deposit })
        : undefined
    // Nothing was billed yet, so the schedule starts anew from the day that was corrected.
    const isMoved = firstBillOn !== stored?.firstBillOn && !hasBills(id)
    const row = leaseScheduleRow(lease, isMoved ? { nextRunOn: firstBillOn } : {})
    await together((writes) => {
      putEdited(
        writes,
        'leases',
        receipt ? { ...lease, deposits: { [newId()]: receipt.move } } : lease,
        stored,
      )
      batchPut(writes, 'recurring', row)
      customer?.write(writes)
      receipt?.write(writes)
    })
    return id
  })
}

/** A lease that bills from its start goes on doing so when its start is corrected. */
function firstBillOf(input: LeaseInput, stored: Lease | undefined): IsoDay {
  const fromTheStart = periodStart(input, 0)
  const billsFromTheStart = !stored || [stored.startOn, periodStart(stored, 0)].includes(stored.firstBillOn)
  const isBilled = stored && hasBills(stored.id)
  return (
    input.firstBillOn ?? (billsFromTheStart && !isBilled ? fromTheStart : stored?.firstBillOn) ?? fromTheStart
  )
}

/** From here the years of increase count. An edit of the last renewed rent does not start them anew. */
function rentFromOf({ rent, startOn }: LeaseInput, stored: Lease | undefined): IsoDay {
  const isSame = rent === stored?.rent && startOn === stored.startOn
  return stored && (isSame || stored.renewals?.length) ? stored.rentFrom : startOn
}

function billedLeaseProblem(input: LeaseInput, stored: Lease): string | null {
  const billed = 'صدرت فواتير إيجار على هذا العقد، فلا'
  if (input.unitId !== stored.unitId) return `${billed} تتغير وحدته. أنهِه واكتب عقدًا جديدًا.`
  if (input.startOn !== stored.startOn) return `${billed} يتغير تاريخ بدايته.`
  const isOther = input.customerId && input.customerId !== stored.customerId
  return isOther ? `${billed} يتغير مستأجره.` : null
}

type Tenant = Pick<Lease, 'customerId' | 'customerName' | 'customerPhone'>

/** A tenant who is typed by name is found among the customers, or becomes one. */
function tenantOf(
  input: LeaseInput,
  stored: Lease | undefined,
): { readonly tenant: Tenant; readonly customer?: PlannedCustomer } {
  const [name, phone] = [cleanName(input.customerName), cleanText(input.customerPhone)]
  const isStored = stored && (name === stored.customerName || hasBills(stored.id))
  const knownId = input.customerId || (isStored ? stored.customerId : undefined)
  const customer = knownId ? undefined : plannedCustomer({ name, phone })
  const customerId = knownId ?? customer?.id
  if (!customerId) throw new LedgerRefusal('اختر المستأجر أو اكتب اسمه.')

  return {
    tenant: { ...customerNow({ customerName: name, customerPhone: phone, customerId }), customerId },
    customer,
  }
}

/** Gone for good, so only while no money hangs on it. */
export function deleteLease(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    assertRentalsLoaded()
    const lease = leaseById(id)
    if (hasBills(id)) {
      throw new LedgerRefusal('صدرت فواتير إيجار على هذا العقد. أنهِ العقد بدلًا من حذفه.')
    }
    if (Object.keys(lease.deposits ?? {}).length > 0) {
      throw new LedgerRefusal('سُجّل تأمين على هذا العقد. أنهِ العقد بدلًا من حذفه.')
    }
    await together((writes) => {
      deleteWithTrail(writes, 'leases', lease)
      batchDelete(writes, 'recurring', id)
    })
  })
}

/** The same lease goes on at the new rent. What is left of the old term stays at the old one. */
export function renewLease(id: RecordId, input: RenewalInput): Promise<void> {
  return inTurn(async () => {
    requireUid()
    assertRentalsLoaded()
    const lease = leaseById(id)
    const { toEnd, on = isoDay() } = input
    const fromEnd = leaseLastDay(lease)
    if (!(hasDayShape(toEnd) && toEnd > fromEnd)) {
      throw new LedgerRefusal(`النهاية الجديدة يجب أن تكون بعد ${formatDayShort(fromEnd)}.`)
    }
    const { rent: oldRent, rentFrom: oldFrom, increasePct: oldIncrease } = lease
    const rentFrom = addDays(fromEnd, 1)
    const rent = isPositive(input.rent) ? input.rent : rentOn(lease, rentFrom)
    const increasePct = input.increasePct ?? oldIncrease
    const before = withoutAbsent({ rent: oldRent, rentFrom: oldFrom, increasePct: oldIncrease })
    const renewed: Lease = {
      ...lease,
      endOn: toEnd,
      endedOn: undefined,
      endNote: undefined,
      rent,
      rentFrom,
      increasePct,
      renewals: [...(lease.renewals ?? []), { on, fromEnd, toEnd, rent, before }],
    }
    refuseIf(leaseProblem(renewed, getData().leases, id) ?? amountLimitProblem(rent * lease.every))
    await putLease({ ...renewed, increasePct: increasePct || undefined }, lease, tenantAgain(lease))
  })
}

/** Before or after its written end. Nothing is billed past that day. */
export function endLease(
  id: RecordId,
  { endedOn, note }: { readonly endedOn?: IsoDay; readonly note?: string } = {},
): Promise<void> {
  return inTurn(async () => {
    requireUid()
    assertRentalsLoaded()
    const lease = leaseById(id)
    const lastDay = endedOn ?? lease.endOn
    if (!(hasDayShape(lastDay) && lastDay >= lease.startOn)) {
      throw new LedgerRefusal('تاريخ الإنهاء يجب ألا يسبق بداية العقد.')
    }
    await putLease({ ...lease, endedOn: lastDay, endNote: cleanText(note) }, lease)
  })
}

/** Deleted after his lease had ended, he gets his account back: his bills would stand where nobody sees them. */
function tenantAgain({ customerId: id, customerName: name, customerPhone: phone }: Lease) {
  return storedRow('customers', id) ? undefined : plannedCustomer({ id, name, phone })
}

function putLease(lease: Lease, stored: Lease, tenant?: PlannedCustomer): Promise<void> {
  const row = leaseScheduleRow(lease)
  return together((writes) => {
    tenant?.write(writes)
    putEdited(writes, 'leases', lease, stored)
    batchPut(writes, 'recurring', row)
  })
}
