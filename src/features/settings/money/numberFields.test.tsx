/*
 * Runs the two number fields against a test business and compares what the input shows with what
 * is stored. Each case types, waits for the delayed save to finish and then looks at both, since
 * the two may rightly differ.
 */
import { act, renderHook } from '@testing-library/react-native'

import type { TextBinding } from '@/features/settings/useSettingText'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { useNextNumberField, useTaxField } from './numberFields'

/**
 * The wait is in real time and has to outlast the fields' saving delay, or the checks would run
 * before anything is written.
 */
async function typeAndPause(field: { current: TextBinding }, text: string) {
  act(() => field.current.onChangeText(text))
  await act(async () => {
    await new Promise((resolve) => setTimeout(resolve, 520))
    await writesAnswered()
  })
}

// This 7 is what the cases below expect to find when the typed text is not accepted.
beforeEach(() => openTestBusiness({ settings: { nextNumber: 7 } }))

it('keeps the point of a tax that is typed slowly, and still follows another phone', async () => {
  const { result, unmount } = renderHook(useTaxField)
  await typeAndPause(result, '2.')
  // The store holds 2 while the input still says "2.". Writing the stored number back would take
  // the point away before the next digit.
  expect([result.current.value, getData().settings?.defaultTaxRate]).toEqual(['2.', 2])

  // A stored value that did not come from the typing replaces the text, and a zero rate is shown
  // as an empty field.
  await act(() => seed({ settings: { defaultTaxRate: 0 } }))
  expect(result.current.value).toBe('')
  unmount()
})

it.each([
  { typed: '12.7', stored: 12, shown: '12' },
  { typed: '0.5', stored: 7, shown: '0.5' },
  { typed: '', stored: 7, shown: '' },
])('leaves the next number at $stored after "$typed"', async ({ typed, stored, shown }) => {
  const { result, unmount } = renderHook(useNextNumberField)
  await typeAndPause(result, typed)
  expect([result.current.value, getData().settings?.nextNumber]).toEqual([shown, stored])
  unmount()
})

it('saves nothing for a member who may not manage the settings', async () => {
  await continueAs('cashier')
  const { result, unmount } = renderHook(useTaxField)
  await typeAndPause(result, '9')
  expect(getData().settings?.defaultTaxRate).toBe(0)
  unmount()
})
