/** The ways from one rentals page to another. */
import { type Href, router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import type { Lease } from '@/core/rentals/leases'
import type { RowAction } from '@/ui/rows/rowRecord'

/**
 * Kept apart from openLease so that a link can use the same address without pushing a page.
 */
export const leaseHref = (id: RecordId): Href => ({ pathname: '/lease/[id]', params: { id } })

export const openLease = (id: RecordId) => router.push(leaseHref(id))

/** With its form of renewal open. */
export const openRenewal = (id: RecordId) =>
  router.push({ pathname: '/lease/[id]', params: { id, renew: '1' } })

/**
 * Without a unit the params are an empty object, so the page gets no unit key at all.
 */
export const openNewLease = (unit?: RecordId) =>
  router.push({ pathname: '/lease/new', params: unit ? { unit } : {} })

export const openProperty = (id: RecordId) => router.push({ pathname: '/property/[id]', params: { id } })

/**
 * The word 'new' goes where a record's id would, so the property page has to tell the two apart.
 */
export const openNewProperty = () => openProperty('new')

export const openTenant = (id: RecordId) => router.push({ pathname: '/customer/[id]', params: { id } })

/**
 * Needs no more of a lease than its customerId, which is the id that the customer page opens with.
 */
export function tenantAction({ customerId }: Pick<Lease, 'customerId'>): RowAction {
  return {
    key: 'tenant',
    label: 'حساب المستأجر',
    short: 'حسابه',
    icon: 'user-rounded',
    tone: 'neutral',
    onPress: () => openTenant(customerId),
  }
}
