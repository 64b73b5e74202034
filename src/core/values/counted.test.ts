/*
 * Checks that the noun's form follows the count, in counted phrases and as a subject.
 */
import { counted, countedSubject, NOUNS } from './counted'

// The last two digits decide: 1,103 ends in 03 and takes the plural.
it.each([
  [0, '0 يومًا'],
  [1, 'يوم واحد'],
  [-2, 'يومين'],
  [3, '3 أيام'],
  [3.5, '3.5 يومًا'],
  [10, '10 أيام'],
  [11, '11 يومًا'],
  [102, '102 يومًا'],
  [1_103, '1,103 أيام'],
])('counts %p days', (count, phrase) => {
  expect(counted(count, NOUNS.day)).toBe(phrase)
})

it.each([
  [1, 'سجل آخر'],
  [2, 'سجلان آخران'],
  [3, '3 سجلات أخرى'],
])('counts %p records that do something', (count, phrase) => {
  expect(countedSubject(count, NOUNS.otherRecord)).toBe(phrase)
})
