/*
 * Checks which price a customer gets for a product, and how the form of that price is labelled.
 * One product carries a sale price, a wholesale price and a carton price, and each case lays a
 * special list, a group list or a pack over them. Prices are in thousandths, so 10,000 is ten
 * units of money.
 */
import type { PriceList } from '@/core/catalogue/priceLists'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { customerPriceLabel, listUnitPrice, unitPriceFor, wholesaleMode } from './customerPrices'

const carton = { unit: 'كرتونة', per: 12 }
/**
 * Cheaper than twelve pieces, at 120,000 by the sale price and 102,000 by the wholesale price, so
 * the result shows which one was used.
 */
const packs = [{ ...carton, price: 100_000 }]
const product = aProduct({ id: 'rice', salePrice: 10_000, wholesalePrice: 8_500, packs })
const wholesaler = aCustomer({ group: 'جملة' })
const specialList = (fields?: Partial<PriceList>) =>
  aPriceList({ id: 'special', kind: 'customer', customerId: wholesaler.id, ...fields })
const byUnit = (price: number) => ({ prices: { rice: price } })
const byCarton = (price: number) => ({ packPrices: { rice: { كرتونة: price } } })

// A pack price on any list goes before a unit price: the group's 105,000 beats the special 7,000 ×
// 12 = 84,000. A unit price on a list still beats the carton's own price, giving 9,000 × 12 =
// 108,000. The carton's own price holds only for twelve, so one of twenty costs 20 × 10,000. A
// rule of 12.55 % gives 8,745, which two decimals round to 8,750.
describe('unitPriceFor', () => {
  it.each([
    {
      wins: 'a special price',
      special: byUnit(7_000),
      group: byUnit(9_000),
      price: 7_000,
      source: 'special',
    },
    {
      wins: 'the group, as 0 is no price',
      special: byUnit(0),
      group: byUnit(9_000),
      price: 9_000,
      source: 'group',
    },
    {
      wins: 'the wholesale price over the rule',
      group: { pctOff: 10 },
      wholesale: 'auto' as const,
      price: 8_500,
      source: 'wholesale',
    },
    {
      wins: "a carton's own price over twelve dearer pieces",
      pack: carton,
      wholesale: 'auto' as const,
      price: 100_000,
      source: 'wholesale',
    },
    { wins: 'the rule, with wholesale off', group: { pctOff: 12.55 }, price: 8_750, source: 'rule' },
    {
      wins: 'the sale price over a retired list',
      group: { ...byUnit(1), archived: true },
      price: 10_000,
      source: 'base',
    },
    { wins: "a pack's own price", pack: carton, price: 100_000, source: 'base' },
    {
      wins: 'the sale price of all twenty in a carton from before it held twelve',
      pack: { ...carton, per: 20 },
      price: 200_000,
      source: 'base',
    },
    {
      wins: 'that of the twenty also where the list prices the carton of today',
      pack: { ...carton, per: 20 },
      group: byCarton(105_000),
      price: 200_000,
      source: 'base',
    },
    {
      wins: 'the unit price of the list, twelve times',
      pack: carton,
      group: byUnit(9_000),
      price: 108_000,
      source: 'group',
    },
    {
      wins: "the group's pack price over a special unit price",
      pack: carton,
      special: byUnit(7_000),
      group: byCarton(105_000),
      price: 105_000,
      source: 'group',
    },
    {
      wins: 'a special pack price',
      pack: carton,
      special: byCarton(95_000),
      group: byCarton(105_000),
      price: 95_000,
      source: 'special',
    },
    {
      wins: "the rule on the pack's own price",
      pack: carton,
      group: { pctOff: 10 },
      price: 90_000,
      source: 'rule',
    },
  ])('takes $wins', ({ special, group, pack, wholesale, price, source }) => {
    // A case without `special` or `group` still gets both lists, but with no prices set on them,
    // which must count as having none.
    const lists = [specialList(special), aPriceList(group)]
    expect(unitPriceFor(product, wholesaler, lists, { decimals: 2, pack, wholesale })).toMatchObject({
      price,
      source,
    })
  })

  // A retailer gets the wholesale list only when the setting is on and the switch is turned on by
  // hand. Left undefined, the switch keeps him at the 9,500 of his own group. Price and label are
  // checked together, so that they cannot tell different stories.
  it.each([
    { setting: true, flag: true, price: 8_000, label: 'سعر الجملة' },
    { setting: true, flag: undefined, price: 9_500, label: 'سعر التجزئة' },
    { setting: true, flag: false, price: 9_500, label: 'سعر التجزئة' },
    { setting: false, flag: true, price: 9_500, label: 'سعر التجزئة' },
  ])(
    'prices a retailer with the setting $setting and the switch $flag',
    ({ setting, flag, price, label }) => {
      const lists = [aPriceList(byUnit(8_000)), aPriceList({ id: 'retail', name: 'تجزئة', ...byUnit(9_500) })]
      const retailer = aCustomer({ group: 'تجزئة' })
      const wholesale = wholesaleMode({ wholesalePrices: setting }, flag)
      expect(unitPriceFor(product, retailer, lists, { wholesale }).price).toBe(price)
      expect(customerPriceLabel(retailer, lists, wholesale)).toBe(label)
    },
  )
})

// A special list is mentioned even while it prices nothing yet. Without any list and without
// wholesale there is nothing to tell, hence null.
it('mentions special prices, and says nothing of plain ones', () => {
  expect(customerPriceLabel(wholesaler, [specialList()])).toBe('سعر البيع، وأسعار خاصة')
  expect(customerPriceLabel(wholesaler, [specialList()], 'auto')).toBe('سعر الجملة، وأسعار خاصة')
  expect(customerPriceLabel(wholesaler, [])).toBeNull()
})

// A price set on the list wins over its percentage, so 9,500 stays although the rule would give
// 9,000. `ruled` tells the two apart, and a list with neither answers null, not 0.
it("tells a list's own price from one by its rule", () => {
  const onList = (fields: Partial<PriceList>) => listUnitPrice(aPriceList(fields), product, 3)
  expect(onList({ ...byUnit(9_500), pctOff: 10 })).toEqual({ price: 9_500, ruled: false })
  expect(onList({ pctOff: 10 })).toEqual({ price: 9_000, ruled: true })
  expect(onList({})).toBeNull()
})
