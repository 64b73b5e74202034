/** The guided tours of the screens. */
import { CONTRACTING_TOURS } from './texts/contractingTours'
import { CORE_TOURS } from './texts/coreTours'
import { FOOD_TOURS } from './texts/foodTours'
import { RETAIL_TOURS } from './texts/retailTours'
import { SERVICES_TOURS } from './texts/servicesTours'
import type { Tour, TourStep } from './texts/tour'

/**
 * Where two tables share a key, the later spread wins. TOUR_IDS takes its order from these keys.
 */
const TABLE = {
  ...CONTRACTING_TOURS,
  ...RETAIL_TOURS,
  ...SERVICES_TOURS,
  ...FOOD_TOURS,
  ...CORE_TOURS,
}

export type TourId = keyof typeof TABLE

export const TOURS: Readonly<Record<TourId, Tour>> = TABLE

export const TOUR_IDS = Object.keys(TOURS) as readonly TourId[]

/**
 * A step without `only` is kept on every platform; the rest need an exact match, and the order
 * stays.
 */
export function tourSteps(id: TourId, platform: string): readonly TourStep[] {
  return TOURS[id].steps.filter(({ only }) => !only || only === platform)
}
