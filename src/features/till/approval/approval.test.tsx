/*
 * Drives the approval hook through the sheet that it draws. A small component renders that sheet
 * and puts the hook's latest result in a module variable, so a test can call `ask` and then answer
 * it with the buttons on screen. Each test of the group begins with a test business, the PIN 2580
 * and a cashier at the till. The last test stands apart and walks through the sheet that sets a
 * PIN.
 */
import { act, fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import * as service from '@/platform/service'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { setMyPin } from '@/store/webService/approvals'
import { requireUser } from '@/store/webService/askService'
import { PinSetSheet } from './PinSetSheet'
import { useApproval } from './useApproval'

/**
 * `getByRole` throws unless exactly one button bears the name, so each press also checks that the
 * button is there.
 */
const press = (name: string) => fireEventAsync.press(screen.getByRole('button', { name }))

async function type(digits: string) {
  for (const digit of digits) await press(digit)
}

/**
 * Replaced at each render of `Till`. Read it through `flow` each time, since a copy of `asking`
 * taken before an ask would stay false.
 */
let flow: ReturnType<typeof useApproval>

function Till() {
  flow = useApproval()
  return flow.sheet
}

describe('an approval', () => {
  beforeEach(async () => {
    await openTestBusiness()
    // Must be done before the cashier takes over and the till is drawn: the hook counts the
    // approvers, and with none it passes `anyPin: false`.
    await setMyPin('2580', 'أمل')
    await continueAs('cashier')
    await renderAsync(<Till />)
    await act(() => new Promise((resolve) => setTimeout(resolve, 20)))
  })

  it('is not asked for below the limit', async () => {
    expect(await flow.ask('void', { amount: 100_000 })).toBeUndefined()
    expect(flow.asking).toBe(false)
  })

  it('is given up when another is asked for, which begins with an empty PIN', async () => {
    // The promise travels inside an object because an async function waits for a promise that it
    // returns: `act` would then hang on an answer that comes only later.
    const first = await act(async () => ({ answer: flow.ask('void', { amount: 200_000 }) }))
    // One digit short of the PIN, so that leftovers would show if the second ask kept them.
    await type('258')
    const second = await act(async () => ({ answer: flow.ask('discount', { pct: 15 }) }))
    expect(await first.answer).toBeNull()
    expect(screen.getByText('خصم كبير')).toBeTruthy()
    expect(screen.getByLabelText('لم يُكتب رقم بعد')).toBeTruthy()

    await press('تراجع')
    expect(await second.answer).toBeNull()
  })

  it.each([
    { swallowed: 'his token', spy: () => jest.spyOn(requireUser(), 'getIdToken') },
    { swallowed: 'the request', spy: () => jest.spyOn(service, 'sendToService') },
  ])('can be done without after some seconds on a line that swallows $swallowed', async ({ spy }) => {
    // A promise that never settles stands for a line that hangs instead of failing, so only a
    // timer can end the wait.
    const swallow = spy().mockReturnValue(new Promise<never>(() => {}))
    const asked = await act(async () => ({ answer: flow.ask('discount', { pct: 15 }) }))
    await type('2580')
    // Must come before the press, so that a timer started by it runs on the fake clock and ten
    // seconds pass at once.
    jest.useFakeTimers()
    await press('وافِق')
    await act(() => jest.advanceTimersByTimeAsync(10_000))
    jest.useRealTimers()
    swallow.mockRestore()
    await press('تابع بلا موافقة')
    // Neither null, which would stop the sale, nor undefined, which would mean that no consent was
    // needed.
    expect(await asked.answer).toEqual({ offline: true })
  })
})

it('takes a new PIN only when it was typed twice alike, and not one digit over and over', async () => {
  await openTestBusiness()
  const onDone = jest.fn()
  await renderAsync(<PinSetSheet visible replacing={false} name="أمل" onClose={jest.fn()} onDone={onDone} />)
  await type('7777')
  await press('التالي')
  expect(screen.getByText(/سهل التخمين/)).toBeTruthy()

  await type('2580')
  await press('التالي')
  await type('2581')
  await press('احفظ الرمز')
  expect(screen.getByText('الرمزان مختلفان. اكتبه من جديد.')).toBeTruthy()

  for (const button of ['التالي', 'احفظ الرمز']) {
    // One digit more than the six that a PIN may have, typed the same way in both steps.
    await type('2580369')
    await press(button)
  }
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)))
  // Once in all: the refused PIN and the unlike pair must not have reported anything.
  expect(onDone).toHaveBeenCalledTimes(1)
})
