import { type PriceList, pricedCount } from '@/core/catalogue/priceLists'

/** How many products have a price of their own on the list. */
export function pricedWords(list: PriceList): string {
  return `الأصناف المسعّرة: ${pricedCount(list)}`
}
