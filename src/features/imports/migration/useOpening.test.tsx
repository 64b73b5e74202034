import { act, renderHook } from '@testing-library/react-native'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { beginFirstLoad, finishFirstLoad } from '@/store/sync/progress'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useOpening } from './useOpening'

const add = (name: string) => saveProduct({ name, trackStock: true, stock: 5, costPrice: 2_000 })

it('begins with the goods that the products tell of, and asks for none of them twice', async () => {
  await openTestBusiness()
  await add('أرز')
  const { result, unmount } = renderHook(useOpening)
  await act(() => result.current.setAmount({ in: 'cash' }, 50_000))
  expect(result.current.opening).toMatchObject({ cash: 50_000, stock: 10_000 })

  await act(() => add('زيت'))
  expect(result.current.opening).toMatchObject({ stock: 20_000 })
  await act(() => result.current.setAmount({ in: 'stock' }, 21_000))
  expect(result.current.opening).toMatchObject({ stock: 21_000 })
  expect(getData().settings?.opening).toMatchObject({ cash: 50_000, stock: 11_000 })
  unmount()
})

it('writes nothing down while a new phone knows only a part of the goods', async () => {
  await openTestBusiness()
  await add('أرز')
  const { result, unmount } = renderHook(useOpening)
  beginFirstLoad(['stockMoves'])
  await act(() => result.current.setAmount({ in: 'cash' }, 50_000))
  expect(openAlerts()).toMatchObject([{ message: expect.stringContaining('لم تكتمل قراءة الدفاتر') }])
  expect([getData().settings?.opening, result.current.refusals]).toEqual([undefined, 1])

  finishFirstLoad()
  await act(() => result.current.setAmount({ in: 'cash' }, 50_000))
  expect(getData().settings?.opening).toMatchObject({ cash: 50_000, stock: 10_000 })
  unmount()
})
