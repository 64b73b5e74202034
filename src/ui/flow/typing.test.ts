/*
 * Checks `typedDecimal` in two ways: single edits of a text whose marks did not come from the
 * comma key, and whole runs of keys where each result feeds the next.
 */
import { type TypedDecimal, typedDecimal } from './typing'

// Pasting "1,250" over "1" keeps its comma, because the "250" after the comma was not in the old
// text.
it.each([
  { why: 'a comma typed in the middle', before: '125', after: '12,5', text: '12.5' },
  { why: 'a comma typed over a selection', before: '125', after: ',', text: '.' },
  { why: 'a comma typed behind an old one', before: '1,250', after: '1,250,', text: '1,250.' },
  { why: 'a digit typed behind an old comma', before: '1,250', after: '1,2500', text: '1,2500' },
  { why: 'a digit typed before an old comma', before: '1,250', after: '15,250', text: '15,250' },
  { why: 'a digit deleted before an old comma', before: '12,500', after: '1,500', text: '1,500' },
  { why: 'a pasted amount', before: '', after: '1,250', text: '1,250' },
  { why: 'pasted thousands', before: '1', after: '1,250', text: '1,250' },
  { why: 'a comma typed before the point', before: '12.5', after: '1,2.5', text: '12.5' },
])('$why gives "$text"', ({ before, after, text }) => {
  expect(typedDecimal({ text: before, isComma: false }, after).text).toBe(text)
})

it.each([
  { keys: '12,5', text: '12.5' },
  { keys: '2،5', text: '2.5' },
  { keys: '1,250.500', text: '1250.500' },
  { keys: '1،250٫500', text: '1250.500' },
  { keys: '1.250.5', text: '1.2505' },
  { keys: '12,5.', text: '12.5' },
  { keys: '12,5,0', text: '12.50' },
  { keys: '1,2500.5', text: '1.25005' },
  { keys: '1,250.5,7.', text: '1250.57' },
])('the keys $keys give $text', ({ keys, text }) => {
  let typed: TypedDecimal = { text: '', isComma: false }
  // The key joins the converted text, and `isComma` travels along. So "1,250" has become "1.250"
  // when the point arrives, and three digits turn it into "1250."; after "1,2500" the point is
  // dropped.
  for (const key of keys) typed = typedDecimal(typed, typed.text + key)
  expect(typed.text).toBe(text)
})
