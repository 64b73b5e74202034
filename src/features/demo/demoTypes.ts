/** The businesses that can be tried. It stays free of their kits, which are not part of every build. */
import type { BusinessType } from '@/core/trade/businessTypes'

export const DEMO_TYPES = [
  'gym',
  'rentals',
  'wholesale',
  'pharmacy',
  'restaurant',
  'contracting',
  'services',
  'freelance',
  'retail',
  'grocery',
  'electronics',
  'clothing',
  'cafe',
  'bakery',
  'personal',
] as const satisfies readonly BusinessType[]

export type DemoType = (typeof DEMO_TYPES)[number]

export function isDemoType(value: unknown): value is DemoType {
  return DEMO_TYPES.some((type) => type === value)
}
