import { act, fireEvent, render, screen } from '@testing-library/react-native'

import { aBatch, aProduct } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { useProduct } from '@/store/views/lists'
import { BatchesPanel } from './BatchesPanel'

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }))

function Panel() {
  const product = useProduct('product')
  return product && <BatchesPanel product={product} onWrittenOff={jest.fn()} />
}

it('gives a day to what has none, once, and leaves the stock alone', async () => {
  await openTestBusiness({
    settings: { modules: ['batches'] },
    catalog: [aProduct({ stock: 20, unit: 'علبة' })],
    batches: [aBatch({ opening: 12, expiresAt: '2099-01-01' })],
  })
  render(<Panel />)
  expect(screen.getByText('بدون تاريخ انتهاء: 8 علبة')).toBeTruthy()

  press('أضف تاريخ انتهاء')
  expect(screen.getByDisplayValue('8')).toBeTruthy()
  press(/^تاريخ الانتهاء/)
  press('اليوم')
  press('احفظ')
  press('احفظ')
  await act(writesAnswered)

  expect(
    getData()
      .batches?.map(({ opening }) => opening)
      .sort(),
  ).toEqual([12, 8])
  expect(getData().catalog?.[0]?.stock).toBe(20)
  expect(screen.getByText('ينتهي اليوم')).toBeTruthy()
  expect(screen.queryByText(/^بدون تاريخ انتهاء:/)).toBeNull()
})
