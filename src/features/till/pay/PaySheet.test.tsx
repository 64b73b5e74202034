/*
 * Drives the whole payment sheet through its buttons, as a cashier would, and checks what reaches
 * complete: the list of tenders and the print choice. Most cases share one bill of 12_350, which
 * reads 12.35 at three decimals, so the expected amounts can be worked out by hand. The helpers
 * find buttons by their accessible names, which makes those labels part of what is tested.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import type { ComponentProps } from 'react'

import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import type { Tender } from '@/core/till/settlement'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { PaySheet } from './PaySheet'

/**
 * The async act waits for what a press sets off, such as a rejected save, before the next step
 * looks at the screen.
 */
const press = (name: string | RegExp) =>
  act(async () => void fireEvent.press(screen.getByRole('button', { name })))

/**
 * The anchors keep the key 2 from matching the button for a note of 20. The decimal point has a
 * spoken name instead of its sign.
 */
async function type(keys: string) {
  for (const key of keys) await press(key === '.' ? 'فاصلة عشرية' : new RegExp(`^${key}$`))
}

/**
 * Given props come last and override the defaults. A test that passes its own complete must look
 * at that mock, since the one returned here is then never called.
 */
function open(props: Partial<ComponentProps<typeof PaySheet>> = {}) {
  const complete = jest.fn(async () => {})
  render(
    <PaySheet
      visible
      round={1}
      total={12_350}
      methods={DEFAULT_PAYMENT_METHODS.slice(0, 3)}
      decimals={3}
      symbol="د.ل"
      printAfterSale={false}
      customerName={undefined}
      credit={0}
      onCustomer={() => {}}
      complete={complete}
      onClose={() => {}}
      {...props}
    />,
  )
  return complete
}

const FINISH = 'أتمّ البيع'

it('is finished by one tap for the exact amount in cash', async () => {
  const complete = open()
  await press(FINISH)
  expect(complete.mock.calls).toEqual([[[{ method: 'cash', amount: 12_350 }], false]])
})

// The note button goes back to cash although the card was chosen before it. The tender holds the
// full 20_000 and not the price; the change is 20_000 - 12_350 = 7_650.
it('gives change for a note, and prints when asked to', async () => {
  const complete = open()
  await press('بطاقة')
  await press('20')
  expect(screen.getByText(/7\.65/)).toBeTruthy()
  fireEvent.press(screen.getByRole('switch', { name: 'اطبع الإيصال' }))
  await press(FINISH)
  expect(complete.mock.calls).toEqual([[[{ method: 'cash', amount: 20_000 }], true]])
})

it('splits a payment over the methods that have no part in it yet, and takes a part back', async () => {
  const complete = open()
  const split = () => screen.getByRole('button', { name: 'قسّم الدفع' })
  expect(split()).toBeDisabled()
  await type('12.35')
  expect(split()).toBeDisabled()
  for (const _ of '12.35') await press('مسح رقم')

  for (const part of ['5', '2', '1']) {
    await type(part)
    await press('قسّم الدفع')
  }
  // The parts of 5, 2 and 1 left 4_350 to pay. Taking back the 2 raises that to 6_350, which stays
  // with the card, so the card appears twice in the result.
  await press(/^أزل تحويل مصرفي 2/)
  await press(FINISH)
  expect(complete.mock.calls).toEqual([
    [
      [
        { method: 'cash', amount: 5_000 },
        { method: 'card', amount: 1_000 },
        { method: 'card', amount: 6_350 },
      ],
      false,
    ],
  ])
})

// Only the first call fails. The second must carry the same tenders without anything being typed
// again, and its success clears the message.
it('stays with all that was typed when the sale is refused', async () => {
  const complete = jest.fn().mockRejectedValueOnce(new Error('اختر الزبون أولًا.'))
  open({ complete })
  await type('6')
  await press(FINISH)
  expect(screen.getByText('اختر الزبون أولًا.')).toBeTruthy()
  await press(FINISH)
  expect(complete.mock.calls[1]).toEqual(complete.mock.calls[0])
  expect(screen.queryByText('اختر الزبون أولًا.')).toBeNull()
})

// One deletion turns 60 into 6, and that alone must hide the message, without another attempt to
// finish.
it('reproaches nobody for an amount that he has put right', async () => {
  open({ complete: jest.fn().mockRejectedValueOnce(new Error('صحّح المبلغ.')) })
  await type('60')
  await press(FINISH)
  expect(screen.getByText('صحّح المبلغ.')).toBeTruthy()
  await press('مسح رقم')
  expect(screen.queryByText('صحّح المبلغ.')).toBeNull()
})

it('leaves all of it on the account of a customer', async () => {
  const complete = open({ customerName: 'ورشة الأمان' })
  await press('كله على الحساب')
  await press(FINISH)
  expect(complete.mock.calls).toEqual([[[], false]])
})

// The first credit leaves 12_350 - 5_000 = 7_350 for cash. The second is larger than the bill, so
// just 12_350 of it is spent and no tender is left.
it.each([
  { credit: 5_000, spends: 'من رصيده 5', takes: [{ method: 'cash', amount: 7_350 }] },
  { credit: 20_000, spends: 'من رصيده 12.35', takes: [] },
])('asks only for what $credit of credit leaves to be paid', async ({ credit, spends, takes }) => {
  const complete = open({ customerName: 'علي', credit })
  expect(screen.getByRole('heading', { name: 'الدفع: علي' })).toBeTruthy()
  expect(screen.getByText(spends)).toBeTruthy()
  expect(screen.queryByText(/^يبقى على الحساب/)).toBeNull()
  await press(FINISH)
  expect(complete.mock.calls).toEqual([[takes, false]])
})

it('leaves on his account what his credit does not cover, and takes no cash for it', async () => {
  const warningOf = jest.fn()
  const complete = open({ customerName: 'علي', credit: 5_000, warningOf })
  await press('كله على الحساب')
  expect(screen.getByText('من رصيده 5')).toBeTruthy()
  expect(screen.getByText(/^يبقى على الحساب/)).toBeTruthy()
  // The warning is asked about the whole unpaid sum, the 7_350 that remains plus the 5_000 from
  // credit. It is checked before finishing, because a further render would ask again.
  expect(warningOf.mock.calls).toEqual([[12_350]])
  await press(FINISH)
  expect(complete.mock.calls).toEqual([[[], false]])
})

// The part still being entered is warned of too, at first with the full 12_350. After the split
// the card keeps 5_000, and the rest moves to a method that has no warning.
it('warns of each part by the way in which it is paid', async () => {
  const warningOfTender = ({ method, amount }: Tender) => (method === 'card' ? `بطاقة ${amount}؟` : undefined)
  open({ customerName: 'علي', warningOfTender })
  expect(screen.queryByRole('status', { name: /؟/ })).toBeNull()
  await press('بطاقة')
  expect(screen.getByText('بطاقة 12350؟')).toBeTruthy()
  await type('5')
  await press('قسّم الدفع')
  expect(screen.getByText('بطاقة 5000؟')).toBeTruthy()
})

// A note of 20_000 covers the bill, so the credit shows untouched. With 350 typed instead, the
// full 12_000 is needed to reach 12_350.
it('takes what he hands over before his credit', async () => {
  const complete = open({ customerName: 'علي', credit: 12_000 })
  await press('20')
  expect(screen.getByText('رصيده 12')).toBeTruthy()
  for (const _ of '20') await press('مسح رقم')
  await type('0.35')
  expect(screen.getByText('من رصيده 12')).toBeTruthy()
  expect(screen.queryByText(/^يبقى على الحساب/)).toBeNull()
  await press(FINISH)
  expect(complete.mock.calls).toEqual([[[{ method: 'cash', amount: 350 }], false]])
})

// The typed name is handed on without an id, and the sheet itself does not save it.
it('hands on a customer who is named here', async () => {
  await openTestBusiness()
  const onCustomer = jest.fn()
  open({ onCustomer })
  await press('اختر زبونًا')
  fireEvent.changeText(screen.getByPlaceholderText('ابحث بالاسم أو رقم الهاتف'), 'منى')
  await press(/منى/)
  expect(onCustomer).toHaveBeenCalledWith({ name: 'منى' })
})
