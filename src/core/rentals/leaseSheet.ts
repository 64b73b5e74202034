/** A lease as its printed summary shows it. */
import type { RecordId } from '@/core/records/record'
import { addDays } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import {
  everyLabel,
  type Lease,
  type LeaseRenewal,
  leaseLastDay,
  type RentalProperty,
  type RentalUnit,
  unitKindLabel,
} from './leases'
import { DEFAULT_GRACE_DAYS, type LeasePeriod, leasePeriods, wholeMonths } from './rentPeriods'

export const LEASE_SHEET_TITLE = 'ملخص عقد إيجار'

/**
 * A flat copy of what the summary prints, so that whoever shows it needs neither the lease nor its
 * unit and property.
 */
export type LeaseSheet = Pick<Lease, 'startOn' | 'endOn' | 'endedOn' | 'increasePct' | 'deposit' | 'note'> &
  Pick<RentalUnit, 'floor' | 'area' | 'furnished'> & {
    readonly leaseId: RecordId
    readonly tenantName: string
    readonly tenantPhone?: string
    readonly unitName: string
    /** The label, not the key. */
    readonly unitKind: string
    readonly propertyName: string
    readonly address?: string
    /**
     * Whole months from the start through the last day, which is the actual one once the lease was
     * ended. Never below 1.
     */
    readonly months: number
    /** As agreed, before any yearly increase. */
    readonly monthly: MoneyAmount
    readonly everyLabel: string
    /**
     * Monthly rent times the months of the first period, or of `every` when there are no periods:
     * 1,000 over 3 months gives 3,000.
     */
    readonly perPayment: MoneyAmount
    readonly graceDays: number
    readonly depositHeld: MoneyAmount
    readonly periods: readonly LeasePeriod[]
    readonly renewals: readonly Pick<LeaseRenewal, 'on' | 'toEnd' | 'rent'>[]
  }

/**
 * The unit and the property may be missing: their names become empty, the kind falls back to the
 * general label, and the other details stay undefined. `depositHeld` has to be worked out
 * beforehand, as `lease.deposit` is only what was agreed.
 */
export function leaseSheetView(
  lease: Lease,
  unit: RentalUnit | undefined,
  property: RentalProperty | undefined,
  depositHeld: MoneyAmount,
): LeaseSheet {
  // Worked out once, for both the printed schedule and the price of the first payment.
  const periods = leasePeriods(lease)
  return {
    leaseId: lease.id,
    tenantName: lease.customerName,
    tenantPhone: lease.customerPhone,
    unitName: unit?.name ?? '',
    unitKind: unitKindLabel(unit?.kind),
    floor: unit?.floor,
    area: unit?.area,
    furnished: unit?.furnished,
    propertyName: property?.name ?? '',
    address: property?.address,
    startOn: lease.startOn,
    endOn: lease.endOn,
    endedOn: lease.endedOn,
    months: Math.max(wholeMonths(lease.startOn, addDays(leaseLastDay(lease), 1)), 1),
    monthly: lease.rent,
    everyLabel: everyLabel(lease.every),
    // Goes with `monthly`: the first period of a renewed lease is priced at the old rent.
    perPayment: lease.rent * (periods[0]?.months ?? lease.every),
    graceDays: lease.graceDays ?? DEFAULT_GRACE_DAYS,
    increasePct: lease.increasePct,
    deposit: lease.deposit,
    depositHeld,
    periods,
    renewals: (lease.renewals ?? []).map(({ on, toEnd, rent }) => ({ on, toEnd, rent })),
    note: lease.note,
  }
}

/** What kind of unit it is, where in the house, how large, and whether furnished. */
export function unitDescription({ unitKind, floor, area, furnished }: LeaseSheet): string {
  // Details that are missing, empty, zero or false drop out before the joining, so no stray commas
  // remain. A flat with only an area of 90 reads "شقة، 90 م²".
  return [unitKind, floor && `الطابق ${floor}`, area && `${area} م²`, furnished && 'مفروشة']
    .filter(Boolean)
    .join('، ')
}
