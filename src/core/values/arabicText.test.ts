/*
 * Checks how Arabic text is folded into matching keys, searched, sorted, kept in direction and
 * joined to a preposition.
 */
import {
  arabicIncludes,
  arabicStartsWith,
  initialOf,
  leftToRight,
  measuresInOrder,
  normalizeArabic,
  toName,
} from './arabicText'

it.each([
  { varies: 'marks, hamza, ta marbuta and spaces', text: '  الأسعارُ   الكبيرة ', key: 'الاسعار الكبيره' },
  { varies: 'the seats of hamza and alef maqsura', text: 'مسؤول إلى شاطئ', key: 'مسوول الي شاطي' },
  { varies: 'the lengthening stroke and case', text: 'هاتـــف LG', key: 'هاتف lg' },
])('the matching key evens out $varies', ({ text, key }) => {
  expect(normalizeArabic(text)).toBe(key)
})

// A lone space is trimmed to an empty key, which `includes` finds in any text but
// `arabicStartsWith` refuses.
it('finds everything with an empty query, and nothing with an empty prefix', () => {
  expect(arabicIncludes('مكتبة النور', ' ')).toBe(true)
  expect(arabicStartsWith('مكتبة النور', ' ')).toBe(false)
  expect(arabicStartsWith('مكتبة النور', 'مكتبه')).toBe(true)
})

// Query and name both lose the space after عبد, so either spelling finds the other.
it.each([
  ['عبد الله', 'عبدالله الورفلي'],
  ['عبدالله', 'محمد عبد الله'],
  ['عبد', 'عبد الله'],
])('finds by "%s" who is called %s', (query, name) => {
  expect(arabicIncludes(name, query)).toBe(true)
})

// Spaces around the sign, or a number standing alone like 2025, do not fit the patterns and stay
// unwrapped.
it('keeps the measures in a name left to right, and nothing else', () => {
  const measures = ['120×170', '٦٠*٦٠', '1.5×2×0.3']
  for (const measure of measures)
    expect(measuresInOrder(`سجادة ${measure} سم`)).toBe(`سجادة ${leftToRight(measure)} سم`)
  for (const size of ['0-3', '12-18M'])
    expect(measuresInOrder(`بجامة، مقاس ${size}`)).toBe(`بجامة، مقاس ${leftToRight(size)}`)
  expect(measuresInOrder('3 × 5 قطع، 2025')).toBe('3 × 5 قطع، 2025')
})

it('sorts names on an engine that has no collator', () => {
  const { Collator } = Intl
  Object.assign(Intl, { Collator: undefined })
  // The comparator is cached in the module on first use, so a fresh copy has to load while
  // `Collator` is absent.
  jest.isolateModules(() => {
    const { compareNames } = require('./arabicText')
    expect(['بشير', 'إياد', 'احمد', 'أنس'].sort(compareNames)).toEqual(['احمد', 'أنس', 'إياد', 'بشير'])
  })
  // `Intl` is shared with the tests that follow.
  Object.assign(Intl, { Collator })
})

it('takes a whole character for an avatar', () => {
  expect([' علي حسن ', '😀 x', '  ', undefined].map(initialOf)).toEqual(['ع', '😀', '؟', '؟'])
})

// Exceptions match the whole first word: الياس keeps its alef, while الياسين loses it.
it.each([
  ['الخياط منصور', 'للخياط منصور'],
  ['اللافي', 'للافي'],
  ['الياس منصور', 'لـالياس منصور'],
  ['الياسين', 'للياسين'],
  ['ال زايد', 'لـال زايد'],
  ['سالم', 'لـسالم'],
  ['Ali', 'لـAli'],
  ['«الواحة»', 'لـ«الواحة»'],
])('writes "to %s" as %s', (name, text) => {
  expect(toName(name)).toBe(text)
})
