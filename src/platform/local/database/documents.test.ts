/*
 * Runs random batches of document states through a `DocumentTable` and compares it, after each
 * written batch, with a simple model: the last state of each path in the whole history. The first
 * batches go in by `load`, one collection at a time, the later ones through `Changes`. A copy
 * taken in between must still show the loaded states alone at the end.
 */
import fc from 'fast-check'

import { groupBy } from '@/core/records/lists'
import { Changes } from './changes'
import { byPath, type DocState, DocumentTable, isDoc, stateAt } from './documents'
import { pathOf } from './paths'

const COLLECTIONS = ['sales', 'stock', '__notes__']
/** JavaScript's own order has the last two the other way round. */
const IDS = ['10', '9', 'a', 'ab', 'ﻻ', '😀']
const ADDRESSES = COLLECTIONS.flatMap((collection) => IDS.map((id) => ({ collection, id })))

const batches = fc.array(
  fc.array(
    fc
      .tuple(fc.constantFrom(...ADDRESSES), fc.option(fc.record({ n: fc.nat() }), { nil: undefined }))
      .map(([address, data]) => stateAt(address, data)),
  ),
  { maxLength: 4 },
)

function expectToHold(table: DocumentTable, history: readonly DocState[]): void {
  // A `Map` keeps the last value given for a key, so if `sales/9` is written twice and then
  // deleted, its last state has no data and `isDoc` drops it.
  const living = [...new Map(history.map((state) => [pathOf(state), state])).values()]
    .filter(isDoc)
    .sort(byPath)
  expect(table.size).toBe(living.length)
  expect(table.all().sort(byPath)).toEqual(living)
  for (const address of ADDRESSES) {
    // The same object, not merely an equal one: `isOutdated` compares documents by identity.
    expect(table.get(address)).toBe(living.find((doc) => pathOf(doc) === pathOf(address)))
  }
  // The other collections are left as they are, sorted or not, for what comes next.
  expect(table.sortedById('sales').toArray()).toEqual(living.filter((doc) => doc.collection === 'sales'))
}

it('holds the last state of each document, loaded or written, and leaves a copy alone', () => {
  fc.assert(
    fc.property(batches, batches, (logged, written) => {
      const table = new DocumentTable()
      for (const [path, states] of groupBy(logged.flat(), ({ collection }) => collection))
        table.load(path, states)
      const copy = table.copy()
      const history = logged.flat()

      for (const batch of written) {
        const changes = new Changes()
        for (const state of batch) changes.put(state)
        changes.moveInto(table)
        history.push(...batch)
        expectToHold(table, history)
      }
      expectToHold(copy, logged.flat())
    }),
  )
})
