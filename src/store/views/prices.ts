/** What the prices of a sale, and the warning about its credit, depend on. */

import { liveLists } from '@/core/catalogue/priceLists'
import { pricerFor, sortPromotions } from '@/core/catalogue/promotions'
import type { RecordId } from '@/core/records/record'
import { hasModule } from '@/core/trade/modules'
import { compareNames } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { owedByCustomer } from '@/core/wholesale/collections'
import { unsettledDocuments } from './kept/invoices'
import { viewHook } from './view'

/** Those that are not archived, by name. */
export const usePriceLists = viewHook(
  ({ priceLists }) => priceLists && liveLists(priceLists).sort((a, b) => compareNames(a.name, b.name)),
)

/** Nothing for a walk-in customer, and while the books load. */
export const useOwedBy = viewHook((books, customerId: RecordId | undefined) =>
  customerId ? (owedByCustomer(unsettledDocuments(books), books.entries).get(customerId) ?? 0) : 0,
)

/** Running, coming, ended: as they stand on that day, today without one. */
export const usePromotions = viewHook(
  ({ promotions, today }, day: IsoDay = today) => promotions && sortPromotions(promotions, day),
)

/** What a product costs today: its sale price, where no promotion runs or the business keeps none. */
export const usePricer = viewHook(({ promotions, styles, settings, today }) =>
  pricerFor(hasModule(settings, 'promotions') ? promotions : undefined, styles, today, settings.decimals),
)
