import { render, screen } from '@testing-library/react-native'

import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { Products } from './Products'

it.each([
  { who: 'a cashier, who writes none', grants: {}, isOffered: false },
  { who: 'one who keeps the store', grants: { sell: false, seeCost: true }, isOffered: true },
  { who: 'one who finds it among the bills', grants: { seeCost: true, seeReports: true }, isOffered: false },
])('offers a new bill for goods to $who: $isOffered', async ({ grants, isOffered }) => {
  await openTestBusiness({ settings: { modules: ['stock', 'purchases'] } })
  await continueAs('cashier', { grants })
  render(<Products />)
  expect(screen.queryByText('فاتورة شراء جديدة') !== null).toBe(isOffered)
})
