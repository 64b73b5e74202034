/** Sales reps and their routes: who drives to which customers, on which days of the week. */

import { groupKey } from '@/core/catalogue/priceLists'
import { perList, type Rows } from '@/core/records/lists'
import { inOrderOfNames } from '@/core/records/names'
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import type { ShopMembership } from '@/core/team/membership'
import { type IsoDay, WEEKDAYS_AR, weekdayOf } from '@/core/values/days'
import { isWholeBetween } from '@/core/values/numbers'

export type SalesRoute = StoredRecord & {
  readonly name: string
  /** Weekdays, Sunday being 0; sorted and without repeats. */
  readonly days: readonly number[]
  /** The stops, in the order of the visits. */
  readonly customerIds: readonly RecordId[]
  readonly repUid?: string
  readonly repName?: string
  readonly note?: string
  /** A retired route counts nowhere. */
  readonly archived?: boolean
}

export type SalesRep = { readonly uid: string; readonly name: string }

/** The weekdays as screens list them: the week starts on Saturday. */
export const WEEK_ORDER = [6, 0, 1, 2, 3, 4, 5] as const

export const ROUTE_NAME_MAX = 40

export const REP_JOB_LABEL = 'مندوب مبيعات'

export function daysWords(days?: readonly number[]): string {
  const given = new Set(days)
  const names = WEEK_ORDER.filter((day) => given.has(day)).map((day) => WEEKDAYS_AR[day])
  if (names.length === WEEK_ORDER.length) return 'كل يوم'

  const last = names.pop()
  if (!last) return 'بدون أيام'
  return names.length > 0 ? `${names.join('، ')} و${last}` : last
}

export function liveRoutes(routes: Rows<SalesRoute>): SalesRoute[] {
  return (routes ?? []).filter(({ archived }) => !archived)
}

/** The routes that run on a day: all of them, or those of one rep. */
export function routesOn(routes: Rows<SalesRoute>, day: IsoDay, repUid?: string): SalesRoute[] {
  const weekday = weekdayOf(day)
  return liveRoutes(routes).filter(
    (route) => route.days.includes(weekday) && (!repUid || route.repUid === repUid),
  )
}

const routesByCustomer = perList((routes: readonly SalesRoute[]) => {
  const index = new Map<RecordId, readonly SalesRoute[]>()
  for (const route of liveRoutes(routes)) {
    for (const id of new Set(route.customerIds)) index.set(id, [...(index.get(id) ?? []), route])
  }
  return index
})

export function routesOfCustomer(
  routes: Rows<SalesRoute>,
  customerId: RecordId | undefined,
): readonly SalesRoute[] {
  return (customerId && routesByCustomer(routes).get(customerId)) || []
}

export function routeProblem(
  input: Pick<SalesRoute, 'name' | 'days'> & { readonly id?: RecordId },
  routes: Rows<SalesRoute>,
): string | null {
  const name = cleanText(input.name)
  if (!name) return 'اكتب اسم الخط، مثل «خط الثلاثاء».'
  if (name.length > ROUTE_NAME_MAX) return 'اسم الخط طويل. اختصره.'
  if (input.days.length === 0) return 'اختر يومًا واحدًا على الأقل.'
  if (input.days.some((day) => !isWholeBetween(day, 0, 6))) return 'اليوم غير صحيح.'

  const key = groupKey(name)
  const namesake = liveRoutes(routes).find((route) => route.id !== input.id && groupKey(route.name) === key)
  return namesake ? `يوجد خط باسم «${namesake.name}».` : null
}

/** The name of each rep by his user id: the given reps, then whoever else drives a live route. */
export function repNames(
  reps: Rows<Pick<ShopMembership, 'uid' | 'name'>>,
  routes: Rows<SalesRoute>,
): Map<string, string> {
  const drivers = liveRoutes(routes).map(({ repUid, repName }) => ({ uid: repUid, name: repName }))
  const names = new Map<string, string>()
  for (const { uid, name } of [...(reps ?? []), ...drivers]) {
    if (uid && !names.has(uid)) names.set(uid, cleanText(name) ?? 'مندوب')
  }
  return names
}

export function repsOf(
  members: Rows<Pick<ShopMembership, 'uid' | 'name' | 'job'>>,
  routes: Rows<SalesRoute>,
): SalesRep[] {
  const hiredAsReps = members?.filter(({ job }) => job === 'rep')
  const reps = Array.from(repNames(hiredAsReps, routes), ([uid, name]) => ({ uid, name }))
  return reps.sort(inOrderOfNames)
}
