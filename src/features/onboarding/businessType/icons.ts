/*
 * Gives each trade its icon, as a plain lookup table.
 */
import type { BusinessType } from '@/core/trade/businessTypes'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

/**
 * The full Record makes the compiler refuse a missing trade or an unknown icon name, so a new
 * BusinessType needs its line here too.
 */
export const BUSINESS_TYPE_ICON: Readonly<Record<BusinessType, FlatIconName>> = {
  contracting: 'buildings-2',
  services: 'case-round',
  gym: 'dumbbell-large-minimalistic',
  pharmacy: 'pill',
  grocery: 'cart-large-minimalistic',
  restaurant: 'chef-hat-minimalistic',
  cafe: 'cup-hot',
  bakery: 'donut-bitten',
  clothing: 'tag-price',
  electronics: 'smartphone-2',
  freelance: 'laptop-minimalistic',
  rentals: 'home-smile',
  wholesale: 'delivery',
  retail: 'shop-2',
  personal: 'wallet-money',
}
