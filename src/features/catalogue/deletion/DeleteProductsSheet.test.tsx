/*
 * Renders the deletion sheet over a seeded test business and checks what it says and when it
 * reports a deletion. One test goes from a refusal to a success in the same open sheet, the other
 * changes the products and then the member's rights.
 */
import { act, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { DeleteProductsSheet } from './DeleteProductsSheet'

it('stays open with the refusal, and deletes once the books allow it', async () => {
  // Books closed through today make the deletion fail.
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
  // The missing id is not in what is handed on, only the product that was found.
  expect(onDeleted.mock.calls).toMatchObject([
    [{ products: [{ id: 'product' }], moveIds: [expect.any(String)] }],
  ])
})

it('says what goods leave the books for good, to whoever may see their cost', async () => {
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'rice', stock: 20, costPrice: 1_500 }),
      aProduct({ id: 'oversold', stock: -4, costPrice: 1_000 }),
      aProduct({ id: 'listed', stock: 0 }),
    ],
  })
  const sheet = (...ids: string[]) => (
    <DeleteProductsSheet ids={ids} onClose={jest.fn()} onDeleted={jest.fn()} />
  )
  // 20 at 1,500 come to 30,000, shown as 30. The oversold product takes nothing off.
  const { rerenderAsync } = await renderAsync(sheet('rice', 'oversold'))
  expect(screen.getByText(/^تخرج من الدفاتر بضاعة تكلفتها 30 د.ل. الحذف نهائي/)).toBeTruthy()
  await rerenderAsync(sheet('listed'))
  expect(screen.queryByText(/الحذف نهائي/)).toBeNull()
  // He may still delete, so the warning stays and only the cost before it goes.
  await act(() => continueAs('cashier', { grants: { manageCatalogue: true, seeCost: false } }))
  await rerenderAsync(sheet('rice'))
  expect(screen.getByText(/^الحذف نهائي/)).toBeTruthy()
})
