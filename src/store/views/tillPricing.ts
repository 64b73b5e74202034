/** A customer's own prices at the till, whose cart is priced anew when he is named or the sale turns wholesale. */
import type { PackSize } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { buysWholesale, movedSwitch, wholesaleMode } from '@/core/sales/customerPrices'
import type { CartLine, TillCart } from '@/core/till/cart'
import { type CartDish, repriceLines } from '@/core/till/cartLines'
import type { MoneyAmount } from '@/core/values/money'
import { creditLine } from '@/core/wholesale/collections'
import { productsNow } from './kept/products'
import { useCustomersInCredit } from './parties'
import { priceRuleOf, useOwedBy } from './prices'
import { viewHook } from './view'

/** Below zero where he has money with the business. */
function balanceOf(customerId: RecordId | undefined): MoneyAmount {
  const inCredit = useCustomersInCredit.read()?.find((account) => account.customerId === customerId)
  return inCredit?.remaining ?? useOwedBy.read(customerId)
}

export const useTillPricing = viewHook((books) => {
  const { customers, settings } = books
  const products = productsNow(books)
  const priceOf = priceRuleOf(books)
  const customerOf = (id: RecordId | undefined) => byId(customers).get(id ?? '')

  const priceFor = (
    product: Product,
    customerId?: RecordId,
    pack?: PackSize,
    wholesale?: boolean,
  ): MoneyAmount => priceOf(product, customerOf(customerId), pack, wholesale)

  /** A dish without options follows its buyer's prices whenever he is named, so it starts at them where he is already. */
  const dishFor = (
    dish: CartDish,
    { customerId, wholesale }: Pick<TillCart, 'customerId' | 'wholesale'>,
  ): CartDish => {
    const product = dish.options?.length ? undefined : byId(products).get(dish.productId ?? '')
    return product ? { ...dish, unitPrice: priceFor(product, customerId, undefined, wholesale) } : dish
  }

  /** What the line would cost had nobody changed its price; nothing for goods that are in no catalogue. */
  const fullPrice = ({ productId, pack }: CartLine, { customerId, wholesale }: TillCart) => {
    const product = productId === undefined ? undefined : byId(products).get(productId)
    return product && priceFor(product, customerId, pack, wholesale)
  }

  const repriced = (cart: TillCart): TillCart => ({
    ...cart,
    lines: repriceLines(cart.lines, (productId, pack) => {
      const product = byId(products).get(productId)
      return product && priceFor(product, cart.customerId, pack, cart.wholesale)
    }),
  })

  const withWholesale = (cart: TillCart, wholesale?: boolean) => repriced({ ...cart, wholesale })

  return {
    priceFor,
    dishFor,
    fullPrice,
    wholesaleOn: Boolean(settings.wholesalePrices),
    withCustomer: (cart: TillCart, customerId?: RecordId, customerName?: string) =>
      repriced({ ...cart, customerId, customerName }),
    withWholesale,
    /** By the cart's own switch, or else by its customer's group. */
    isWholesale: ({ customerId, wholesale }: TillCart) =>
      buysWholesale(customerOf(customerId), wholesaleMode(settings, wholesale)),
    /** The cashier moves the switch. */
    withSwitch: (cart: TillCart, isOn: boolean) =>
      withWholesale(cart, movedSwitch(customerOf(cart.customerId), isOn)),
    /** The warning that is due if his debt grew by this amount. Only here are debts added up, and not at each scan. */
    creditNoteFor: (
      customerId: RecordId | undefined,
      amount: MoneyAmount,
      format: (sum: MoneyAmount) => string,
    ) => creditLine(customerOf(customerId), balanceOf(customerId) + amount, format) ?? undefined,
  }
})
