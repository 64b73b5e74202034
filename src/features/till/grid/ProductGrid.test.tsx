/*
 * Renders the grid with made-up products and checks what a cashier sees and what a tap hands on:
 * badges, units, tabs and search, one tile for a style, and today's price. Most cases need only
 * the props that the grid helper fills in; the price case also opens a test business, since
 * promotions come from the store. The last case counts reads of a product's field to prove that
 * tiles which did not change are not drawn again.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'
import type { ComponentProps } from 'react'

import type { Product } from '@/core/catalogue/product'
import { aPromotion, aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { ProductGrid } from './ProductGrid'

/**
 * Every call makes new handlers. A test that compares draws must pass its own onPick, or each
 * memoised tile would see a changed prop.
 */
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
  // A price of 12_500 has more than one digit, so the fallback pattern below, which takes a single
  // isolated digit for a badge, can't match it by mistake.
  render(
    grid({
      products: [aProduct({ salePrice: 12_500, ...product })],
      soldOut: new Set(soldOut ? ['product'] : []),
    }),
  )
  // Where no badge is expected, the search is for any badge at all, the word or a lone digit, and
  // must find none.
  const badges = screen.queryAllByText(badge ?? /نفد|^\u2066\d\u2069$/)
  expect(badges).toHaveLength(badge ? 1 : 0)
})

// The first product has a pack of a twelfth of its unit, so its tile names the unit. The second
// has a unit but no such pack, and its tile shows the currency symbol in that place.
it('names the unit of goods that are sold by less than one as well', () => {
  const packs = [{ unit: 'حبة', per: 1 / 12 }]
  render(grid({ products: [aProduct({ unit: 'كرتونة', packs }), aProduct({ id: '2', unit: 'كيس' })] }))
  expect(screen.getByText('/ كرتونة')).toBeOnTheScreen()
  expect(screen.getByText('د.ل')).toBeOnTheScreen()
})

it('hands on a tap and a long press, also on a dish that is sold out', () => {
  const product = aProduct()
  const [onPick, onHold] = [jest.fn(), jest.fn()]
  render(grid({ products: [product], soldOut: new Set(['product']), onPick, onHold }))
  fireEvent.press(button('أرز، نفد اليوم'))
  fireEvent(button('أرز، نفد اليوم'), 'longPress')
  // Each handler is called once, with the product alone and not the press event.
  expect([onPick.mock.calls, onHold.mock.calls]).toEqual([[[product]], [[product]]])
})

it('shows the chosen tab again once the search is empty', async () => {
  const products = [aProduct({ categoryId: 'food' }), aProduct({ id: '2', name: 'صابون' })]
  const categories = [{ id: 'food', name: 'أغذية', kind: 'product', createdAt: '' } as const]
  render(grid({ products, categories }))
  fireEvent.press(button('أغذية'))
  // The second product has no category, so the chosen tab hides it.
  expect(screen.queryByText('صابون')).toBeNull()

  screen.rerender(grid({ products, categories, query: 'صا' }))
  // The list follows the search text only after a rest, hence the waiting findBy queries. The dots
  // in the pattern stand for the isolating marks around the query.
  expect(await screen.findByText(/نتيجة لـ«.صا.». زر الإدخال يضيف الأولى.$/)).toBeTruthy()
  expect(button('صابون')).toBeTruthy()
  screen.rerender(grid({ products, categories, query: 'ء' }))
  expect(await screen.findByText('لا صنف بهذا الاسم أو الرمز.')).toBeTruthy()

  // Blanks alone are trimmed away and count as an empty search.
  screen.rerender(grid({ products, categories, query: '  ' }))
  expect(await screen.findByRole('button', { name: 'أرز' })).toBeTruthy()
  expect(screen.queryByText('صابون')).toBeNull()
})

it('has one tile for a style, found by the name or the barcode of any of its sizes', async () => {
  const products = ['38', '40'].map((size) =>
    aProduct({ id: size, name: `فستان، مقاس ${size}`, barcode: `99${size}` }),
  )
  const productStyles = [
    aStyle({ name: 'فستان', variants: products.map(({ id }) => ({ productId: id, size: id })) }),
  ]
  const onPick = jest.fn()
  render(grid({ products, productStyles, onPick }))
  expect(screen.queryByText('فستان، مقاس 40')).toBeNull()
  fireEvent.press(button('فستان'))
  // The style's tile hands on a record with the id of its first size.
  expect(onPick).toHaveBeenCalledWith(expect.objectContaining({ id: '38' }))

  for (const query of ['مقاس 40', '9940']) {
    screen.rerender(grid({ products, productStyles, query }))
    expect(await screen.findByText(new RegExp(`نتيجة لـ«.${query}.»`))).toBeTruthy()
    expect(button('فستان')).toBeTruthy()
  }
})

// At 10% off, the dear one falls from 25 to 22.5 and the cheap one still wins at 20, or the cheap
// one itself falls to 18. At 90% off, the dearest falls from 100 to 10 and becomes the cheapest.
it.each([
  { covered: 'dear', price: '20' },
  { covered: 'cheap', price: '18' },
  { covered: 'dearest', price: '10' },
])(
  "shows what a style's cheapest size costs today, when a promotion covers the $covered one",
  async ({ covered, price }) => {
    const salePrices = { dear: 25_000, cheap: 20_000, dearest: 100_000 }
    const products = Object.entries(salePrices).map(([id, salePrice]) => aProduct({ id, salePrice }))
    const productStyles = [aStyle({ variants: products.map(({ id }) => ({ productId: id, size: id })) })]
    // With 10% off, the dearest would still cost 90 and the case would prove nothing.
    const pct = covered === 'dearest' ? 90 : 10
    const promotion = aPromotion({ from: isoDay(), to: isoDay(), pct, scope: { productIds: [covered] } })
    // The store must hold the promotion before the render, as the grid takes its prices from
    // there.
    await openTestBusiness({
      settings: { businessType: 'clothing' },
      styles: productStyles,
      promotions: [promotion],
    })
    render(grid({ products, productStyles }))
    expect(screen.getByText(`\u2066${price}\u2069`)).toBeTruthy()
  },
)

it('draws only the tile that flashes', () => {
  const drawn: string[] = []
  const products = ['1', '2', '3'].map((id): Product => {
    const product = aProduct({ id, name: `صنف ${id}` })
    // The tile reads scientificName whenever it is drawn, so the getter records the draw. It
    // returns undefined, and the tile shows no second name.
    return Object.defineProperty(product, 'scientificName', { get: () => void drawn.push(id) })
  })
  const onPick = () => {}
  render(grid({ products, onPick }))
  // Forgets the reads of the first render, so that only those caused by the flash are left.
  drawn.length = 0
  screen.rerender(grid({ products, onPick, flashId: '2' }))
  expect(new Set(drawn)).toEqual(new Set(['2']))
})
