/*
 * Checks that the offer to undo a deletion belongs to the app and not to the page: the page is
 * left and opened again, and the time already gone still counts.
 */
import { act, render, screen } from '@testing-library/react-native'

import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { aProduct } from '@/core/stock/testing/fixtures'
import { offerProductsBack } from '@/features/catalogue/deletion/deletedProducts'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Products } from './Products'

it('offers a deletion back for ten seconds, wherever the user is meanwhile', async () => {
  await openTestBusiness({ catalog: [aProduct()] })
  const deletion = await deleteProducts(['product'])
  jest.useFakeTimers()
  const pass = (seconds: number) => act(() => jest.advanceTimersByTime(seconds * 1000))
  const isOffered = () => screen.queryByRole('button', { name: 'تراجع' }) !== null

  offerProductsBack(deletion)
  const { unmount } = render(<Products />)
  expect(isOffered()).toBe(true)
  unmount()
  // Six seconds pass with no page mounted, so four more end the offer; a count begun anew would
  // still have six left.
  pass(6)
  render(<Products />)
  expect(isOffered()).toBe(true)
  pass(4)
  expect(isOffered()).toBe(false)
})
