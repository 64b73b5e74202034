/*
 * Checks the card shown after money is recorded, above all how printing its voucher and taking the
 * payment back hold each other off. Each test opens a test business with one expense and renders
 * the card for that expense's id. Native printing and sharing are mocked, so a test decides when a
 * job ends and how.
 */
import { act, fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { updateDevicePrint } from '@/features/print/deviceSettings'
import { type PrintOutcome, printJobNative, shareJobNative } from '@/features/print/printing'
import { openAlerts } from '@/platform/device/alerts'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { MoneyDoneCard } from './MoneyDoneCard'

// Jest hoists this above the imports, so the card gets the mocked functions too.
jest.mock('@/features/print/printing', () => ({ printJobNative: jest.fn(), shareJobNative: jest.fn() }))

/**
 * Throws when no such button is on the screen, so finding it is itself a check.
 */
const button = (name: string) => screen.getByRole('button', { name })

it('warns before the voucher is printed where this phone prints onto a pad', async () => {
  // The warning needs a page setup with a scanned image switched on, together with A4 as the
  // paper.
  const stationery = { a4: { enabled: true, imageAssetId: 'scan', tableRules: false } }
  await openTestBusiness({ settings: { paper: 'a4', stationery }, expenses: [anExpense({ id: 'paid' })] })
  render(<MoneyDoneCard record={{ kind: 'expense', expenseId: 'paid' }} onClose={jest.fn()} />)
  expect(screen.getByText('طباعة إيصال الصرف')).toBeOnTheScreen()
  expect(screen.getByText(/لن تُطبع الترويسة والشعار/)).toBeOnTheScreen()
})

it('is not taken back while its voucher is being printed, and may be left', async () => {
  // Holds the promise's `resolve`. A promise runs its executor at once, so `end` is the real one
  // before the card is rendered, and the job stays open until the test calls it.
  let end = (_outcome: PrintOutcome) => {}
  jest.mocked(printJobNative).mockReturnValue(
    new Promise((resolve) => {
      end = resolve
    }),
  )
  await openTestBusiness({ expenses: [anExpense({ id: 'paid' })] })
  render(<MoneyDoneCard record={{ kind: 'expense', expenseId: 'paid' }} onClose={jest.fn()} />)
  await fireEventAsync.press(button('طباعة إيصال الصرف'))
  // Undo is held back while the job runs, but leaving the card is not.
  expect(button('تراجع')).toBeDisabled()
  expect(button('تم')).toBeEnabled()

  // Makes sure the job was really handed to the printer before it is ended.
  await waitFor(() => expect(printJobNative).toHaveBeenCalled())
  await act(async () => end({ kind: 'printed' }))
  expect(button('تراجع')).toBeEnabled()
})

it('says that no file could be made of the voucher, and what was printed stays printed', async () => {
  jest.mocked(printJobNative).mockResolvedValue({ kind: 'printed' })
  // Only the first share fails. The print mock above keeps succeeding.
  jest.mocked(shareJobNative).mockRejectedValueOnce(new Error('no room'))
  await openTestBusiness({ expenses: [anExpense({ id: 'paid' })] })
  render(<MoneyDoneCard record={{ kind: 'expense', expenseId: 'paid' }} onClose={jest.fn()} />)
  await fireEventAsync.press(button('طباعة إيصال الصرف'))
  await screen.findByText('أُرسلت إلى الطابعة')
  await fireEventAsync.press(button('إرسال'))
  expect(await screen.findByText('تعذّر تجهيز الإيصال. حاول مجددًا.')).toBeOnTheScreen()
  // The failed share must not wipe the print's result: the button still offers another copy and
  // the sent line remains.
  expect(button('طباعة مرة أخرى')).toBeEnabled()
  expect(screen.getByText('أُرسلت إلى الطابعة')).toBeOnTheScreen()
})

it('prints nothing by itself any more once it is to be taken back', async () => {
  // The payout number is what makes undo ask first, so the card stays up behind the alert.
  await openTestBusiness({ expenses: [anExpense({ id: 'numbered', payoutNumber: 7 })] })
  updateDevicePrint({ autoReceipt: true })
  render(<MoneyDoneCard record={{ kind: 'expense', expenseId: 'numbered' }} onClose={jest.fn()} />)
  expect(screen.getByText('يُطبع الإيصال بعد لحظة…')).toBeOnTheScreen()
  await fireEventAsync.press(button('تراجع'))
  // Nothing has been confirmed yet. The countdown is already gone because it is disarmed before
  // the question is asked.
  expect(openAlerts()).toHaveLength(1)
  expect(screen.queryByText('يُطبع الإيصال بعد لحظة…')).toBeNull()
})
