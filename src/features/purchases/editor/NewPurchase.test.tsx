import { act, fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { savePurchase } from '@/books/purchases/savePurchase'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { NewPurchase } from './NewPurchase'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

const bill = aPurchase()

beforeEach(() =>
  openTestBusiness({
    catalog: [aProduct()],
    suppliers: [aSupplier({ id: 'supplier', name: 'شركة إزمير' })],
    purchases: [bill],
  }),
)

it('offers to open anew what another phone has changed meanwhile', async () => {
  await renderAsync(<NewPurchase id={bill.id} />)
  const save = await screen.findByRole('button', { name: 'حفظ' })
  expect(screen.getByText('شركة إزمير')).toBeTruthy()
  await act(async () => void (await savePurchase({ ...bill, items: [aPurchaseItem({ qty: 77 })] })))

  await fireEventAsync.press(save)
  expect(await screen.findByText(/^تغيّر هذا المستند في مكان آخر/)).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'اترك تعديلي وافتحه من جديد' }))
  expect(await screen.findByDisplayValue('77')).toBeTruthy()
})

it('shows no cost to a member who may not see any', async () => {
  await continueAs('cashier')
  await renderAsync(<NewPurchase id={bill.id} />)
  expect(await screen.findByText('الوارد لمن يرى التكلفة')).toBeTruthy()
  expect(screen.queryByRole('button', { name: 'حفظ' })).toBeNull()
})
