/*
 * Saves, seeds, fills and deletes price lists in a test business, and moves customers between
 * their groups. Group names are matched by a key that overlooks some differences of spelling,
 * while the stored text follows the list. Prices are written as merges that name just what
 * changed, so several tests look at what must survive a write as well as at what it sets.
 */
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import {
  deletePriceList,
  savePriceList,
  seedPriceLists,
  setCustomerPriceGroup,
  setListPrices,
  setSpecialPrices,
} from './prices'

const tea = aProduct({ id: 'tea' })
const rice = aProduct({ id: 'rice' })

const groupOf = (id: string) => storedRow('customers', id)?.group

it('renames a group with its customers, and tells only those who are written otherwise', async () => {
  await openTestBusiness({
    priceLists: [aPriceList({ id: 'half', name: 'نص جملة', prices: { tea: 900 } })],
    customers: [
      aCustomer({ id: 'old', group: 'نص جمله', phone: '091' }),
      aCustomer({ id: 'new', group: 'نصف جملة' }),
      aCustomer({ id: 'other', group: 'تجزئة' }),
    ],
  })
  // The name loses its outer spaces and 10.126 becomes 10.13. The input names no prices, so the
  // 900 for tea must outlive the save.
  const respelled = { id: 'half', name: ' نصف جملة ', kind: 'group', pctOff: 10.126 } as const
  // The second press finds the list already renamed and must change nothing more.
  for (const _press of [1, 2]) await savePriceList(respelled)
  expect(storedRow('priceLists', 'half')).toMatchObject({
    name: 'نصف جملة',
    pctOff: 10.13,
    prices: { tea: 900 },
  })
  expect(storedRow('customers', 'old')).toMatchObject({ group: 'نصف جملة', phone: '091' })
  // This customer already bore the new spelling, so he is not written, and the missing stamp shows
  // it.
  expect(storedRow('customers', 'new')).not.toHaveProperty('updatedAt')

  await savePriceList({ id: 'half', name: 'مقاهي', kind: 'group', pctOff: 0 })
  // Both customers share the group by now, so both move; the third has another key and stays.
  expect(['old', 'new', 'other'].map(groupOf)).toEqual(['مقاهي', 'مقاهي', 'تجزئة'])
  // A discount of 0 is turned into an absent field, which the update deletes from the stored list.
  expect(storedRow('priceLists', 'half')).not.toHaveProperty('pctOff')

  await deletePriceList('half')
  expect([getData().priceLists, groupOf('old')]).toEqual([[], 'مقاهي'])
})

it('makes the usual lists that are missing, once', async () => {
  await openTestBusiness({ priceLists: [aPriceList({ id: 'half', name: 'نص جمله' })] })
  // The calls take turns, so the second already sees the lists that the first one made.
  const [made, again] = await Promise.all([seedPriceLists(), seedPriceLists()])
  // The stored list counts as the usual half-wholesale one in spite of its spelling, which leaves
  // two to make.
  expect(made.map((id) => storedRow('priceLists', id)?.name)).toEqual(['جملة', 'تجزئة'])
  expect(again).toEqual([])
})

it('sets and clears prices by the unit and by the pack', async () => {
  await openTestBusiness({
    settings: { decimals: 2 },
    catalog: [tea, rice],
    priceLists: [
      aPriceList({ id: 'list', prices: { tea: 900, gone: 5 }, packPrices: { tea: { علبة: 9_000 } } }),
    ],
  })
  // Rice comes twice and the later price wins. A price of 0, or a row without a price, clears what
  // is stored, for a unit as for a pack.
  await setListPrices('list', [
    { productId: 'rice', price: 1_000 },
    { productId: 'rice', price: 1_234.6 },
    { productId: 'rice', pack: ' كيس 1.5 كغ ', price: 50_000 },
    { productId: 'tea', price: 0 },
    { productId: 'tea', pack: 'علبة' },
  ])
  const list = storedRow('priceLists', 'list')
  // With two decimals 1,234.6 ends up as 1,240, where rounding straight to tens would give 1,230.
  // The price of the product called gone is not named in the rows, so it stays.
  expect(list?.prices).toEqual({ rice: 1_240, gone: 5 })
  // The pack's name is trimmed, and its dot must not split it into nested fields. Tea lost its
  // last pack price, and its map went too.
  expect(list?.packPrices).toEqual({ rice: { 'كيس 1.5 كغ': 50_000 } })

  const rows = [
    { productId: 'rice', price: 5 },
    { productId: 'gone', price: 5 },
  ]
  // The rows are checked before the first price is written, so the valid price for rice is not
  // stored either.
  await expect(setListPrices('list', rows)).rejects.toThrow('هذا الصنف غير موجود في الأصناف.')
  expect(storedRow('priceLists', 'list')).toEqual(list)
})

it('keeps one list of special prices for a customer, also of one whose old list is retired', async () => {
  // The retired list occupies the id that a customer's first list would get, so the new list needs
  // a fresh one.
  const retired = aPriceList({
    id: 'special-customer-1',
    kind: 'customer',
    customerId: 'customer-1',
    archived: true,
  })
  await openTestBusiness({ catalog: [tea], customers: [aCustomer({ name: 'سالم' })], priceLists: [retired] })
  // The row clears a price that was never set. That is no change, yet the list is made, with an
  // empty map of prices.
  const id = await setSpecialPrices('customer-1', [{ productId: 'tea' }])
  expect(storedRow('priceLists', id)).toMatchObject({
    kind: 'customer',
    customerId: 'customer-1',
    name: 'أسعار خاصة: سالم',
    prices: {},
    createdBy: expect.any(String),
  })
  // The list made above is found this time, so its id comes back and no other list is made.
  expect(await setSpecialPrices('customer-1', [{ productId: 'tea', price: 700 }])).toBe(id)
  expect(storedRow('priceLists', id)?.prices).toEqual({ tea: 700 })
  expect(storedRow('priceLists', retired.id)).toEqual(retired)
  await expect(setSpecialPrices('nobody', [])).rejects.toThrow('هذا الزبون غير موجود.')
})

it('puts a customer on a list as the list spells it, and takes him off', async () => {
  await openTestBusiness({ customers: [aCustomer()], priceLists: [aPriceList({ name: 'نصف جملة' })] })
  await setCustomerPriceGroup('customer-1', 'نص جمله')
  expect(groupOf('customer-1')).toBe('نصف جملة')
  await expect(setCustomerPriceGroup('customer-1', 'مقاهي')).rejects.toThrow(
    'لا توجد قائمة أسعار باسم «مقاهي».',
  )
  // A blank name is cleaned to nothing, which means leaving the group and not an unknown list.
  await setCustomerPriceGroup('customer-1', ' ')
  expect(storedRow('customers', 'customer-1')).not.toHaveProperty('group')
})
