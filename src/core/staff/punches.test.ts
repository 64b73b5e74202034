/*
 * Pins the ids that punches are stored under and the correction of a device's drifting clock.
 */
import { punchClockAt, punchId } from './punches'

describe('punchId', () => {
  it.each(['2025-01-05T08:00:00', ' 2025-01-05T08:00'])(
    'is the one that other writers reach, for %p',
    (at) => {
      // Both texts normalize to 08:00:00, so one string is hashed:
      // `emp:e1|2025-01-05T08:00:00|manual`. A different result would give punches already written
      // a second id.
      expect(punchId({ employeeId: 'e1', at, source: 'manual' })).toBe('pn_b476a2382cc03356')
    },
  )

  it("depends on a device's punch, not on the way it came", () => {
    const punch = { pin: '7', at: '2025-01-05T08:00', deviceSn: 'A1', source: 'device' } as const
    // A pin outranks `employeeId`, and a serial number leaves `source` unused, so both sides hash
    // `pin:7` and `A1`.
    expect(punchId({ ...punch, pin: ' 7 ', employeeId: 'e1', source: 'file' })).toBe(punchId(punch))
    expect(punchId({ ...punch, deviceSn: 'A2' })).not.toBe(punchId(punch))
  })
})

describe('punchClockAt', () => {
  // At 60 the stored text comes back untouched, without seconds; 61 is subtracted.
  it.each([
    { clock: 'exactly a minute fast', clockOffsetSec: 60, at: '2024-01-05T00:01' },
    { clock: 'a second more, back over midnight', clockOffsetSec: 61, at: '2024-01-04T23:59:59' },
    { clock: 'slow', clockOffsetSec: -120, at: '2024-01-05T00:03:00' },
    { clock: 'of which nothing is known', clockOffsetSec: undefined, at: '2024-01-05T00:01' },
  ])('reads a clock $clock', ({ clockOffsetSec, at }) => {
    expect(punchClockAt({ at: '2024-01-05T00:01', clockOffsetSec })).toBe(at)
  })
})
