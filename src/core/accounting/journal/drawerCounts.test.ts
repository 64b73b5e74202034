/*
 * Pins how `foundInTurn` carries money from one counted drawer to another. Small recipes become
 * shifts on consecutive days, `drawerCounts` gives each its difference, and `foundInTurn` takes
 * them in that order; the tests read the `found` that is left. Tables fix single rules, and a
 * property over random drawers checks that the sums add up.
 */
import fc from 'fast-check'
import type { Shift } from '@/core/money/shift'
import { aShift } from '@/core/money/testing/fixtures'
import { isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { type DrawerCount, drawerCounts, foundInTurn } from './drawerCounts'

/** One drawer a day. Where `variance` is not what was counted less the float, the books were corrected since. */
const closedInTurn = (drawers: readonly Partial<Shift>[]) =>
  drawers.map((fields, day) =>
    aShift({
      id: `${day}`,
      openedAt: isoTime(Date.UTC(2024, 4, day, 8)),
      closedAt: isoTime(Date.UTC(2024, 4, day, 18)),
      followsBooks: true,
      ...fields,
    }),
  )

const foundIn = (...drawers: readonly Partial<Shift>[]) =>
  foundInTurn(drawerCounts(closedInTurn(drawers))).map(({ found }) => found)

/**
 * With `variance` 0 its close reported nothing, so the surplus is held for the drawers after it.
 */
const over = (counted: number) => ({ counted, variance: 0 })
const lacks = (missing: number) => ({ float: missing, counted: 0, variance: -missing })

// Larger sums are taken first: 155 less 120 leaves 35, less 30 leaves 5. A lack must reach three
// quarters of a sum to use it, so 30 does not draw on 50, which needs 37.5.
it.each([
  { what: 'sums of several days on one', drawers: [over(30), over(120), lacks(155)], found: -5 },
  { what: 'the one that fits, and keeps another', drawers: [over(500), over(120), lacks(120)], found: 0 },
  { what: 'none twice', drawers: [over(120), lacks(120), lacks(120)], found: -120 },
  { what: 'what fits nearly, as counts are seldom exact', drawers: [over(300), lacks(299)], found: 1 },
  { what: 'none that is far more', drawers: [over(50), lacks(30)], found: -30 },
  { what: 'none of last week', drawers: [over(120), {}, {}, {}, {}, {}, {}, {}, lacks(120)], found: -120 },
  {
    what: 'none that a rep may have with him',
    drawers: [{ ...over(120), countedEntries: [] }, lacks(120)],
    found: -120,
  },
])('takes off what a drawer lacks $what', ({ drawers, found }) => {
  expect(foundIn(...drawers).at(-1)).toBe(found)
})

it.each([
  { what: 'one that was open beside it', closedAt: 18, found: [0, 0] },
  { what: 'one that was closed before', closedAt: 7, found: [30, -30] },
])('looks for what a drawer lacks in $what', ({ closedAt, found }) => {
  // Closed at 18 it overlaps the other drawer, which opens at 8, so +30 and -30 cancel. Closed at
  // 7 it does not, and the cashiers differ.
  const over30 = { openedBy: 'basim', counted: 30, variance: 30, openedAt: isoTime(Date.UTC(2024, 4, 1, 6)) }
  const beside = { ...over30, closedAt: isoTime(Date.UTC(2024, 4, 1, closedAt)) }
  expect(foundIn(beside, lacks(30))).toEqual(found)
})

it('finds in all drawers what they differ by, as soon as one lacks all that the others held', () => {
  const amount = fc.integer({ min: -20, max: 20 })
  const drawer = fc.record({ float: amount, variance: amount }).map((fields) => ({ ...fields, counted: 0 }))
  fc.assert(
    fc.property(fc.array(drawer, { maxLength: 7 }), (drawers) => {
      const counts = drawerCounts(closedInTurn(drawers))
      const differences = sumOf(counts, ({ difference }) => difference)
      // What stays held is not returned, so it is worked out as the part of the differences that
      // was not found.
      const held = differences - sumOf(foundInTurn(counts), ({ found }) => found)
      // This drawer closes on the first day, so no held sum is too old for it.
      const [shift = aShift()] = closedInTurn([{}])
      const last: DrawerCount = { shift, difference: -held, found: -held, late: [] }
      expect(sumOf(foundInTurn([...counts, last]), ({ found }) => found)).toBe(differences - held)
    }),
  )
})
