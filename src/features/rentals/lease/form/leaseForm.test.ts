/*
 * Pins how typed lease texts follow one another and what is saved of them, with the day fixed and
 * three decimals, so that "500" stands for 500_000. Most cases lay a few texts over one blank new
 * lease; the last starts from a stored one.
 */
import { aLease } from '@/core/trade/testing/fixtures'
import { firstBills } from './firstBills'
import { firstBillOf, leaseInputOf, movedTo, openingTexts, rentFor } from './leaseForm'

const TODAY = '2025-03-10'
const blank = openingTexts(undefined, 3, TODAY)
const inputOf = (texts: Partial<typeof blank>) => leaseInputOf({ ...blank, ...texts }, undefined, 3, TODAY)

it('lets the rent follow the unit until the user types his own', () => {
  const [five, six, none] = [{ rent: 500_000 }, { rent: 600_000 }, {}]
  expect(rentFor(five, '', undefined, 3)).toBe('500')
  // "500" equals the rent of the unit before, so it counts as filled in and gives way to 600.
  expect(rentFor(six, '500', five, 3)).toBe('600')
  // 550 differs from the 600 of the unit before, so it is the user's own and stays.
  expect(rentFor(five, '550', six, 3)).toBe('550')
  expect(rentFor(five, '600', none, 3)).toBe('600')
  // A picked unit without a rent has nothing to fill in, so even a text that was followed stays.
  expect(rentFor(none, '600', six, 3)).toBe('600')
})

it('moves the end with the start while the term is a usual one', () => {
  expect(movedTo('2025-04-01', blank)).toEqual({ startOn: '2025-04-01', endOn: '2026-03-31' })
  // From 10 March no usual term ends on 31 December, so this end counts as picked and does not
  // move.
  expect(movedTo('2025-04-01', { ...blank, endOn: '2025-12-31' }).endOn).toBe('2025-12-31')
})

// NaN is not replaced by the default grace days, because `??` gives way on null and undefined
// alone.
it.each([
  { typed: '', saved: { graceDays: 5, increasePct: undefined } },
  { typed: '٧', saved: { graceDays: 7, increasePct: 7 } },
  { typed: '1.2.3', saved: { graceDays: Number.NaN, increasePct: Number.NaN } },
])('reads "$typed" as a number of days or percent', ({ typed, saved }) => {
  expect(inputOf({ graceDays: typed, increasePct: typed })).toMatchObject(saved)
})

it('sends a phone only for a tenant who is typed by name', () => {
  const phone = ' 0912345678 '
  expect(inputOf({ tenant: { name: 'سالم ' }, phone })).toMatchObject({
    customerName: 'سالم',
    customerPhone: '0912345678',
  })
  expect(inputOf({ tenant: { id: 'salem', name: 'سالم' }, phone }).customerPhone).toBeUndefined()
})

it('bills from a day inside the term, and says what comes at once', () => {
  const late = { ...blank, startOn: '2025-01-01', endOn: '2025-12-31', rent: '100' }
  expect(firstBillOf(late, TODAY).firstBillOn).toBe('2025-03-01')
  expect(firstBillOf({ ...late, endOn: '2025-02-15' }, TODAY).firstBillOn).toBe('2025-01-01')
  // The periods of January, February and March have begun by 10 March, which makes 3 × 100_000 due
  // at once.
  expect(firstBills(inputOf({ ...late, firstBillOn: '2025-01-01' }), TODAY)).toMatchObject({
    due: 3,
    dueAmount: 300_000,
    next: { start: '2025-04-01' },
  })
})

it('leaves the first bill of a stored lease as it is', () => {
  const lease = aLease({ firstBillOn: '2024-05-10' })
  expect(leaseInputOf(openingTexts(lease, 3, TODAY), lease, 3, TODAY)).toMatchObject({
    rent: lease.rent,
    firstBillOn: undefined,
  })
})
