import { render, screen } from '@testing-library/react-native'

import { aSupplier } from '@/core/sales/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { SupplierScreen } from './SupplierScreen'

it.each([true, false])(
  'lets an accountant pay a supplier where he may take payments: %s',
  async (managePayments) => {
    await openTestBusiness({ suppliers: [aSupplier({ id: 's' })] })
    await continueAs('accountant', { grants: { managePayments } })
    render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
    expect(screen.queryAllByText(/^تسجيل دفعة/).length > 0).toBe(managePayments)
    expect(screen.queryAllByText('تأكيد الدفعة').length > 0).toBe(managePayments)
  },
)
