/** What the prices of a sale, and the warning about its credit, depend on. */

import type { ProductPack } from '@/core/catalogue/packs'
import { liveLists } from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import { pricerFor, sortPromotions } from '@/core/catalogue/promotions'
import { owedByCustomer } from '@/core/parties/debtors'
import type { CustomerRecord } from '@/core/parties/parties'
import { byId } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import type { RecordId } from '@/core/records/record'
import {
  type CustomerPrice,
  customerPriceLabel,
  unitPriceFor,
  wholesaleMode,
} from '@/core/sales/customerPrices'
import { NO_DISCOUNT } from '@/core/sales/invoice'
import { priceLines, type RecurringInput, scheduleTotal } from '@/core/sales/recurring'
import { computeTotals } from '@/core/sales/totals'
import { hasModule } from '@/core/trade/modules'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { debtors } from './parties'
import { sharedView, viewHook } from './view'

/** Those that are not archived, by name. */
export const usePriceLists = viewHook(({ priceLists }) => priceLists && byName(liveLists(priceLists)))

/** What every customer owes who owes anything. */
export const owedNow = sharedView((books) => owedByCustomer(debtors(books)))

/**
 * What the price lists give one buyer, before any promotion. One who is not stored yet has only a group.
 * `isWholesale` is the sale's own switch; without it his group decides.
 */
export const useCustomerPricing = viewHook(
  (
    { priceLists, settings },
    buyer?: Partial<Pick<CustomerRecord, 'id' | 'group'>>,
    isWholesale?: boolean,
  ) => {
    const { decimals, wholesalePrices } = settings
    const wholesale = wholesaleMode({ wholesalePrices }, isWholesale)
    return {
      priceOf: (product: Product, pack?: ProductPack): CustomerPrice =>
        unitPriceFor(product, buyer, priceLists, { decimals, pack, wholesale }),
      label: customerPriceLabel(buyer, priceLists, wholesale) ?? undefined,
      /** Whether anybody has prices of his own. */
      active: Boolean(wholesale) || liveLists(priceLists).length > 0,
    }
  },
)

type Billed = Pick<RecurringInput, 'id' | 'customerId' | 'lines' | 'taxRate'>

/** What a recurring invoice would come to if it ran today. The row of a lease holds its next rent as it is billed. */
export const useRunTotal = viewHook(({ catalog, customers, priceLists, leases, settings }) => {
  if (!catalog || !customers || !priceLists || !leases) return undefined
  const { decimals, wholesalePrices } = settings
  return (row: Billed): MoneyAmount => {
    if (byId(leases).has(row.id ?? '')) return scheduleTotal(row.lines)
    const items = priceLines(row, { catalog, customers, priceLists }, { decimals, wholesalePrices })
    return computeTotals(items, NO_DISCOUNT, decimals, row.taxRate).total
  }
})

/** Nothing for a walk-in customer, and while the books load. */
export const useOwedBy = viewHook((books, customerId: RecordId | undefined) =>
  customerId ? (owedNow(books).get(customerId) ?? 0) : 0,
)

/** Running, coming, ended: as they stand on that day, today without one. */
export const usePromotions = viewHook(
  ({ promotions, today }, day: IsoDay = today) => promotions && sortPromotions(promotions, day),
)

/** What a product costs today: its sale price, where no promotion runs or the business keeps none. */
const pricerOf = sharedView(({ promotions, styles, settings, today }) =>
  pricerFor(hasModule(settings, 'promotions') ? promotions : undefined, styles, today, settings.decimals),
)

export const usePricer = viewHook(pricerOf)

/** Of one unit, or of one pack. `isWholesale` is the sale's own switch; without it the buyer's group decides. */
type PriceRule = (
  product: Product,
  buyer?: CustomerRecord,
  pack?: ProductPack,
  isWholesale?: boolean,
) => MoneyAmount

/** What a buyer pays at the till today, by his price lists, the wholesale switch and the running promotions. */
export const priceRuleOf = sharedView((books): PriceRule => {
  const { priceLists, settings } = books
  const { decimals, wholesalePrices } = settings
  const pricer = pricerOf(books)
  return (product, buyer, pack, isWholesale) => {
    const wholesale = wholesaleMode({ wholesalePrices }, isWholesale)
    const priceOf = (goods: Product) =>
      unitPriceFor(goods, buyer, priceLists, { decimals, pack, wholesale }).price
    // A running promotion cuts the price of a single piece. A pack keeps its own.
    const { promotion, price } = pricer(product)
    if (pack || !promotion) return priceOf(product)
    // Nobody pays more for being known than a stranger does.
    return Math.min(price, priceOf({ ...product, salePrice: price }))
  }
})
