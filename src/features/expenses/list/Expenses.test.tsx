import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { Expenses } from './Expenses'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))

it('shows a cashier what he paid himself, and lets him add to it, whatever a link asks for', async () => {
  await openTestBusiness({
    suppliers: [aSupplier()],
    expenses: [anExpense({ id: 'others', note: 'راتب', createdBy: 'another' })],
  })
  await continueAs('cashier')
  await renderAsync(<Expenses edit="others" />)
  expect(await screen.findByText('لم تسجّل مصروفًا بعد')).toBeTruthy()

  await fireEventAsync.press(screen.getByText('مصروف جديد'))
  await press('تسجيل المصروف')
  expect(await screen.findByText('المبلغ يجب أن يكون أكبر من صفر.')).toBeTruthy()
  await fireEventAsync.changeText(screen.getByLabelText(/^المبلغ/), '5')
  await fireEventAsync.changeText(screen.getByLabelText('البيان'), 'أجرة توصيل')
  await press('تفاصيل إضافية')
  expect(screen.queryByText('دفعة على حساب مورّد')).toBeNull()
  await press('تسجيل المصروف')
  expect(await screen.findByText('أجرة توصيل')).toBeTruthy()
  expect(screen.queryByText('راتب')).toBeNull()
  await waitFor(() => expect(getData().expenses).toHaveLength(2))
})
