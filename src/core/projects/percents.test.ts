/*
 * Checks that differently typed separators, digits and signs clean to one form.
 */
import { cleanTypedPercent } from './percents'

it.each(['2,5', '2.5', '٢٫٥', '٢،٥', '2.5%'])('reads the typed percent %s as 2.5', (typed) => {
  expect(cleanTypedPercent(typed)).toBe('2.5')
})
