import { render, screen } from '@testing-library/react-native'

import { aProduct } from '@/core/stock/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { ProductCard } from './ProductCard'

it.each([
  { what: 'sold at a loss', salePrice: 2_000, tells: true },
  { what: 'only used to make others', salePrice: 0, tells: false },
])('speaks of the profit of a product that is $what: $tells', async ({ salePrice, tells }) => {
  await openTestBusiness()
  const product = aProduct({ costPrice: 5_000, salePrice })
  render(
    <ProductCard product={product} decimals={3} warnDays={undefined} seeCost wholesale={false} record={{}} />,
  )
  expect(screen.getByText(/^تكلفة/)).toBeOnTheScreen()
  expect(screen.queryByText(/ربح/) !== null).toBe(tells)
})
