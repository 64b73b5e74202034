/*
 * Checks which parts of the head appear for whom, by drawing the whole products page. The link to
 * a new bill depends on the user's grants, the figures and filter of the shelves on the trade and
 * on what is counted.
 */
import { render, screen } from '@testing-library/react-native'

import { aProduct } from '@/core/stock/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { Products } from './Products'

it.each([
  { who: 'a cashier, who writes none', grants: {}, isOffered: false },
  { who: 'one who keeps the store', grants: { sell: false, seeCost: true }, isOffered: true },
  { who: 'one who finds it among the bills', grants: { seeCost: true, seeReports: true }, isOffered: false },
])('offers a new bill for goods to $who: $isOffered', async ({ grants, isOffered }) => {
  // The purchases module is on for all three, so the grants alone make the difference.
  await openTestBusiness({ settings: { modules: ['stock', 'purchases'] } })
  await continueAs('cashier', { grants })
  render(<Products />)
  expect(screen.queryByText('فاتورة شراء جديدة') !== null).toBe(isOffered)
})

// The shop counts by its trade even with no counted product, the office only once a product of its
// own is tracked.
it.each([
  { who: 'a shop', businessType: 'retail', trackStock: false, isCounted: true },
  { who: 'an office', businessType: 'services', trackStock: false, isCounted: false },
  { who: 'an office that counts its goods', businessType: 'services', trackStock: true, isCounted: true },
] as const)('tells $who what is missing on the shelves: $isCounted', async (business) => {
  const { businessType, trackStock, isCounted } = business
  await openTestBusiness({ settings: { businessType }, catalog: [aProduct({ trackStock })] })
  render(<Products />)
  // A figure and a filter.
  expect(screen.queryAllByText('بالسالب')).toHaveLength(isCounted ? 2 : 0)
})
