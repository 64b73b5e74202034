/*
 * Drives the handover, driver and cancel sheets as a user would, by visible text and accessibility
 * role, and checks what each passes to its callback. The handover cases share one driver with two
 * orders and a helper that renders the sheet with defaults. The callbacks are mocks; just one case
 * opens a test business, because it needs another cashier's shift.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import type { ComponentProps } from 'react'

import { anOrder } from '@/core/food/testing/fixtures'
import { aShift } from '@/core/money/testing/fixtures'
import { LedgerRefusal } from '@/core/values/refusal'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { CancelSheet } from './CancelSheet'
import { DriverSheet } from './DriverSheet'
import { HandoverSheet } from './HandoverSheet'

/**
 * `getByRole` throws when nothing matches, so each press also asserts that the control is on
 * screen.
 */
const press = (name: string | RegExp, role: 'button' | 'checkbox' | 'radio' = 'button') =>
  act(async () => {
    // Nobody waits here for what the button starts.
    fireEvent.press(screen.getByRole(role, { name }))
  })

/**
 * What the driver and cancel sheets both need around their own props.
 */
const frame = { visible: true, round: 1, orderNumber: '7', onClose: () => {} }

describe('the handover', () => {
  // The id doubles as the order number, so a row can be found by a label such as the one for order
  // 2.
  const held = (id: string, total: number) => ({
    order: anOrder({ id, number: id, customerName: 'سالم' }),
    total,
  })
  // At three decimals these are 20 and 15, so 35 is due while both are ticked.
  const orders = [held('1', 20_000), held('2', 15_000)]
  // This driver id is one that may take an advance; the id starting with `m:` further down may
  // not.
  const holding = { driverId: 'e:ali', driverName: 'علي', orders, total: 35_000 }

  function open(props: Partial<ComponentProps<typeof HandoverSheet>> = {}) {
    const onConfirm = jest.fn(async () => {})
    const rest = { decimals: 3, symbol: 'د.ل', canAdvance: true, onConfirm, onClose: () => {} }
    // The props of a case come last, so they override the defaults.
    render(<HandoverSheet holding={holding} {...rest} {...props} />)
    return onConfirm
  }
  const amount = () => screen.getByLabelText('المبلغ المستلم')
  const count = (text: string) => act(async () => fireEvent.changeText(amount(), text))

  // Unticking order 2 brings the untouched field from 35 to 20. After 30 is typed the field no
  // longer follows: it is 10 over at first, and 5 short once order 2 is ticked again.
  it('follows what is due until an amount is typed', async () => {
    const onConfirm = open()
    await press('طلب 2، سالم', 'checkbox')
    expect(amount().props.value).toBe('20')
    await count('30')
    expect(screen.getByText('زيادة 10 د.ل تبقى في الدرج')).toBeTruthy()
    await press('طلب 2، سالم', 'checkbox')
    expect(amount().props.value).toBe('30')
    // This choice exists only because 30 against 35 leaves a shortfall.
    await press('سلفة على السائق')
    await press('تأكيد المحاسبة')
    const driver = { id: 'e:ali', name: 'علي' }
    expect(onConfirm).toHaveBeenCalledWith({
      driver,
      orderIds: ['1', '2'],
      counted: 30_000,
      shortfallAs: 'advance',
    })
  })

  it('asks whether the cash goes into the drawer that a cashier has open', async () => {
    await openTestBusiness({ shifts: [aShift({ openedBy: 'khaled', openedByName: 'خالد' })] })
    const onConfirm = open()
    await act(async () => fireEvent.press(screen.getByRole('switch', { name: 'إلى درج خالد' })))
    await press('تأكيد المحاسبة')
    expect(onConfirm).toHaveBeenCalledWith(expect.objectContaining({ drawerOf: 'khaled' }))
  })

  // Both blocking reasons are met in turn: first the missing amount, then no order left ticked.
  // The missing amount must not show up as a shortfall either.
  it('takes an empty amount for none, and not for nothing handed over', async () => {
    const onConfirm = open()
    await count('')
    expect(screen.getByText('اكتب المبلغ المستلم من السائق.')).toBeTruthy()
    expect(screen.queryByText(/^العجز/)).toBeNull()
    for (const number of ['1', '2']) await press(`طلب ${number}، سالم`, 'checkbox')
    expect(screen.getByText('اختر الطلبات التي حاسبت عليها.')).toBeTruthy()
    // The button is disabled by then, so the press must reach nothing.
    await press('تأكيد المحاسبة')
    expect(onConfirm).not.toHaveBeenCalled()
  })

  // Two ways to lose the advance: the driver is no employee, or the cashier may not give one. In
  // both, the choice is replaced by a fixed line.
  it.each([
    { who: 'a member of the team', props: { holding: { ...holding, driverId: 'm:ali' } } },
    { who: 'an employee, by a cashier', props: { canAdvance: false } },
  ])('writes what $who lacks down as an expense', async ({ props }) => {
    const onConfirm = open(props)
    // Arabic digits have to be read as 30, which is 5 short of the 35 due.
    await count('٣٠')
    expect(screen.getByText('يُسجَّل مصروفًا (عجز سائق).')).toBeTruthy()
    expect(screen.queryByText('سلفة على السائق')).toBeNull()
    await press('تأكيد المحاسبة')
    expect(onConfirm).toHaveBeenCalledWith(expect.objectContaining({ shortfallAs: 'expense' }))
  })
})

it('sends an order out with one driver, however many are tapped, and says why it could not', async () => {
  // Takes the `reject` of the pending promise once `onPick` is called, so the sheet stays busy
  // until the case decides to fail it.
  let fail = (_error: Error) => {}
  const onPick = jest.fn(() => new Promise<void>((_resolve, reject) => (fail = reject)))
  const drivers = ['علي', 'فرج'].map((name) => ({ id: name, name }))
  render(<DriverSheet {...frame} drivers={drivers} onPick={onPick} />)
  await press('خرج مع علي')
  await press('خرج مع فرج')
  // The second driver was tapped while the first was still pending, so only the first may arrive.
  expect(onPick.mock.calls).toEqual([[drivers[0]]])
  await act(async () => fail(new LedgerRefusal('هذا الطلب لم يعد مفتوحًا.')))
  expect(screen.getByText('هذا الطلب لم يعد مفتوحًا.')).toBeTruthy()
})

it('cancels with the reason that is chosen last, and never without one', async () => {
  const onCancelOrder = jest.fn(async () => {})
  render(<CancelSheet {...frame} onCancelOrder={onCancelOrder} />)
  await press('غير ذلك', 'radio')
  // Spaces alone count as no reason.
  await act(async () => fireEvent.changeText(screen.getByPlaceholderText('اكتب السبب'), '  '))
  await press('إلغاء الطلب')
  expect(screen.getByText('اكتب سبب الإلغاء.')).toBeTruthy()
  await act(async () => fireEvent.changeText(screen.getByPlaceholderText('اكتب السبب'), 'تأخر'))
  // The typed text is still in state here, but a fixed row now outranks it.
  await press('ألغاه الزبون', 'radio')
  await press('إلغاء الطلب')
  expect(onCancelOrder.mock.calls).toEqual([['ألغاه الزبون']])
})
