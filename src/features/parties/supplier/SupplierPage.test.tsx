import { fireEvent, fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { aProject, aSubcontract } from '@/core/projects/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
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

it('files what a subcontractor is paid under the one project that he works on', async () => {
  await openTestBusiness({
    suppliers: [aSupplier({ id: 's' })],
    projects: [aProject({ id: 'villa' })],
    subcontracts: [aSubcontract({ supplierId: 's', projectId: 'villa' })],
  })
  render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المدفوع/), '3500')
  await fireEventAsync.press(screen.getByText('تأكيد الدفعة'))
  await waitFor(() => expect(getData().expenses).toMatchObject([{ supplierId: 's', projectId: 'villa' }]))
})
