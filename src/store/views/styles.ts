/** The styles of a business that sells by size and colour. */

import { lowVariants, styleTotals } from '@/core/catalogue/styleStock'
import { byId } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import type { RecordId } from '@/core/records/record'
import { variantSales } from '@/core/reports/variantSales'
import { addDays } from '@/core/values/days'
import { productsNow } from './kept/products'
import { viewHook } from './view'

/** By name. */
export const useStyles = viewHook(({ styles }) => styles && byName(styles))

export const useStyle = viewHook(({ styles }, id: RecordId | undefined) => {
  if (!id) return null
  return styles && (byId(styles).get(id) ?? null)
})

/** Each style with what is there of it, by name. */
export const useStyleStock = viewHook((books) => {
  const products = productsNow(books)
  if (!products || !books.styles) return undefined
  return byName(books.styles).map((style) => ({ style, figures: styleTotals(style, products) }))
})

/** The sizes and colours of all styles that run out, the emptiest first. */
export const useLowVariants = viewHook((books) => lowVariants(books.styles, productsNow(books)))

/** What sold in so many days up to today: of one style, or of all. Absent while that loads. */
export const useVariantSales = viewHook((books, days: number, styleId?: RecordId) => {
  const { invoices, styles, stockMoves, today } = books
  const catalog = productsNow(books)
  if (!invoices || !styles || !stockMoves || !catalog) return undefined
  return variantSales({
    invoices,
    styles,
    stockMoves,
    catalog,
    from: addDays(today, 1 - days),
    to: today,
    styleId,
  })
})
