import fc from 'fast-check'

import { oldestFirst } from '@/core/records/record'
import { mendSorted } from '@/core/records/sorted'
import { headOf, keepLine } from './shelfLine'
import { averageCost, type CostedMove, costsAlong } from './valuation'

const anchor = { qty: 5, cost: 2_000 }

const change = fc.record({
  place: fc.nat(30),
  goes: fc.boolean(),
  day: fc.integer({ min: 1, max: 9 }),
  qty: fc.integer({ min: -6, max: 9 }),
  unitCost: fc.constantFrom(undefined, 1_000, 3_000, 7_000),
  isRecounted: fc.nat(20).map((chance) => chance === 0),
})

it('replays what comes after a change to the same cost as all of it, one change after another', () =>
  fc.assert(
    fc.property(fc.array(change, { maxLength: 30 }), (changes) => {
      let before: readonly CostedMove[] = []
      for (const [at, { place, goes, day, isRecounted, ...goods }] of changes.entries()) {
        const date = `2024-05-0${day}`
        const createdAt = `2024-05-10T00:00:${String(at).padStart(2, '0')}Z`
        const recount = isRecounted ? { units: 2, at: createdAt, seen: {} } : undefined
        const come = { id: `${at}`, date, createdAt, reason: 'adjust', recount, ...goods } as const
        const gone = goes ? before.slice(place, place + 1) : []
        const after = mendSorted(before, { gone, come: [come] }, oldestFirst)

        const { length, shelf, costs } = headOf(anchor, before, after)
        const tail = after.slice(length)
        expect(averageCost(shelf, tail)).toEqual(averageCost(anchor, [...after]))
        const all = new Set(costsAlong(anchor, [...after]).values())
        expect(new Set([...costs, ...costsAlong(shelf, tail).values()])).toEqual(all)
        keepLine(before, after)
        before = after
      }
    }),
  ))
