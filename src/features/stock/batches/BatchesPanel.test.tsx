/*
 * Checks how the batches panel gives goods an expiry day and corrects a wrong one. It works on
 * real stored data: the cases save batches, bills and invoices, act through the panel's buttons,
 * and then read the snapshot. The points that must hold are that dating goods leaves their stock
 * unchanged, that typed text survives a reload, that no day is offered where it cannot be given,
 * and that a correction reaches batch, product and bill alike.
 */
import { act, fireEvent, render, renderHook, screen } from '@testing-library/react-native'

import { closeBooks } from '@/books/frame/periodLock'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aBatch, aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { useOpeningForm } from '@/features/purchases/editor/useOpeningForm'
import * as alerts from '@/platform/device/alerts'
import { nextTask } from '@/platform/device/nextTask'
import * as tabs from '@/platform/device/tabs'
import { getData, publishData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { useProduct } from '@/store/views/lists'
import { keepThroughCrash } from '@/store/writes/drafts'
import { BatchesPanel } from './BatchesPanel'

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }))

/**
 * Reads the product from the store, as a screen would, so the panel is redrawn with the new
 * figures after each write.
 */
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
  // 20 in stock less the 12 of the dated batch leaves 8.
  expect(screen.getByText('بدون تاريخ انتهاء: 8 علبة')).toBeTruthy()

  press('أضف تاريخ انتهاء')
  expect(screen.getByDisplayValue('8')).toBeTruthy()
  press(/^تاريخ الانتهاء/)
  press('اليوم')
  // Pressed twice on purpose: a second press before the first is answered must not add another
  // batch.
  press('احفظ')
  press('احفظ')
  await act(writesAnswered)

  // `sort` without a comparer orders numbers as text, so 12 comes before 8.
  expect(
    getData()
      .batches?.map(({ opening }) => opening)
      .sort(),
  ).toEqual([12, 8])
  // A batch only says which goods expire when; the quantity in stock is not its to change.
  expect(getData().catalog?.[0]?.stock).toBe(20)
  expect(screen.getByText('ينتهي اليوم')).toBeTruthy()
  expect(screen.queryByText(/^بدون تاريخ انتهاء:/)).toBeNull()
})

// Plays a reload: the page counts as reloaded, and the panel is taken down in a simulated crash so
// that the draft is not cleared as on an ordinary closing.
it('has what was typed for a new day again after a reload', async () => {
  await openTestBusiness({ settings: { modules: ['batches'] }, catalog: [aProduct({ stock: 20 })] })
  jest.spyOn(tabs, 'isReloadedPage').mockReturnValue(true)
  const { unmount } = render(<Panel />)
  press('أضف تاريخ انتهاء')
  await act(nextTask)
  // Differs from the proposed 20, so finding 7 later proves that the draft came back and not the
  // proposal.
  fireEvent.changeText(screen.getByDisplayValue('20'), '7')
  const endCrash = keepThroughCrash()
  unmount()
  endCrash()

  render(<Panel />)
  press('أضف تاريخ انتهاء')
  expect(await screen.findByDisplayValue('7')).toBeOnTheScreen()
})

// Two reasons for not offering the button. Before the moves are loaded, the undated quantity is
// not known; for goods with numbers it stays away even though 8 of the 20 have no day.
it.each([
  { goods: 'whose batches still load', numbered: false, loaded: false },
  { goods: 'with numbers, though some got a day before', numbered: true, loaded: true },
])('takes no new day for goods $goods', async ({ numbered, loaded }) => {
  await openTestBusiness({
    settings: { modules: ['batches', 'serials'] },
    catalog: [aProduct({ stock: 20, serialized: numbered })],
    batches: [aBatch({ opening: 12, expiresAt: '2099-01-01' })],
  })
  // Taking the moves away from the snapshot puts the panel in its loading state, though the
  // batches themselves are there.
  if (!loaded) publishData({ stockMoves: undefined })
  render(<Panel />)
  expect(screen.getByText(loaded ? /ينتهي في/ : 'جارٍ التحميل…')).toBeOnTheScreen()
  expect(screen.queryByRole('button', { name: 'أضف تاريخ انتهاء' })).toBeNull()
})

it('puts right the day of goods that were sold of since, though the month of their bill is closed', async () => {
  const [typed, right] = [addDays(isoDay(), 2), isoDay()]
  await openTestBusiness({ settings: { modules: ['batches'] }, catalog: [aProduct({ stock: 0 })] })
  // 40 days back is in an earlier month whatever today is, as no month is longer than 31 days.
  const date = addDays(isoDay(), -40)
  await savePurchase(aPurchase({ id: 'bill', date, items: [aPurchaseItem({ qty: 10, expiresAt: typed })] }))
  const items = [anInvoiceLine({ productId: 'product', qty: 1 })]
  await saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  // Closes the books through the day of the bill only; the invoice of today lies outside.
  await closeBooks(date, [])

  // The alert is replaced by a mock, so its button is looked up by its text and pressed by hand.
  const showAlert = jest.spyOn(alerts, 'showAlert').mockImplementation()
  render(<Panel />)
  press(/ينتهي في/)
  const choice = showAlert.mock.lastCall?.[0].buttons?.find(({ text }) => text === 'صحّح التاريخ')
  act(() => choice?.onPress?.())
  press('اليوم')
  await act(writesAnswered)
  // The correction reaches the batch and the product's own day, while the stock stays at 10 bought
  // less 1 sold.
  expect(getData()).toMatchObject({
    batches: [{ expiresAt: right }],
    catalog: [{ stock: 9, expiresAt: right }],
  })

  // The bill opened for editing must show the corrected day as well, or it would disagree with the
  // batch it brought in.
  const { result } = renderHook(() => useOpeningForm({ id: 'bill' }))
  expect(result.current?.lines).toMatchObject([{ expiresAt: right }])
})
