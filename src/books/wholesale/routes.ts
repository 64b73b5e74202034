/** The routes of the sales reps: which customers are visited, in which order, on which days and by whom. */
import { wholeList } from '@/books/frame/arrival'
import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { byId } from '@/core/records/lists'
import { cleanName, cleanText, newId, type RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { routeProblem, type SalesRep, type SalesRoute } from '@/core/wholesale/reps'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

type Stops = SalesRoute['customerIds']

type RouteInput = Pick<SalesRoute, 'name' | 'days'> & {
  /** Of the route that is edited. */
  readonly id?: RecordId
  readonly customerIds?: Stops
  /** Null takes the route from its rep; absent, he keeps it. */
  readonly rep?: SalesRep | null
  /** Blank removes it; absent, it stays. */
  readonly note?: string
}

const NO_SUCH_ROUTE = 'هذا الخط غير موجود.'

export function saveRoute({ id, customerIds, rep, note, ...input }: RouteInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const days = [...new Set(input.days)].sort((a, b) => a - b)
    refuseIf(routeProblem({ id, name: input.name, days }, getData().routes))
    const stored = id ? storedRoute(id) : undefined
    const route: SalesRoute = {
      ...stored,
      id: id ?? newId(),
      name: cleanName(input.name),
      days,
      customerIds: customerIds ? knownStops(customerIds) : (stored?.customerIds ?? []),
      createdAt: stored?.createdAt ?? isoTime(),
      ...(rep !== undefined && { repUid: rep?.uid, repName: cleanText(rep?.name) }),
      ...(note !== undefined && { note: cleanText(note) }),
    }
    await writeRoute(route, stored)
    return route.id
  })
}

export function addToRoute(routeId: RecordId, customerIds: Stops): Promise<void> {
  return changeStops(routeId, (stops) => [...stops, ...customerIds])
}

export function removeFromRoute(routeId: RecordId, customerIds: Stops): Promise<void> {
  return changeStops(routeId, (stops) => stops.filter((id) => !customerIds.includes(id)))
}

/** Changes places with the stop so many places further on, or back where `step` is below zero. */
export function moveStop(routeId: RecordId, customerId: RecordId, step: number): Promise<void> {
  return changeStops(routeId, (stops) => {
    const place = stops.indexOf(customerId)
    const other = stops[place + step]
    if (place < 0 || !other) return stops
    const swapped = [...stops]
    swapped[place] = other
    swapped[place + step] = customerId
    return swapped
  })
}

/** The customers, their documents and the vans stay as they are. */
export function deleteRoute(routeId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const route = storedRow('routes', routeId)
    if (route) await together((writes) => deleteWithTrail(writes, 'routes', route))
  })
}

function changeStops(routeId: RecordId, change: (stops: Stops) => Stops): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const stored = storedRoute(routeId)
    const stops = knownStops(stored.customerIds)
    const changed = change(stops)
    if (changed !== stops) await writeRoute({ ...stored, customerIds: knownStops(changed) }, stored)
  })
}

function storedRoute(id: RecordId): SalesRoute {
  const route = storedRow('routes', id)
  if (!route) throw new LedgerRefusal(NO_SUCH_ROUTE)
  return route
}

/** Each once, and none who is no customer any more. While the customers load, nobody can tell. */
function knownStops(customerIds: Stops): Stops {
  const customers = wholeList('customers')
  return [...new Set(customerIds)].filter((id) => !customers || byId(customers).has(id))
}

/** Somebody may be renaming the route while another puts its stops in order. */
function writeRoute(route: SalesRoute, stored: SalesRoute | undefined): Promise<void> {
  return together((writes) => putEdited(writes, 'routes', route, stored))
}
