import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { DeleteProductsSheet } from './DeleteProductsSheet'

it('stays open with the refusal, and deletes once the books allow it', async () => {
  await openTestBusiness({ catalog: [aProduct()], settings: { booksClosedThrough: isoDay() } })
  const onDeleted = jest.fn()
  await renderAsync(
    <DeleteProductsSheet ids={['product', 'gone']} onClose={jest.fn()} onDeleted={onDeleted} />,
  )
  // One of the two is gone already: it speaks of the other alone.
  const confirm = () => fireEventAsync.press(screen.getByRole('button', { name: 'نعم، احذفه' }))
  await confirm()
  expect(await screen.findByText(/مقفلة/)).toBeTruthy()
  expect(onDeleted).not.toHaveBeenCalled()

  await seed({ settings: { booksClosedThrough: '2020-01-01' } })
  await confirm()
  await waitFor(() => expect(onDeleted).toHaveBeenCalled())
  expect(onDeleted.mock.calls).toMatchObject([
    [{ products: [{ id: 'product' }], moveIds: [expect.any(String)] }],
  ])
})
