/*
 * Checks what the cost line of a product card says, and when it keeps silent. The first table asks
 * whether a profit is mentioned at all, the second compares the whole line for products whose cost
 * is stored, worked out from a recipe, or not known.
 */
import { render, screen } from '@testing-library/react-native'

import type { Product } from '@/core/catalogue/product'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { openTestBusiness, type Seed } from '@/store/testing/testBusiness'
import { ProductCard } from './ProductCard'

/**
 * The business is opened before the card is drawn, because a cost worked out from a recipe needs
 * the ingredients in the store.
 */
async function show(product: Product, books?: Seed): Promise<void> {
  await openTestBusiness(books)
  render(
    <ProductCard product={product} decimals={3} warnDays={undefined} seeCost wholesale={false} record={{}} />,
  )
}

it.each([
  { what: 'sold at a loss', salePrice: 2_000, tells: true },
  { what: 'only used to make others', salePrice: 0, tells: false },
])('speaks of the profit of a product that is $what: $tells', async ({ salePrice, tells }) => {
  await show(aProduct({ costPrice: 5_000, salePrice }))
  expect(screen.getByText(/^تكلفة/)).toBeOnTheScreen()
  expect(screen.queryByText(/ربح/) !== null).toBe(tells)
})

// Amounts are in thousandths here: two of flour at 500 cost 1,000, written 1, and a price of 4,000
// leaves 3.
it.each([
  { what: 'biscuits not baked yet', recipe: aRecipe({ flour: 2 }), line: 'تكلفة 1 · ربح 3' },
  {
    what: 'biscuits with an uncosted ingredient',
    recipe: aRecipe({ flour: 2, salt: 1 }),
    line: 'بدون تكلفة',
  },
  { what: 'goods not bought yet', line: 'بدون تكلفة' },
  {
    what: 'goods whose small profit is not to the millionth',
    costPrice: 160.316,
    salePrice: 250,
    line: 'تكلفة 0.16 · ربح 0.09',
  },
  {
    what: 'goods that sell for less than a tenth',
    costPrice: 2.5,
    salePrice: 4,
    line: 'تكلفة 0.0025 · ربح 0.0015',
  },
  { what: 'a service', trackStock: false, businessType: 'services', line: 'تكلفة 0 · ربح 4' },
] as const)('tells no profit but a true one of $what', async ({ what: _, line, businessType, ...fields }) => {
  const flour = aProduct({ id: 'flour', costPrice: 500 })
  const catalog = [flour, aProduct({ id: 'salt', costPrice: 0 })]
  // The fields of the case come last, so its own prices replace the zero cost and the price of
  // 4,000.
  await show(aProduct({ costPrice: 0, salePrice: 4_000, ...fields }), { catalog, settings: { businessType } })
  // Removes the marks that isolate the direction of a figure, which would keep the plain text of
  // the table from matching.
  const normalizer = (text: string) => text.replace(/[\u2066\u2069]/g, '')
  expect(screen.getByText(line, { normalizer })).toBeOnTheScreen()
})
