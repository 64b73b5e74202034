import { cartItems } from '@/core/food/cartItems'
import { feeItem } from '@/core/food/delivery'
import { rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { computeTotals, type DocumentTotals } from '@/core/sales/totals'
import type { TillCart } from '@/core/till/cart'
import type { MoneyAmount } from '@/core/values/money'
import { getData } from '@/store/state/snapshot'
import { getPosCart, usePosCart } from '@/store/till/carts'
import { useSetting } from '@/store/views/settings'
import { useTillPricing } from '@/store/views/tillPricing'

const totalsOnce = rememberLast((cart: TillCart, decimals?: number, taxRate?: number) =>
  computeTotals(cartItems(cart.lines), cart.discount, decimals, taxRate),
)

export function useTotalsOf(cart: TillCart): DocumentTotals {
  return totalsOnce(cart, useSetting('decimals'), useSetting('defaultTaxRate'))
}

/** What the open sale comes to. */
export function useCartTotals(): DocumentTotals {
  const [cart] = usePosCart()
  return useTotalsOf(cart)
}

export function cartTotalsNow(): DocumentTotals {
  const { settings } = getData()
  return totalsOnce(getPosCart(), settings?.decimals, settings?.defaultTaxRate)
}

/** The open sale at the prices of the customer it is brought to, whom only his phone number may have named. */
export function deliveredCart(customerId: RecordId | undefined): TillCart {
  const cart = getPosCart()
  if (!customerId || customerId === cart.customerId) return cart
  return useTillPricing.read().withCustomer(cart, customerId, cart.customerName)
}

/** What the open sale comes to once it is brought to this customer for this fee. */
export function totalWithFee(fee: MoneyAmount, customerId?: RecordId): MoneyAmount {
  const { settings } = getData()
  const { lines, discount } = deliveredCart(customerId)
  const items = [...cartItems(lines), feeItem(fee)]
  return computeTotals(items, discount, settings?.decimals, settings?.defaultTaxRate).total
}
