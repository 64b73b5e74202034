/*
 * Checks which price wins when a cart is priced anew for a customer, a promotion or the wholesale
 * switch. A test opens a business with its price lists, takes the functions from
 * `useTillPricing.read()`, passes a cart through them and compares the unit prices of the lines.
 * The carts are plain values: each step returns a new one, so a test can branch from an earlier
 * cart.
 */
import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { EMPTY_CART } from '@/core/till/cart'
import { addFree, addPack, addProduct } from '@/core/till/cartLines'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'

import { useTillPricing } from './tillPricing'

const box = { unit: 'علبة', per: 12, price: 30_000 }
const shirt = aProduct({ salePrice: 3_000, wholesalePrice: 2_000, packs: [box] })

it('prices the lines of a cart for whoever buys, and leaves what has no catalogue price', async () => {
  const today = isoDay()
  // The list reaches the customer through its name, which equals his group. The key `product` and
  // the id `customer-1` are the ones the fixtures give by default.
  await openTestBusiness({
    settings: { businessType: 'clothing', wholesalePrices: true },
    catalog: [shirt],
    customers: [aCustomer({ group: 'نصف جملة', creditLimit: 5_000 })],
    priceLists: [{ id: 'half', name: 'نصف جملة', kind: 'group', prices: { product: 2_500 } }],
    promotions: [aPromotion({ from: today, to: today, pct: 10 })],
    invoices: [anInvoice({ customerId: 'customer-1', total: 4_000 })],
  })

  const { priceFor, withCustomer, withWholesale, creditNoteFor } = useTillPricing.read()
  const pricesOf = ({ lines }: typeof EMPTY_CART) => lines.map(({ unitPrice }) => unitPrice)

  const single = addProduct([], shirt, 1, priceFor(shirt)).lines
  const packed = addPack(single, shirt, box, 1, priceFor(shirt, undefined, box)).lines
  const cart = { ...EMPTY_CART, lines: addFree(packed, 'كيس', 250).lines }
  // The promotion takes a tenth off the single shirt, 3000 to 2700, but the box keeps its own
  // price.
  expect(pricesOf(cart)).toEqual([2_700, 30_000, 250])

  const his = withCustomer(cart, 'customer-1', 'سالم')
  expect([his.customerName, pricesOf(his)]).toEqual(['سالم', [2_500, 30_000, 250]])
  // The box has no wholesale price of its own and costs 12 × 2000 = 24000. The bag is in no
  // catalogue, so its 250 stays whoever buys.
  expect(pricesOf(withWholesale(cart, true))).toEqual([2_000, 24_000, 250])
  expect(pricesOf(withCustomer(his))).toEqual([2_700, 30_000, 250])

  // He owes 4000 of a limit of 5000. Another 1000 just reaches the limit and gives no warning;
  // 2000 makes 6000 and does.
  expect(creditNoteFor('customer-1', 1_000, String)).toBeUndefined()
  expect(creditNoteFor('customer-1', 2_000, String)).toContain('6000')
})

// A fixed price and the promotion compete, and the lower one wins: 4000 stays below 5000, while
// 12000 gives way to it. A percentage list works together with the promotion instead: 10000
// halved, less a tenth, is 4500.
it.each([
  { who: 'a stranger', before: 10_000, during: 5_000 },
  { who: 'a wholesale customer', id: 'dealer', before: 8_000, during: 5_000 },
  { who: 'one with a low price of his own', id: 'friend', before: 4_000, during: 4_000 },
  { who: 'one with a high price of his own', id: 'far', before: 12_000, during: 5_000 },
  { who: 'one whose list takes a percentage off', id: 'builder', before: 9_000, during: 4_500 },
])('asks $before of $who, and $during at half price', async ({ id, before, during }) => {
  const today = isoDay()
  const goods = aProduct({ salePrice: 10_000, wholesalePrice: 8_000 })
  // The parameter's name is also the key in `prices`, and has to match the product's id.
  const ownPrice = (customerId: string, product: number) =>
    aPriceList({ id: customerId, kind: 'customer', customerId, prices: { product } })
  await openTestBusiness({
    settings: { businessType: 'clothing', wholesalePrices: true },
    catalog: [goods],
    customers: [
      aCustomer({ id: 'dealer', group: 'جملة' }),
      aCustomer({ id: 'friend' }),
      aCustomer({ id: 'far' }),
      aCustomer({ id: 'builder', group: 'مقاولون' }),
    ],
    priceLists: [
      ownPrice('friend', 4_000),
      ownPrice('far', 12_000),
      aPriceList({ name: 'مقاولون', pctOff: 10 }),
    ],
  })
  const cart = { ...EMPTY_CART, lines: addProduct([], goods, 1, goods.salePrice).lines }
  // Read anew at each call, since the functions keep to the books they were made from and would
  // miss the promotion seeded later.
  const asked = () => useTillPricing.read().withCustomer(cart, id).lines[0]?.unitPrice
  expect(asked()).toBe(before)
  await seed({ promotions: [aPromotion({ from: today, to: today, pct: 50 })] })
  expect(asked()).toBe(during)
})

it("has the switch follow the customer's group until the cashier moves it against that", async () => {
  await openTestBusiness({
    settings: { wholesalePrices: true },
    catalog: [shirt],
    customers: [aCustomer({ id: 'dealer', group: 'جمله' }), aCustomer({ id: 'other' })],
  })
  const { priceFor, withCustomer, withSwitch, isWholesale } = useTillPricing.read()
  const cart = { ...EMPTY_CART, lines: addProduct([], shirt, 1, priceFor(shirt)).lines }
  const seen = (now: typeof EMPTY_CART) => [isWholesale(now), now.lines[0]?.unitPrice]

  const dealer = withCustomer(cart, 'dealer')
  expect(seen(dealer)).toEqual([true, 2_000])
  const off = withSwitch(dealer, false)
  expect(seen(off)).toEqual([false, 3_000])
  // Switching back on agrees with the dealer's group, so the cart keeps no choice of its own and
  // the next customer's group decides. In the line below, the switch went against a cart without a
  // customer, so that choice outlasts the naming of one.
  expect(seen(withCustomer(withSwitch(off, true), 'other'))).toEqual([false, 3_000])
  expect(seen(withCustomer(withSwitch(cart, true), 'other'))).toEqual([true, 2_000])
})
