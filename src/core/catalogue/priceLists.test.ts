/*
 * Checks how price lists are matched to customers, titled, counted and validated. The matching and
 * validation cases share one set of three lists, a retired group list, a live one and one
 * customer's own, and only read it, so their order does not matter.
 */
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import {
  customersOnList,
  groupListOf,
  pricedCount,
  priceListLabel,
  priceListProblem,
  priceListTitle,
} from './priceLists'

const half = aPriceList({ id: 'half', name: 'نصف جملة' })
const special = aPriceList({
  id: 'special',
  kind: 'customer',
  customerId: 'customer-1',
  name: 'أسعار خاصة: قديم',
})
const lists = [aPriceList({ id: 'retired', name: 'تجزئة', archived: true }), half, special]

it('finds a group however its name is spelled, and never a retired list', () => {
  const customers = [aCustomer({ group: ' نص  جمله' }), aCustomer({ id: 'other', group: 'تجزئة' })]
  // `groupKey` completes the short first word, so the first customer meets `half`. The second
  // names only the retired list, which is left out before the index is built, hence null.
  expect(customers.map((customer) => groupListOf(customer, lists))).toEqual([half, null])
  expect(customersOnList(half, customers)).toEqual([customers[0]])
})

it('names a list', () => {
  expect(priceListLabel(aPriceList({ name: 'نص جمله' }))).toBe('سعر نصف الجملة')
  expect(priceListLabel(aPriceList({ name: 'مقاهي' }))).toBe('قائمة «مقاهي»')
  expect(priceListTitle(special, [aCustomer({ name: 'جديد' })])).toBe('أسعار خاصة: جديد')
  expect(priceListTitle(special, [])).toBe('أسعار خاصة: قديم')
})

it('counts a product once, and only for a price that is set', () => {
  const packPrices = { rice: { كيس: 9 }, oil: { كرتونة: 9 }, tea: { علبة: 0 } }
  // Rice is priced by unit and by pack but counts once, oil counts by its pack alone, and the
  // zeros of salt and tea count for nothing: 2.
  expect(pricedCount({ prices: { rice: 5, salt: 0 }, packPrices })).toBe(2)
})

it.each([
  { input: { kind: 'customer' }, problem: 'اختر الزبون الذي تخصّه هذه الأسعار.' },
  {
    input: { kind: 'customer', customerId: 'customer-1' },
    problem: 'لهذا الزبون أسعار خاصة من قبل. أضف الصنف إليها.',
  },
  { input: { kind: 'customer', customerId: 'customer-1', id: 'special' }, problem: null },
  { input: { name: ' ' }, problem: 'اكتب اسم القائمة، مثل «جملة».' },
  { input: { name: 'س'.repeat(41) }, problem: 'اسم القائمة طويل. اختصره.' },
  { input: { name: 'نص جملة' }, problem: 'توجد قائمة باسم «نصف جملة».' },
  { input: { name: 'نص جملة', id: 'half' }, problem: null },
  { input: { name: 'تجزئة', pctOff: 0 }, problem: null },
  { input: { pctOff: 100 }, problem: 'النسبة يجب أن تكون من 0 إلى أقل من 100.' },
] as const)('answers $input with $problem', ({ input, problem }) => {
  // The row is spread last to override the defaults, so one with only `pctOff` passes the name
  // checks and reaches the percentage.
  expect(priceListProblem({ kind: 'group', name: 'مقاهي', ...input }, lists)).toBe(problem)
})
