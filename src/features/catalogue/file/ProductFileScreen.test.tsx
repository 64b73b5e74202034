/*
 * Drives the product page from its menu to a finished write-off, then checks the stock in the
 * store and not what the screen says.
 */
import { fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { aProduct } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { ProductFileScreen } from './ProductFileScreen'

it('writes off goods without an expiry date from the page of their product', async () => {
  await openTestBusiness({ catalog: [aProduct({ id: 'cup', stock: 5 })] })
  render(<ProductFileScreen id="cup" />)
  await fireEventAsync.press(screen.getByLabelText('المزيد'))
  await fireEventAsync.press(screen.getByText('إتلاف كمية'))
  await fireEventAsync.changeText(screen.getByLabelText('الكمية المُتلَفة'), '2')
  await fireEventAsync.press(screen.getByRole('button', { name: 'إتلاف' }))
  // The write-off is saved asynchronously, so the check is tried again until the stock has gone
  // from 5 to 5 − 2 = 3.
  await waitFor(() => expect(getData().catalog).toMatchObject([{ stock: 3 }]))
})
