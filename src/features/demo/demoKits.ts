/** Which kit writes the books of each type of business. */
import type { DemoKit, FoodSeed, LoadYear } from './demoSeed'
import type { DemoType } from './demoTypes'
import { clothingDemo } from './kits/clothing'
import { contractingDemo } from './kits/contracting/contracting'
import { electronicsDemo } from './kits/electronics'
import { bakeryDemo } from './kits/food/bakery'
import { cafeDemo } from './kits/food/cafe'
import { restaurantDemo } from './kits/food/restaurant'
import { freelanceDemo } from './kits/freelance'
import { groceryDemo } from './kits/grocery'
import { gymDemo } from './kits/gym'
import { personalDemo } from './kits/personal'
import { pharmacyDemo } from './kits/pharmacy'
import { rentalsDemo } from './kits/rentals'
import { retailDemo } from './kits/retail'
import { servicesDemo } from './kits/services'
import { wholesaleDemo } from './kits/wholesale/wholesale'

/** Those who cook and serve. Their kits bring open orders, too. */
export const FOOD_KITS: { readonly [Type in DemoType]?: DemoKit<FoodSeed> } = {
  bakery: bakeryDemo,
  cafe: cafeDemo,
  restaurant: restaurantDemo,
}

/**
 * A type belongs in one table only: the controller looks into `FOOD_KITS` first and would never
 * reach a second entry here. The keys are optional, so the compiler does not complain of a type
 * without a kit; such a demo shows the base ledger.
 */
export const DEMO_KITS: { readonly [Type in DemoType]?: DemoKit } = {
  clothing: clothingDemo,
  contracting: contractingDemo,
  electronics: electronicsDemo,
  freelance: freelanceDemo,
  grocery: groceryDemo,
  gym: gymDemo,
  personal: personalDemo,
  pharmacy: pharmacyDemo,
  rentals: rentalsDemo,
  retail: retailDemo,
  services: servicesDemo,
  wholesale: wholesaleDemo,
}

/** Fetched only when somebody measures with it. */
export async function loadYear(): Promise<LoadYear> {
  // The import runs on the call, not when this module loads. If it fails, the promise rejects, and
  // `startLoadDemo`, which waits for it before it touches the store, leaves the books as they
  // were.
  const { cafeYear } = await import('./cafeYear/cafeYear')
  return cafeYear()
}
