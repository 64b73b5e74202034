/*
 * Applies random stretches of insertions and removals to a `SortedList` and a plain `Set`, then
 * checks that both give the same answers at every stage.
 */
import fc from 'fast-check'

import { SortedList } from './sortedList'

const ascending = (a: number, b: number) => a - b

it('agrees with a plain sorted array as its runs split and empty, and leaves earlier lists as they were', () => {
  // A run splits on reaching 512 items, so one stretch of up to 700 can cause a split.
  const stretch = fc.record({ adds: fc.boolean(), from: fc.nat(1500), length: fc.nat(700) })
  fc.assert(
    fc.property(fc.array(stretch, { maxLength: 8 }), fc.nat(1500), (stretches, probe) => {
      let list = SortedList.ofSorted<number>([], ascending)
      const held = new Set<number>()
      const history = stretches.map(({ adds, from, length }) => {
        for (let item = from; item < from + length; item++) {
          list = adds ? list.with(item) : list.without(item)
          if (adds) held.add(item)
          else held.delete(item)
        }
        return { list, items: [...held].sort(ascending) }
      })

      // Checking waits until all stretches are done, so a later change that wrote into a shared
      // run would show in an earlier list.
      for (const { list, items } of history) {
        expect(list.toArray()).toEqual(items)
        expect(list.size).toBe(items.length)
        expect(list.first(probe).toArray()).toEqual(items.slice(0, probe))
        expect(list.find((item) => item - probe)).toBe(items.find((item) => item === probe))
        expect(list.indexOf(probe)).toBe(items.filter((item) => item < probe).length)
      }
    }),
    { numRuns: 50 },
  )
})
