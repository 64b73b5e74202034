/*
 * Checks the money side of deliveries: settling with a driver, what drivers still carry, and what
 * was settled within a cashier's shift. The trips are fixture orders that differ in driver, hour
 * and bills. An order counts as settled or still carried according to whether its sale is among
 * the live ids passed in.
 */
import { driverHoldings, driverReconciliation, handoverPlan, holdingLine } from './handover'
import { anOrder } from './testing/fixtures'

const at = (hour: number) => `2026-03-10T${hour}:00:00.000Z`

const trip = (id: string, driverId: string, hour: number, fields = {}) =>
  anOrder({ id, channel: 'delivery', stage: 'out', driverId, driverName: 'علي', outAt: at(hour), ...fields })

// A negative count asks for the amount again, although the shortfall is still worked out as 10,000
// − (−1) = 10,001. A real shortfall blocks until it is recorded as something. As an expense it
// passes even when advances are not allowed; as an advance it does not. Money over the due amount
// blocks nothing.
it.each([
  { due: 0, counted: 0, terms: {}, blocking: 'اختر الطلبات التي حاسبت عليها.' },
  { due: 10_000, counted: -1, terms: {}, shortfall: 10_001, blocking: 'اكتب المبلغ المستلم من السائق.' },
  { due: 10_000, counted: 12_000, terms: {}, over: 2_000 },
  { due: 10_000, counted: 8_000, terms: {}, shortfall: 2_000, blocking: 'المبلغ ناقص. اختر كيف يُسجَّل العجز.' },
  { due: 10_000, counted: 8_000, terms: { shortfallAs: 'expense', canAdvance: false }, shortfall: 2_000 },
  {
    due: 10_000,
    counted: 8_000,
    terms: { shortfallAs: 'advance', employeeId: 'ali', canAdvance: false },
    shortfall: 2_000,
    blocking: 'تسجيل السلفة يحتاج صلاحية المصروفات. سجّل العجز مصروفًا.',
  },
] as const)('plans a handover of $counted for $due: $blocking', ({ terms, ...plan }) => {
  expect(handoverPlan(plan.due, plan.counted, terms)).toEqual({ shortfall: 0, over: 0, ...plan })
})

it('counts what each driver still carries, from his first trip on', () => {
  const orders = [
    trip('late', 'e:ali', 12),
    trip('first', 'e:ali', 10),
    trip('paid', 'e:ali', 9, { bills: { sale: { at: at(13), lineKeys: [] } } }),
    trip('back', 'e:ali', 9, { stage: 'ready', driverId: undefined, outAt: undefined }),
    trip('other', 'm:omar', 11, { driverName: '' }),
  ]
  const holdings = driverHoldings(orders, new Set(['sale']), 3)
  // The late trip comes first in the input but second here. The billed order is left out, and so
  // is the one taken back from its driver.
  expect(holdings.map(({ driverId, orders }) => [driverId, ...orders.map(({ order }) => order.id)])).toEqual([
    ['e:ali', 'first', 'late'],
    ['m:omar', 'other'],
  ])
  // Each fixture order comes to 8,000, which reads as 8 at three decimals.
  expect(holdings.map((holding) => holdingLine(holding, 3))).toEqual([
    'السائق علي معه طلبين بقيمة 16',
    'السائق بدون اسم معه طلب واحد بقيمة 8',
  ])
})

it("reconciles a cashier's shift with what was handed to him in it", () => {
  const billed = (id: string, hour: number, by?: string) =>
    trip(id, 'e:ali', 9, { bills: { [id]: { at: at(hour), by, lineKeys: [] } } })
  const orders = [
    billed('his', 11, 'huda'),
    billed('anothers', 11, 'omar'),
    billed('before', 10, 'huda'),
    billed('unsigned', 14),
    trip('out', 'e:ali', 12),
  ]
  const live = new Set(['his', 'anothers', 'before', 'unsigned'])
  const shift = { openedAt: at(11), closedAt: at(14), openedBy: 'huda' }
  // Two of the four sales count: the one huda billed at the opening hour and the unsigned one at
  // the closing hour, so both edges belong to the shift. Omar's sale and the one from 10:00 do
  // not. The unbilled trip is what the driver still holds.
  expect(driverReconciliation(orders, shift, live, () => 8_000, 3)).toEqual([
    {
      driverId: 'e:ali',
      driverName: 'علي',
      settled: 2,
      settledTotal: 16_000,
      holding: 1,
      holdingTotal: 8_000,
    },
  ])
})
