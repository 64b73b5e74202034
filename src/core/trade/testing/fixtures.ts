/** Complete records of the trades, for tests that state only the fields they are about. */

import type { PriceList } from '@/core/catalogue/priceLists'
import type { MemberCheckIn, MemberPlan, MemberSubscription } from '@/core/memberships/memberships'
import type { Lease, RentalProperty, RentalUnit } from '@/core/rentals/leases'
import type { WorkOrder } from '@/core/repairs/workOrders'
import type { SalesRoute } from '@/core/wholesale/reps'

export function aWorkOrder(fields: Partial<WorkOrder> = {}): WorkOrder {
  // Shared by the record and the first entry of its log. Passing another `createdAt` changes the
  // record only, so a test that compares the two must give `log` as well.
  const createdAt = '2024-05-01T08:00:00.000Z'
  return {
    id: 'work-order-1',
    number: '1',
    date: '2024-05-01',
    customerId: 'customer-1',
    customerName: 'سالم',
    device: 'هاتف',
    fault: 'الشاشة مكسورة',
    status: 'received',
    log: [{ status: 'received', at: createdAt }],
    createdAt,
    ...fields,
  }
}

export function aMemberPlan(fields: Partial<MemberPlan> = {}): MemberPlan {
  return { id: 'plan-1', name: 'شهري', kind: 'period', months: 1, price: 100_000, ...fields }
}

/**
 * Fits the plan of `aMemberPlan`: same id, name, length and price. `endOn` is a fixed day and not
 * worked out, so a test that changes `startOn` or `months` has to give it too.
 */
export function aSubscription(fields: Partial<MemberSubscription> = {}): MemberSubscription {
  return {
    id: 'sub-1',
    customerId: 'customer-1',
    customerName: 'سالم',
    planId: 'plan-1',
    planName: 'شهري',
    kind: 'period',
    months: 1,
    startOn: '2024-05-01',
    endOn: '2024-05-31',
    price: 100_000,
    ...fields,
  }
}

/**
 * Falls within the default subscription, whose id it carries.
 */
export function aCheckIn(fields: Partial<MemberCheckIn> = {}): MemberCheckIn {
  return {
    id: 'check-in-1',
    date: '2024-05-07',
    customerId: 'customer-1',
    customerName: 'سالم',
    subId: 'sub-1',
    ...fields,
  }
}

export function aProperty(fields: Partial<RentalProperty> = {}): RentalProperty {
  return { id: 'property-1', name: 'عمارة النصر', kind: 'building', ...fields }
}

/**
 * Lies in the property of `aProperty`, and `aLease` lets this same unit.
 */
export function aRentalUnit(fields: Partial<RentalUnit> = {}): RentalUnit {
  return { id: 'unit-1', propertyId: 'property-1', name: 'شقة 1', kind: 'flat', ...fields }
}

/** Billing and the yearly increase count from its start unless they are given. */
export function aLease(fields: Partial<Lease> = {}): Lease {
  // Read before the record is built because three fields share it: a `startOn` of 2024-03-01 also
  // moves `rentFrom` and `firstBillOn`, while `endOn` stays at 2025-01-09.
  const { startOn = '2024-01-10' } = fields
  return {
    id: 'lease-1',
    unitId: 'unit-1',
    propertyId: 'property-1',
    customerId: 'customer-1',
    customerName: 'سالم',
    startOn,
    endOn: '2025-01-09',
    rent: 1_000_000,
    every: 1,
    rentFrom: startOn,
    firstBillOn: startOn,
    ...fields,
  }
}

export function aPriceList(fields: Partial<PriceList> = {}): PriceList {
  return { id: 'list-1', name: 'جملة', kind: 'group', prices: {}, ...fields }
}

/**
 * Visits the customer whom the work order, subscription, check-in and lease also name. A given
 * `customerIds` replaces this list and does not add to it.
 */
export function aRoute(fields: Partial<SalesRoute> = {}): SalesRoute {
  return { id: 'route-1', name: 'خط الثلاثاء', days: [2], customerIds: ['customer-1'], ...fields }
}
