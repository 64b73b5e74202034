/*
 * Runs the style form against a test business, to check what a changed price does to products that
 * exist already. One new price is typed for a style of two sizes, the alert is caught by a spy,
 * and each case answers it in its own way. The stored prices and the calls of `onSaved` then show
 * what the answer led to.
 */
import { act, fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import * as alerts from '@/platform/device/alerts'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { StyleForm } from './StyleForm'

// It asks the navigation, and there is none around a single form.
jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue((leave) => leave())

// The typed 95 is stored as 95_000. Refusing the price for all still saves the style, with 85_000
// and 90_000 kept, while an `undefined` answer stands for closing the alert, which saves nothing.
it.each([
  { answer: 'نعم، طبّق السعر', prices: [95_000, 95_000], isSaved: true },
  { answer: 'لا', prices: [85_000, 90_000], isSaved: true },
  { answer: undefined, prices: [85_000, 90_000], isSaved: false },
])('asks whether a new price is for all there is, and hears $answer', async ({ answer, prices, isSaved }) => {
  const sizes = ['S', 'M']
  // Each size is its own product id here, so one list yields the catalogue, the variants and the
  // prices to compare.
  const style = aStyle({ sizes, variants: sizes.map((size) => ({ productId: size, size })) })
  await openTestBusiness({
    catalog: sizes.map((id, at) => aProduct({ id, salePrice: 85_000 + at * 5_000 })),
    styles: [style],
  })
  const showAlert = jest.spyOn(alerts, 'showAlert').mockImplementation()
  const onSaved = jest.fn()
  await renderAsync(<StyleForm opened={style} onSaved={onSaved} />)
  await fireEventAsync.changeText(screen.getByLabelText('سعر البيع للمقاسات الجديدة'), '95')
  await fireEventAsync.press(screen.getByRole('button', { name: 'احفظ التعديل' }))
  const question = showAlert.mock.lastCall?.[0]
  // No button matches an `undefined` answer, so the step below falls through to `onDismiss`.
  const button = question?.buttons?.find(({ text }) => text === answer)
  await act(async () => (button ? button.onPress?.() : question?.onDismiss?.()))
  // The stored rows are read only after the writes are answered.
  await act(writesAnswered)
  expect(onSaved).toHaveBeenCalledTimes(Number(isSaved))
  expect(sizes.map((id) => storedRow('catalog', id)?.salePrice)).toEqual(prices)
})
