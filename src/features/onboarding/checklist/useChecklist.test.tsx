/*
 * Runs the checklist hook against a seeded test business and reads the ids of the steps it offers.
 * Plain calls first pin the two functions beneath it: the age limit of a new business and the
 * search for its first record. The other cases go through the store: they open a business with
 * given settings and invoices, may switch to another role, and then mount the hook.
 */
import { act, renderHook } from '@testing-library/react-native'

import { invoiceImportMarker } from '@/core/records/marks'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { resetTours } from '@/features/onboarding/tours/tourState'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { firstRecordAt, isNewBusiness } from './newBusiness'
import { useChecklist } from './useChecklist'

const DAY = 24 * 60 * 60 * 1000
const daysAgo = (days: number) => new Date(Date.now() - days * DAY).toISOString()

/**
 * Mounts the hook for a single reading, so a call sees the business and the role of that moment.
 * Undefined means that no checklist is offered.
 */
function openSteps() {
  const { result, unmount } = renderHook(useChecklist)
  unmount()
  return result.current?.steps.map(({ id }) => id)
}

// With now at 0, the limit lies at -1,209,600,000 ms: one millisecond later is still new, the
// limit itself is not.
it.each([
  { first: undefined, isNew: true },
  { first: -14 * DAY + 1, isNew: true },
  { first: -14 * DAY, isNew: false },
])('a business whose first record is at $first from now', ({ first, isNew }) => {
  expect(isNewBusiness(first, 0)).toBe(isNew)
})

it('takes the earliest record, and stops where one is early enough', () => {
  const lists = [
    undefined,
    [
      { date: '2024-01-05', createdAt: '2026-03-01T10:00:00.000Z' },
      { date: 'soon', createdAt: '' },
    ],
    [{ date: '2025-01-01' }],
  ]
  // The first entry counts by its createdAt in 2026, not by its date in 2024, and the unreadable
  // one is passed over, so 2025-01-01 is the earliest.
  expect(firstRecordAt(lists)).toBe(Date.parse('2025-01-01'))
  // March 1 already lies before the given March 2, so the search ends before it reaches the list
  // of 2025.
  expect(firstRecordAt(lists, Date.parse('2026-03-02'))).toBe(Date.parse('2026-03-01T10:00:00.000Z'))
  expect(firstRecordAt([[{ date: 'soon' }]])).toBeUndefined()
})

describe('the first steps', () => {
  const shop = { businessType: 'retail' } as const

  it('come with a trade that was chosen, in a new business, to whoever sells', async () => {
    await openTestBusiness({ settings: shop })
    expect(openSteps()).toEqual(['product', 'packs', 'purchase', 'sale'])
    await continueAs('accountant')
    expect(openSteps()).toBeUndefined()

    await openTestBusiness()
    expect(openSteps()).toBeUndefined()
  })

  it('stay when an old debt is typed in, and not where sales of last year were imported', async () => {
    // Dated 300 days back but entered today: only with the import marker does its old date end the
    // newness.
    const old = anInvoice({ date: daysAgo(300).slice(0, 10), createdAt: daysAgo(0) })
    await openTestBusiness({ settings: shop, invoices: [old] })
    expect(openSteps()).toContain('product')
    await openTestBusiness({ settings: shop, invoices: [{ ...old, notes: invoiceImportMarker('17') }] })
    expect(openSteps()).toBeUndefined()
  })

  it('leave out what the user may not open', async () => {
    await openTestBusiness({ settings: { businessType: 'restaurant' } })
    const ofOwner = openSteps()
    await continueAs('cashier')
    expect(ofOwner?.filter((id) => !openSteps()?.includes(id))).toEqual([
      'zones',
      'apps',
      'purchase',
      'staff',
    ])
  })

  it('stay hidden until the tours begin anew', async () => {
    await openTestBusiness({ settings: shop })
    const { result } = renderHook(useChecklist)
    const other = renderHook(useChecklist)
    act(() => result.current?.hide())
    // Hiding through one mounted hook must reach the other as well, since both read the same
    // state.
    expect([result.current, other.result.current]).toEqual([undefined, undefined])
    act(resetTours)
    expect(result.current?.steps).toHaveLength(4)
  })
})
