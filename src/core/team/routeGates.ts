/** Which capabilities each screen asks for. A screen that no gate names is open to everybody. */
import { addressOf, NAMED_PAGES } from '@/core/pages'
import { type CapabilitySet, holds, type Needed } from './capabilities'

export type RouteGate = {
  /** Matched as plain text, not by segments: "/product" also gates "/products". */
  readonly prefix: string
  readonly can: Needed
  /** Heads the page that tells a person that the screen is locked. */
  readonly title: string
}

export const ROUTE_GATES: readonly RouteGate[] = NAMED_PAGES.flatMap(({ path, can, title }) =>
  can === 'everybody' || can === 'inherited' ? [] : [{ prefix: addressOf(path), can, title }],
)

/** The gate that stops this person at a path (given without its query). The longest matching prefix decides. */
export function gateFor(path: string, capabilities: CapabilitySet): RouteGate | undefined {
  let closest: RouteGate | undefined
  for (const gate of ROUTE_GATES) {
    if (gate.prefix.length > (closest?.prefix.length ?? 0) && path.startsWith(gate.prefix)) closest = gate
  }
  return closest && !holds(capabilities, closest.can) ? closest : undefined
}

/** The link itself, unless its page is closed to this person. */
export function hrefFor(link: string | undefined, capabilities: CapabilitySet): string | undefined {
  return link && !gateFor(link.split('?', 1)[0] ?? '', capabilities) ? link : undefined
}
