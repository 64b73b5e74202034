import type { BusinessType } from '@/core/trade/businessTypes'

/** A short film that shows how the app serves one trade, or something that every business does. */
export type Walkthrough = {
  /** Lower-case letters, digits and hyphens. The device's marks and the files are named by it. */
  readonly id: string
  /** Whose own film it is. One for "all" is nobody's own. */
  readonly businessTypes: 'all' | readonly BusinessType[]
  readonly title: string
  readonly blurb: string
  readonly seconds: number
  /** Part of the addresses, so that a changed file gets a new one. */
  readonly version: number
  /** False for one that the service has withdrawn: it is neither listed nor played. */
  readonly available: boolean
  /** Width by height, of the film and of its poster. */
  readonly aspect: number
  readonly posterAspect: number
  /** The names of its files, or whole addresses, where they are not named by the id. */
  readonly file?: string
  readonly poster?: string
}

/** Of a tall phone. */
export const DEFAULT_ASPECTS = { aspect: 0.3964757709251101, posterAspect: 0.46094750320102434 } as const
