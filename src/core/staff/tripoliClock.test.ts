/*
 * Checks the conversions between wall-clock text, local seconds and UTC, with fixed cases at the
 * edges and generated seconds for the round trip.
 */
import fc from 'fast-check'

import {
  localAtOf,
  localSeconds,
  normalizeLocalAt,
  rangeAts,
  tripoliNow,
  tripoliToUtc,
  utcToTripoli,
} from './tripoliClock'

describe('normalizeLocalAt', () => {
  it('trims and adds the seconds', () => {
    expect(normalizeLocalAt(' 2024-02-29T08:00 ')).toBe('2024-02-29T08:00:00')
  })

  // The pattern refuses the one-digit hour, the Z and the space. The others have the right shape
  // and fail later, when parsed or when written back differently; undefined is read as empty text.
  it.each([
    '2024-01-05T8:00',
    '2024-01-05T08:00:60',
    '2024-01-05T24:00',
    '2024-01-05T08:00:00Z',
    '2024-01-05 08:00',
    '2023-02-29T08:00',
    '2024-04-31T08:00',
    undefined,
  ])('reads no time in %p', (text) => {
    expect(normalizeLocalAt(text)).toBeNull()
  })
})

it('runs two hours ahead of UTC, and drops the fraction of a second', () => {
  expect(tripoliNow(new Date('2024-12-31T23:30:00.900Z'))).toBe('2025-01-01T01:30:00')
  expect(tripoliToUtc('2025-07-01T01:30')).toBe('2025-06-30T23:30:00.000Z')
  expect(() => tripoliToUtc('soon')).toThrow('not a local time: soon')
})

it('reads back every time it writes, through UTC too', () => {
  // These seconds run from 1970 to 2096, so the year keeps the four digits that the pattern needs.
  fc.assert(
    fc.property(fc.integer({ min: 0, max: 4_000_000_000 }), (seconds) => {
      const at = localAtOf(seconds)
      expect(localSeconds(at)).toBe(seconds)
      expect(utcToTripoli(tripoliToUtc(at))).toBe(at)
    }),
  )
})

describe('rangeAts', () => {
  // 06:00 is not after 22:00, so it becomes 360 + 1440 = 1800 minutes from midnight, on the next
  // day. Equal times give 24 hours, not zero.
  it.each([
    { shift: 'by day', from: '08:00', to: ' 16:30 ', out: '2024-01-05T16:30:00' },
    { shift: 'by night', from: '22:00', to: '6:00', out: '2024-01-06T06:00:00' },
    { shift: 'round the clock', from: '08:00', to: '08:00', out: '2024-01-06T08:00:00' },
  ])('spans a shift $shift', ({ from, to, out }) => {
    expect(rangeAts('2024-01-05', from, to)).toEqual({ in: `2024-01-05T${from}:00`, out })
  })

  it('needs a day and two times that exist', () => {
    expect(rangeAts('2024-01-05', '08:00', '24:00')).toBeNull()
    expect(rangeAts('2024-02-30', '08:00', '16:00')).toBeNull()
  })
})
