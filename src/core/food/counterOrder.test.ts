import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { counterOrder } from './counterOrder'

const AT = '2026-03-10T10:00:00.000Z'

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
  expect(order).not.toHaveProperty('customerName')
  expect(order.bills).toEqual({ sale: { lineKeys: ['a', 'b', 'c'], at: AT, by: 'ali' } })
  expect(order.lines).toMatchObject({
    a: { station: 'bar', note: 'حار', round: 1, addedAt: AT },
    b: { station: 'main', addedAt: '2026-03-10T10:00:00.002Z' },
    c: { parts: [{ productId: 'burger', qty: 2 }] },
  })
})
