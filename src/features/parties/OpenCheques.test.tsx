import { render, screen } from '@testing-library/react-native'

import { aCheque } from '@/core/money/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { CustomerScreen } from './customer/CustomerScreen'

it("names a cheque on its customer's page until it is cleared", async () => {
  const his = { kind: 'received', partyType: 'customer', partyId: 'c' } as const
  await openTestBusiness({
    customers: [aCustomer({ id: 'c' })],
    cheques: [
      aCheque({ ...his, id: 'in hand', amount: 50_000 }),
      aCheque({ ...his, id: 'cleared', amount: 60_000, status: 'cleared' }),
      aCheque({ ...his, id: "another's", amount: 70_000, partyId: 'other' }),
    ],
  })
  render(<CustomerScreen id="c" opening={{}} />)
  expect(screen.getAllByText(/^صك مقبوض/)).toHaveLength(1)
  expect(screen.getByText(/^صك مقبوض معلّق: 50/)).toBeTruthy()
})
