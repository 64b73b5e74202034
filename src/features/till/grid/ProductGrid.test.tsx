import { fireEvent, render, screen } from '@testing-library/react-native'
import type { ComponentProps } from 'react'

import type { Product } from '@/core/catalogue/product'
import { aProduct } from '@/core/stock/testing/fixtures'
import { ProductGrid } from './ProductGrid'

const grid = (props: Partial<ComponentProps<typeof ProductGrid>>) => (
  <ProductGrid
    width={390}
    products={[aProduct()]}
    categories={[]}
    query=""
    tiles="compact"
    decimals={3}
    symbol="د.ل"
    flashId={null}
    bottomPad={0}
    onQuery={() => {}}
    onSubmit={() => {}}
    onCamera={() => {}}
    onPick={() => {}}
    {...props}
  />
)

const button = (name: string) => screen.getByRole('button', { name })

it.each([
  {
    shelf: 'is at its low level',
    product: { stock: 4, lowStockAt: 4 },
    soldOut: false,
    badge: /^\u20664\u2069$/,
  },
  { shelf: 'has no level', product: { stock: 4 }, soldOut: false, badge: null },
  { shelf: 'is empty', product: { stock: 0, lowStockAt: 4 }, soldOut: false, badge: /نفد\u2069$/ },
  { shelf: 'is not tracked', product: { stock: 0, trackStock: false }, soldOut: false, badge: null },
  { shelf: 'is empty and the dish sold out', product: { stock: 0 }, soldOut: true, badge: /نفد اليوم/ },
])('tells of a product whose shelf $shelf', ({ product, soldOut, badge }) => {
  render(
    grid({
      products: [aProduct({ salePrice: 12_500, ...product })],
      soldOut: new Set(soldOut ? ['product'] : []),
    }),
  )
  const badges = screen.queryAllByText(badge ?? /نفد|^\u2066\d\u2069$/)
  expect(badges).toHaveLength(badge ? 1 : 0)
})

it('hands on a tap and a long press, also on a dish that is sold out', () => {
  const product = aProduct()
  const [onPick, onHold] = [jest.fn(), jest.fn()]
  render(grid({ products: [product], soldOut: new Set(['product']), onPick, onHold }))
  fireEvent.press(button('أرز، نفد اليوم'))
  fireEvent(button('أرز، نفد اليوم'), 'longPress')
  expect([onPick.mock.calls, onHold.mock.calls]).toEqual([[[product]], [[product]]])
})

it('shows the chosen tab again once the search is empty', async () => {
  const products = [aProduct({ categoryId: 'food' }), aProduct({ id: '2', name: 'صابون' })]
  const categories = [{ id: 'food', name: 'أغذية', kind: 'product', createdAt: '' } as const]
  render(grid({ products, categories }))
  fireEvent.press(button('أغذية'))
  expect(screen.queryByText('صابون')).toBeNull()

  screen.rerender(grid({ products, categories, query: 'صا' }))
  expect(await screen.findByText(/نتيجة لـ«صا». زر الإدخال يضيف الأولى.$/)).toBeTruthy()
  expect(button('صابون')).toBeTruthy()
  screen.rerender(grid({ products, categories, query: 'ء' }))
  expect(await screen.findByText('لا صنف بهذا الاسم أو الرمز.')).toBeTruthy()

  screen.rerender(grid({ products, categories, query: '  ' }))
  expect(await screen.findByRole('button', { name: 'أرز' })).toBeTruthy()
  expect(screen.queryByText('صابون')).toBeNull()
})

it('draws only the tile that flashes', () => {
  const drawn: string[] = []
  const products = ['1', '2', '3'].map((id): Product => {
    const product = aProduct({ id, name: `صنف ${id}` })
    return Object.defineProperty(product, 'scientificName', { get: () => void drawn.push(id) })
  })
  const onPick = () => {}
  render(grid({ products, onPick }))
  drawn.length = 0
  screen.rerender(grid({ products, onPick, flashId: '2' }))
  expect(new Set(drawn)).toEqual(new Set(['2']))
})
