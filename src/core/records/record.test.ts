/*
 * Checks the ids that `newId` makes without `crypto`, and what `cleanText` leaves of marked or
 * blank text.
 */
import { cleanText, newId } from './record'

it('makes distinct ids on an engine that has no source of UUIDs', () => {
  const engine = jest.replaceProperty(globalThis, 'crypto', undefined as never)
  const ids = Array.from({ length: 100 }, newId)
  engine.restore()

  expect(new Set(ids).size).toBe(100)
  // The 13 digits are `Date.now()`; within one millisecond only the random part differs.
  expect(ids[0]).toMatch(/^\d{13}-[0-9a-f]+$/)
})

it.each([
  { typed: ' سالم ', kept: 'سالم' },
  { typed: '\u202Eسالم\u2069', kept: 'سالم' },
  { typed: '\u200F ', kept: undefined },
])('keeps $kept of the text "$typed"', ({ typed, kept }) => {
  expect(cleanText(typed)).toBe(kept)
})
