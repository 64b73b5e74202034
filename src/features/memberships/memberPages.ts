/*
 * Pushes the membership pages onto the navigation stack, so that going back returns to the page
 * the press came from.
 */
import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'

export const openDoor = () => router.push('/checkin')

export const openSubscriptions = () => router.push('/subscriptions')

export const openPlans = () => router.push('/subscriptions/plans')

/** For a member who is known, the form starts with him. */
export function openNewSubscription(customer?: RecordId): void {
  // A known customer travels as a parameter of the route; without one the plain path is pushed.
  router.push(customer ? { pathname: '/subscriptions/new', params: { customer } } : '/subscriptions/new')
}

export function openMember(id: RecordId): void {
  router.push({ pathname: '/customer/[id]', params: { id } })
}
