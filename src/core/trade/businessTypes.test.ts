/*
 * Checks that a missing or unknown business type is read as retail, and that the words and the
 * personal flag follow the same reading.
 */
import { BUSINESS_TYPES, businessTypeOf, isPersonal } from './businessTypes'
import { WORDS, wordsFor } from './words'

// Plain objects inherit a `constructor`, so this row fails if the lookup stops asking for own keys
// only.
it.each([
  { settings: undefined, type: 'retail' },
  { settings: {}, type: 'retail' },
  { settings: { businessType: 'constructor' }, type: 'retail' },
  { settings: { businessType: 'gym' }, type: 'gym' },
  { settings: { businessType: 'personal' }, type: 'personal' },
] as const)('reads $settings as $type', ({ settings, type }) => {
  expect(businessTypeOf(settings)).toBe(type)
  expect(wordsFor(settings)).toBe(WORDS[type])
  expect(isPersonal(settings)).toBe(type === 'personal')
})

it('offers every type but the personal space', () => {
  const offered = BUSINESS_TYPES.map(({ id }) => id)
  expect([...offered, 'personal'].sort()).toEqual(Object.keys(WORDS).sort())
})
