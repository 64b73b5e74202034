import { render, screen } from '@testing-library/react-native'

import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { ScheduleSheet } from './ScheduleSheet'

it.each([true, false])(
  'lets a price be typed by whom the owner lets change prices: %s',
  async (changePrices) => {
    const lines = [{ productId: 'product', name: 'أرز', qty: 1, unitPrice: 10_000 }]
    const schedule = aRecurringInvoice({ lines })
    await openTestBusiness({
      customers: [aCustomer()],
      catalog: [aProduct({ salePrice: 10_000 })],
      recurring: [schedule],
    })
    await continueAs('cashier', { grants: { changePrices } })
    render(<ScheduleSheet customer={aCustomer()} existing={schedule} onClose={() => {}} />)
    expect(screen.getByLabelText('كمية الصنف 1')).toBeOnTheScreen()
    expect(screen.queryAllByLabelText('سعر الصنف 1')).toHaveLength(changePrices ? 1 : 0)
  },
)
