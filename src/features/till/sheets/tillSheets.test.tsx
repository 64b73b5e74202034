/*
 * Drives the till's sheets as a cashier would, by pressing buttons found by their names, and
 * checks what reaches the callbacks. The helpers press one button or type a run of keys on the
 * keypad, and a shared set of props gives each sheet three decimals. Amounts typed as 2 are
 * therefore expected as 2,000.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import type { ComponentProps } from 'react'

import { EMPTY_CART } from '@/core/till/cart'
import { aCartLine } from '@/core/till/testing/fixtures'
import { DiscountSheet } from './DiscountSheet'
import { FreeItemSheet } from './FreeItemSheet'
import { HeldSheet } from './HeldSheet'
import { OpenShiftSheet } from './OpenShiftSheet'
import { VoidListSheet } from './VoidListSheet'

/**
 * The name may be a pattern, for buttons whose label has more in it, such as the currency symbol.
 */
const press = (name: string | RegExp) => act(() => fireEvent.press(screen.getByRole('button', { name })))

/**
 * Each character is the name of a keypad button, so 15 presses 1 and then 5.
 */
const type = (keys: string) => {
  for (const key of keys) press(key)
}

const frame = { visible: true, round: 1, decimals: 3, symbol: 'د.ل' }

describe('the discount sheet', () => {
  // The given props are spread last, so a test can replace the callbacks. The mocks returned are
  // then not the ones in use, which matters for onApply in the refusal test.
  function open(props: Partial<ComponentProps<typeof DiscountSheet>> = {}) {
    const [onApply, onClose] = [jest.fn(async () => true), jest.fn()]
    const current = EMPTY_CART.discount
    render(<DiscountSheet {...frame} {...{ current, subtotal: 10_000, onApply, onClose }} {...props} />)
    return { onApply, onClose }
  }

  // The first two cases pass the caps: 15 means 15,000 against a subtotal of 10,000, and 150 is
  // over 100 percent. The third is within them and goes through as typed.
  it.each([
    { mode: /^مبلغ/, keys: '15', applied: { mode: 'amount', value: 10_000 } },
    { mode: 'نسبة %', keys: '150', applied: { mode: 'percent', value: 100 } },
    { mode: 'نسبة %', keys: '5', applied: { mode: 'percent', value: 5 } },
  ])('reads $keys as $applied, and closes', async ({ mode, keys, applied }) => {
    const { onApply, onClose } = open()
    type(keys)
    // The mode is pressed after the keys, so the digits must survive the change of mode.
    press(mode)
    await press('طبّق')
    expect(onApply).toHaveBeenCalledWith(applied)
    expect(onClose).toHaveBeenCalled()
  })

  it('stays when the discount was not approved', async () => {
    const { onClose } = open({ current: { mode: 'percent', value: 20 }, onApply: async () => false })
    // 20 percent of 10,000 is 2,000, which reads as 2 with three decimals.
    expect(screen.getByText('يُخصم 2 د.ل من 10')).toBeTruthy()
    await press('طبّق')
    expect(onClose).not.toHaveBeenCalled()
  })

  it('takes a discount away', async () => {
    const { onApply } = open({ current: { mode: 'percent', value: 20 } })
    await press('بدون خصم')
    expect(onApply).toHaveBeenCalledWith({ mode: 'amount', value: 0 })
  })
})

it('adds a free item once it has a price', () => {
  const onAdd = jest.fn()
  render(<FreeItemSheet {...frame} onAdd={onAdd} onClose={() => {}} />)
  // There is no price yet, so this press must do nothing; the single call expected at the end
  // proves it.
  press('أضفه إلى الفاتورة')
  fireEvent.changeText(screen.getByLabelText('اسم الصنف'), ' كيس ')
  type('2')
  press('أضفه إلى الفاتورة')
  expect(onAdd.mock.calls).toEqual([['كيس', 2_000]])
})

it('lists held sales newest first, and deletes one only at the second tap', () => {
  const held = [
    { ...EMPTY_CART, id: 'first', heldAt: '2024-05-01T08:00:00.000Z', lines: [aCartLine()] },
    {
      ...EMPTY_CART,
      id: 'second',
      heldAt: '2024-05-01T09:00:00.000Z',
      customerName: 'منى',
      lines: [aCartLine(), aCartLine({ key: 'other', qty: 1.5 })],
    },
  ]
  const onDrop = jest.fn()
  render(
    <HeldSheet {...frame} held={held} taxRate={0} onRecall={() => {}} onDrop={onDrop} onClose={() => {}} />,
  )
  // The newer sale comes first. Its line of 1.5 counts as one piece beside the two of the default
  // line, which makes three, and the dots stand for its second line.
  expect(screen.getAllByText(/قطع/).map((text) => text.props.children)).toEqual([
    '3 قطع · أرز…',
    'قطعتين · أرز',
  ])

  // Looked up anew for each tap, because an armed row loses its bin. The first tap arms the newer
  // sale, so the bin at place 0 is then that of the older one. Tapping it arms the older and gives
  // the newer its bin back, which leaves one bin and one sale to delete.
  const bins = () => screen.getAllByRole('button', { name: 'حذف الفاتورة المعلّقة' })
  for (const at of [0, 0]) {
    const bin = bins()[at]
    if (bin) fireEvent.press(bin)
  }
  expect(bins()).toHaveLength(1)
  press('احذفها')
  expect(onDrop.mock.calls).toEqual([['first']])
})

it('says why a shift does not open, and opens one with an empty drawer', async () => {
  // Only the first call fails. The second answers undefined, which counts as success and closes
  // the sheet.
  const onOpenShift = jest.fn().mockRejectedValueOnce(new Error('سجّل الدخول أولًا.'))
  const onClose = jest.fn()
  render(<OpenShiftSheet {...frame} required onOpenShift={onOpenShift} onClose={onClose} />)
  await press('افتح الوردية وابدأ البيع')
  expect(screen.getByText('سجّل الدخول أولًا.')).toBeTruthy()
  expect(onClose).not.toHaveBeenCalled()
  await press('افتح الوردية وابدأ البيع')
  expect(onOpenShift.mock.calls).toEqual([[0], [0]])
  expect(onClose).toHaveBeenCalled()
})

it('offers no sale that was voided before', () => {
  const sale = { at: '09:05', total: 1_000, done: false }
  const sales = [
    { ...sale, id: 'a', number: '12' },
    { ...sale, id: 'b', number: '13', done: true },
  ]
  const onPick = jest.fn()
  render(<VoidListSheet {...frame} sales={sales} onPick={onPick} onClose={() => {}} />)
  press(/12/)
  // Sale 13 is done, so its press must leave no call behind.
  press(/13/)
  expect(onPick.mock.calls).toEqual([['a']])
})
