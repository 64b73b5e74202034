/** Where the tap on a notice leads. Its route comes from outside, so it is taken for nothing but a page of this app. */
import type { Href } from 'expo-router'

import { isOwnLink } from '@/core/pages'
import { nativeTarget } from '@/core/records/nativeTarget'
import type { CapabilitySet } from '@/core/team/capabilities'
import { gateFor } from '@/core/team/routeGates'
import { pathOf } from './syncReminders'

/** Nothing for an outside address, and for a page that is closed to the member. */
export function noticeTarget(route: unknown, can: CapabilitySet): Href | undefined {
  if (typeof route !== 'string' || !isOwnLink(route) || gateFor(pathOf(route), can)) return undefined
  return nativeTarget(route) ?? (route as Href)
}
