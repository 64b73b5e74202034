/** What a guided tour of a screen says, and of which parts of it. */
import type { ModuleId } from '@/core/trade/modules'

export type TourStep = {
  /** The `TourAnchor` that it points at: the area, a full stop and the place. */
  readonly anchor: string
  readonly title: string
  readonly body: string
  /** It is shown on this platform alone. The phone app and its browser build are "native". */
  readonly only?: string
}

export type Tour = {
  /** A business without this module has no such tour. */
  readonly module?: ModuleId
  readonly steps: readonly TourStep[]
}

type Told = Readonly<Record<string, readonly [title: string, body: string]>>

/** The steps in their order, each under the name of its place in the area. */
export function tourOf(area: string, told: Told, module?: ModuleId): Tour {
  const steps = Object.entries(told).map(([place, [title, body]]) => ({
    anchor: `${area}.${place}`,
    title,
    body,
  }))
  return { module, steps }
}
