/*
 * Checks the shortcuts of the shelf line against full replays, over random histories of one
 * product's moves. Each round adds a move, may remove one, and compares the head, the present
 * shelf and the reached stretches with what the valuation gives for the whole list. The rounds
 * build on each other, because the line kept for one list is handed to the next.
 */
import fc from 'fast-check'

import { oldestFirst } from '@/core/records/record'
import { mendSorted } from '@/core/records/sorted'
import { costsTakenAlong, costsTakenOver } from './costsTaken'
import { headOf, keepLine, reachOf, shelfNow } from './shelfLine'
import { averageCost, type CostedMove, costsAlong } from './valuation'

const anchor = { qty: 5, cost: 2_000 }

/**
 * Recounts and resized packs are rare on purpose: once one has come, the line stays marked and
 * `headOf` cuts at 0, so frequent ones would leave the cutting untested.
 */
const change = fc.record({
  place: fc.nat(30),
  goes: fc.boolean(),
  day: fc.integer({ min: 1, max: 9 }),
  qty: fc.integer({ min: -6, max: 9 }),
  unitCost: fc.constantFrom(undefined, 1_000, 3_000, 7_000),
  documentId: fc.constantFrom(undefined, 'one', 'another'),
  isRecounted: fc.nat(60).map((chance) => chance === 0),
  isResized: fc.nat(30).map((chance) => chance === 0),
})

const ofNoSale = () => []

it('replays what comes after a change to the same cost as all of it, one change after another', () =>
  fc.assert(
    fc.property(fc.array(change, { maxLength: 30 }), (changes) => {
      let before: readonly CostedMove[] = []
      for (const [
        at,
        { place, goes, day, isRecounted, isResized, documentId, ...goods },
      ] of changes.entries()) {
        const date = `2024-05-0${day}`
        // Padding keeps text order equal to order of creation, and 30 changes stay below 60
        // seconds.
        const createdAt = `2024-05-10T00:00:${String(at).padStart(2, '0')}Z`
        const recount = isRecounted ? { units: 2, at: createdAt, seen: {} } : undefined
        const packsNow = isResized ? [{ unit: 'علبة', per: 24, was: 20 }] : undefined
        const pack = { unit: 'علبة', per: 20 }
        const told = { id: `${at}`, productId: 'product', date, createdAt, pack, recount, packsNow }
        const document = goods.qty < 0 ? { invoiceId: documentId } : { purchaseId: documentId }
        const come: CostedMove = { ...told, ...goods, ...document, reason: 'purchase' }
        // A place past the end removes nothing, so some rounds only add.
        const gone = goes ? before.slice(place, place + 1) : []
        const after = mendSorted(before, { gone, come: [come] }, oldestFirst)

        const { length, shelf, costs } = headOf(anchor, before, after)
        const tail = after.slice(length)
        expect(averageCost(shelf, tail)).toEqual(averageCost(anchor, [...after]))
        const all = new Set(costsAlong(anchor, [...after]).values())
        // Compared as sets, since the head keeps its distinct costs and not which move had them.
        expect(new Set([...costs, ...costsAlong(shelf, tail).values()])).toEqual(all)

        const { cost, onHand: qty } = averageCost(anchor, [...after])
        expect(shelfNow(anchor, after)).toEqual({ qty, cost })
        const reach = reachOf(anchor, before, after)
        const was = costsTakenAlong(anchor, [...before], ofNoSale)
        const is = costsTakenAlong(anchor, [...after], ofNoSale)
        const reached = [reach.before, reach.after].map((some) => costsTakenOver(some, ofNoSale))
        expect(reached.map(({ missing }) => missing)).toEqual([was.missing, is.missing])
        const averages = costsAlong(anchor, [...after])
        for (const { id } of after) {
          const taken = [was, is].map((side) => side.costs.get(id))
          // A move in a stretch must cost the same there as in the full replay; one outside must
          // cost what it did before the change, at an average listed in `reach.costs`.
          const isReached = reached.some((side) => side.costs.has(id))
          if (isReached) expect(reached.map((side) => side.costs.get(id))).toEqual(taken)
          else expect([taken[0], reach.costs.has(averages.get(id) ?? 0)]).toEqual([taken[1], true])
        }
        // Lines are looked up by the array itself, so this must run while `before` is still the
        // old list. It replaces the line `shelfNow` made for `after` with the shared shelves,
        // which the next round starts from.
        keepLine(before, after)
        before = after
      }
    }),
  ))
