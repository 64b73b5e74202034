/*
 * Pins the hours at which the greeting turns and the way the two names share the lines.
 */
import { greetingLines } from './greeting'

/**
 * Each case overrides just what it tests.
 */
const occasion = { person: 'سالم', shopName: 'النور', dateLabel: '10/03/2026', hour: 9 }

// The hours sit on both sides of each edge: 5 is already morning and 12 no longer is.
it.each([
  [4, 'مساء الخير'],
  [5, 'صباح الخير'],
  [11, 'صباح الخير'],
  [12, 'مساء الخير'],
])('greets at %i with %s', (hour, greeting) => {
  expect(greetingLines({ ...occasion, hour }).greeting).toBe(greeting)
})

it.each([
  { known: 'both', fields: {}, name: 'النور', meta: 'سالم · 10/03/2026' },
  { known: 'the person alone', fields: { shopName: '' }, name: 'سالم', meta: '10/03/2026' },
  { known: 'the business alone', fields: { person: '' }, name: 'النور', meta: '10/03/2026' },
])('says each name once when it knows $known', ({ fields, name, meta }) => {
  expect(greetingLines({ ...occasion, ...fields })).toMatchObject({ name, meta })
})
