/*
 * Checks which price a sale takes when several lists could give one, and where the list's screen
 * says it came from. The first test asks for the price on a list as it stands, then pays again
 * with the product's own price set to 0 to see what lies beneath it. The second does the same for
 * a carton, whose own price must go along with the unit's.
 */
import { buyerOn, type PriceList } from '@/core/catalogue/priceLists'
import { paidOn, unitPriceFor } from '@/core/sales/customerPrices'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { priceOrigin, withUnitPrice } from './listPrices'

const half = aPriceList({
  id: 'half',
  name: 'نصف جملة',
  prices: { rice: 9_000, oil: 8_000 },
  packPrices: { rice: { كرتونة: 100_000 } },
})
const cut = aPriceList({ id: 'cut', name: 'مقاهي', pctOff: 10 })
const his = aPriceList({ id: 'his', kind: 'customer', customerId: 'customer-1', prices: { oil: 5_000 } })
const toCome = { ...his, id: '', customerId: 'other', prices: {} }
const lists = [half, cut, his]
/**
 * The group is spelled unlike the name of the list, yet one case below expects that list's price
 * for him.
 */
const customers = [aCustomer({ group: 'نص جمله' }), aCustomer({ id: 'other' })]
const carton = { unit: 'كرتونة', per: 12 }

it.each([
  {
    shown: 'a price of its own',
    list: half,
    product: 'rice',
    price: 9_000,
    ifEmpty: 10_000,
    origin: undefined,
  },
  {
    shown: "the list's percent",
    list: cut,
    product: 'rice',
    price: 9_000,
    ifEmpty: 9_000,
    origin: 'حسب النسبة',
  },
  {
    shown: "the price of the customer's group",
    list: his,
    product: 'rice',
    price: 9_000,
    ifEmpty: 9_000,
    origin: 'سعر نصف الجملة',
  },
  {
    shown: 'a price for him alone',
    list: his,
    product: 'oil',
    price: 5_000,
    ifEmpty: 8_000,
    origin: undefined,
  },
  {
    shown: 'the sale price on a list to come',
    list: toCome,
    product: 'oil',
    price: 10_000,
    ifEmpty: 10_000,
    origin: 'سعر البيع',
  },
])('shows $shown, and what the sale would take without it', ({ list, product, price, ifEmpty, origin }) => {
  // Ten percent off 10,000 is 9,000, the same as the first list's own price for rice, so only the
  // origin tells these cases apart.
  const goods = aProduct({ id: product, salePrice: 10_000 })
  const offer = unitPriceFor(goods, buyerOn(list, customers), lists)
  expect([offer.price, priceOrigin(offer, list)]).toEqual([price, origin])
  expect(paidOn(withUnitPrice(list, product, 0), goods, { priceLists: lists, customers })).toBe(ifEmpty)
})

it('leaves out the pack prices, so that a pack follows its unit', () => {
  const rice = aProduct({ id: 'rice', salePrice: 10_000 })
  const cartonOn = (list: PriceList) => paidOn(list, rice, { priceLists: lists, customers }, carton)
  const priced = (price: number) => cartonOn(withUnitPrice(half, 'rice', price))
  // With its pack price the carton costs 100,000. Without it, 12 units follow the sale price, 12 ×
  // 10,000, or the typed one, 12 × 9,000.
  expect([cartonOn(half), priced(0), priced(9_000)]).toEqual([100_000, 120_000, 108_000])
})
