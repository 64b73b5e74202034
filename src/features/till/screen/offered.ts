/** What the till sells, and whether it may sell now. */
import { isSoldOut, tillItems } from '@/core/catalogue/menu'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { hasModule } from '@/core/trade/modules'
import { getData } from '@/store/state/snapshot'
import { getActingUid } from '@/store/team/capabilities'
import { productsNow } from '@/store/views/kept/products'
import { viewHook } from '@/store/views/view'

const itemsOnce = rememberLast(tillItems)

/** Absent while the catalogue loads. */
export const useTillProducts = viewHook((books): readonly Product[] | undefined => {
  const products = productsNow(books)
  if (!products) return undefined
  const hasMenu = hasModule(books.settings, 'menu')
  return itemsOnce(products, hasMenu ? books.menu : undefined, hasMenu ? books.modifierGroups : undefined)
})

const NONE: ReadonlySet<RecordId> = new Set()

/** The dishes that are out for today. */
export const useSoldOut = viewHook(({ menu = NO_ROWS, settings, today }): ReadonlySet<RecordId> => {
  if (!hasModule(settings, 'menu')) return NONE
  const soldOut = menu.filter((entry) => isSoldOut(entry, today))
  return soldOut.length > 0 ? new Set(soldOut.map(({ id }) => id)) : NONE
})

/** The business sells only within a shift, and the cashier has opened none. */
export function needsShift(): boolean {
  const { settings, shifts } = getData()
  if (!settings?.pos?.requireShift || !shifts) return false
  const uid = getActingUid()
  return !shifts.some(({ openedBy, closedAt }) => openedBy === uid && !closedAt)
}
