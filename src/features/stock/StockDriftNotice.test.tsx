/*
 * Follows the notice from a fresh drift to its repair: silent while the drift settles, then naming
 * products, then gone once the stored stock matches the moves.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'

import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { StockDriftNotice } from './StockDriftNotice'

const NAMES = ['أرز', 'سكر', 'شاي', 'ملح']

/** By its moves, each holds 7. */
const drifting = (count: number) =>
  NAMES.slice(0, count).map((name) => aProduct({ id: name, name, stock: 9, costAnchor: { qty: 7, cost: 1 } }))

/**
 * Wrapped in `act` so that the state set by the timer is drawn before the next check.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTime(ms))

afterEach(() => jest.useRealTimers())

it('waits until the drift has settled, names three products, and stores the difference', async () => {
  await openTestBusiness({ catalog: drifting(4), stockMoves: [aStockMove({ productId: 'other' })] })
  // Only the timers need faking; microtasks and `setImmediate` stay real so that promises and
  // rendering go on.
  jest.useFakeTimers({ doNotFake: ['queueMicrotask', 'nextTick', 'setImmediate', 'performance', 'Date'] })
  render(<StockDriftNotice />)
  // One millisecond short of the 4000 that the notice waits.
  await pass(3_999)
  expect(screen.queryByRole('status')).toBeNull()
  await pass(1)
  expect(screen.getByText('4 أصناف كميتها لا تطابق حركاتها')).toBeTruthy()
  expect(screen.getByText(/^أرز، سكر، شاي وغيرها\. الحركات هي الصحيحة/)).toBeTruthy()

  jest.useRealTimers()
  await act(async () => {
    fireEvent.press(screen.getByText('صحّح من الحركات'))
    await writesAnswered()
  })
  expect(NAMES.map((id) => storedRow('catalog', id)?.stock)).toEqual([7, 7, 7, 7])
  expect(screen.queryByRole('status')).toBeNull()

  // Three products drift now where four had settled, so the notice has to wait again.
  await act(() => seed({ catalog: drifting(3) }))
  expect(screen.queryByRole('status')).toBeNull()
})
