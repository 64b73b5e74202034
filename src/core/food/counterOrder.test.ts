/*
 * Checks the kitchen order made from a cart: which lines are sent, to which station, in what order
 * and under what name. The tests share one small kitchen in which the possible sources of a
 * station disagree, so that each result shows which source won. Times are fixed, since the order
 * of the lines is read from them.
 */
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { counterOrder } from './counterOrder'

const AT = '2026-03-10T10:00:00.000Z'

/**
 * The large tea is drawn two ways: its category belongs to the grill, and the menu entry of its
 * base product names the bar.
 */
const KITCHEN = {
  catalog: [
    aProduct({ id: 'meal', recipe: aRecipe({ burger: 1 }) }),
    aProduct({ id: 'burger', recipe: aRecipe({ beef: 1 }), trackStock: false }),
    aProduct({ id: 'tea-large', categoryId: 'drinks' }),
  ],
  menu: [{ id: 'tea', station: 'bar' }],
  stations: [
    { id: 'main', name: 'المطبخ', categoryIds: [] },
    { id: 'bar', name: 'البار', categoryIds: [] },
    { id: 'grill', name: 'الشواية', categoryIds: ['drinks'] },
  ],
}

/**
 * The key doubles as the name, and `fields` can replace any default.
 */
const line = (key: string, fields = {}) => ({ key, name: key, qty: 1, unitPrice: 1_000, cost: 0, ...fields })

it('sends each line to its station, in the order of the cart', () => {
  const order = counterOrder(
    {
      id: 'order',
      number: '7',
      day: '2026-03-10',
      at: AT,
      by: 'ali',
      invoiceId: 'sale',
      cart: {
        customerName: ' ',
        lines: [
          line('a', { productId: 'tea-large', baseId: 'tea', note: ' حار ' }),
          line('none', { qty: 0 }),
          line('b', { productId: 'tea-large', station: 'main', options: [] }),
          line('c', { productId: 'meal', qty: 2 }),
        ],
      },
    },
    KITCHEN,
  )
  // A name of blanks is cleaned away, and its key with it.
  expect(order).not.toHaveProperty('customerName')
  // The line with quantity 0 is neither sent nor billed.
  expect(order.bills).toEqual({ sale: { lineKeys: ['a', 'b', 'c'], at: AT, by: 'ali' } })
  // The menu entry's bar beats the category's grill for a, and the station set on the cart line
  // beats both for b. The dropped line still uses up its place, so b is 2 ms after the start, not
  // 1. Two meals need 2 burgers.
  expect(order.lines).toMatchObject({
    a: { station: 'bar', note: 'حار', round: 1, addedAt: AT },
    b: { station: 'main', addedAt: '2026-03-10T10:00:00.002Z' },
    c: { parts: [{ productId: 'burger', qty: 2 }] },
  })
})

it.each([
  { dish: 'in the size that it began as', productId: 'burger', reads: 'لحم عادي' },
  { dish: 'in another size', productId: 'burger-large', reads: 'لحم كبير' },
  { dish: 'without a name of its own in the kitchen', productId: 'tea-large', reads: undefined },
])('tells the cook his own name of a dish $dish', ({ productId, reads }) => {
  const sizes = [
    { label: 'عادي', productId: 'burger' },
    { label: 'كبير', productId: 'burger-large' },
  ]
  // The kitchen name is trimmed and followed by the label of the size sold. The tea has no kitchen
  // name, so the cook's field stays absent.
  const menu = [{ id: 'burger', kitchenName: ' لحم ', sizes }, { id: 'tea' }]
  const baseId = reads ? 'burger' : 'tea'
  const lines = [line('a', { productId, baseId, name: 'برجر، حار' })]
  const input = { id: 'order', number: '7', day: '2026-03-10', at: AT, cart: { lines } }
  const sent = counterOrder(input, { ...KITCHEN, menu }).lines.a
  // It is sold under the menu's name all the same.
  expect(sent?.name).toBe('برجر، حار')
  expect(sent?.kitchenName).toBe(reads)
})
