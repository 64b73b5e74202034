import { cartItems } from '@/core/food/cartItems'
import { feeItem } from '@/core/food/delivery'
import { rememberLast } from '@/core/records/lists'
import { computeTotals, type DocumentTotals } from '@/core/sales/totals'
import type { TillCart } from '@/core/till/cart'
import type { MoneyAmount } from '@/core/values/money'
import { getData } from '@/store/state/snapshot'
import { getPosCart, usePosCart } from '@/store/till/carts'
import { useSetting } from '@/store/views/settings'

const totalsOnce = rememberLast((cart: TillCart, decimals?: number, taxRate?: number) =>
  computeTotals(cartItems(cart.lines), cart.discount, decimals, taxRate),
)

/** What the open sale comes to. */
export function useCartTotals(): DocumentTotals {
  const [cart] = usePosCart()
  return totalsOnce(cart, useSetting('decimals'), useSetting('defaultTaxRate'))
}

export function cartTotalsNow(): DocumentTotals {
  const { settings } = getData()
  return totalsOnce(getPosCart(), settings?.decimals, settings?.defaultTaxRate)
}

/** What the open sale comes to once it is brought for this fee. */
export function totalWithFee(fee: MoneyAmount): MoneyAmount {
  const { settings } = getData()
  const { lines, discount } = getPosCart()
  const items = [...cartItems(lines), feeItem(fee)]
  return computeTotals(items, discount, settings?.decimals, settings?.defaultTaxRate).total
}
