/*
 * Draws a count of two and looks for its phrase; `getByText` throws when nothing matches, so the
 * lookup itself decides the test.
 */
import { render, screen } from '@testing-library/react-native'

import { NOUNS } from '@/core/values/counted'
import { Count } from './Count'

it.each([
  { isObject: undefined, phrase: 'مورّدان' },
  { isObject: true, phrase: 'مورّدين' },
])('says two by itself, and after a verb (%o)', ({ phrase, isObject }) => {
  render(<Count n={2} of={NOUNS.supplier} isObject={isObject} />)
  expect(screen.getByText(phrase)).toBeTruthy()
})
