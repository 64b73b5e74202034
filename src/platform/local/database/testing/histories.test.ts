/*
 * Draws random histories of up to 25 steps, each a batch of writes, a listener or a single read,
 * and gives `expectAlike` a function that plays one history on whichever side it is handed. `play`
 * keeps one list of answers per step, so a snapshot that reaches a listener late still lands under
 * the step that opened it. Batches are started without waiting, and listeners are waited for once,
 * after the last step. With five ids and few field names, the steps often meet on the same
 * documents.
 */
import fc from 'fast-check'

import { databaseErrorCode } from '@/platform/database/errorCode'
import type { QuerySnapshot, WhereOperator } from '@/platform/database/types'
import { expectAlike, resultOf, type Side } from './bothDatabases'

/**
 * The last two texts sort differently by UTF-16 unit and by UTF-8 byte: the emoji starts with a
 * surrogate, a lower unit than the letter before it, though its code point is higher.
 */
const scalar = fc.constantFrom<unknown>(
  null,
  false,
  true,
  Number.NaN,
  -1,
  0,
  1,
  2.5,
  new Date(0),
  new Date(5),
  '',
  'a',
  'ﻻ',
  '😀',
)
const smallMap = fc.dictionary(fc.constantFrom('x', 'y'), scalar, { maxKeys: 2, noNullPrototype: true })
const value = fc.oneof({ arbitrary: scalar, weight: 4 }, fc.array(scalar, { maxLength: 2 }), smallMap)
const path = fc.constantFrom('a', 'b', 'm.x')
const fields = fc.record({ a: value, b: value, m: smallMap }, { requiredKeys: [], noNullPrototype: true })
const id = fc.constantFrom('1', '2', '3', '4', '5')
const instruction = fc.record({
  name: fc.constantFrom('increment', 'deleteField', 'arrayUnion', 'arrayRemove'),
  operand: scalar,
})

const write = fc.oneof(
  { weight: 3, arbitrary: fc.record({ kind: fc.constantFrom('set', 'merge', 'update'), id, fields }) },
  fc.record({ kind: fc.constant('instruct'), id, path, instruction }),
  fc.record({ kind: fc.constant('delete'), id }),
)
const filter = fc.oneof(
  fc.tuple(path, fc.constantFrom<WhereOperator>('<', '<=', '==', '!=', '>=', '>'), value),
  fc.tuple(
    path,
    fc.constantFrom<WhereOperator>('in', 'not-in'),
    fc.array(value, { minLength: 1, maxLength: 3 }),
  ),
)
/**
 * Kept apart from `filter`: a query holds at most one of these, and then no other filter beside
 * it.
 */
const listFilter = fc.oneof(
  fc.tuple(path, fc.constant<WhereOperator>('array-contains'), scalar),
  fc.tuple(
    path,
    fc.constant<WhereOperator>('array-contains-any'),
    fc.array(scalar, { minLength: 1, maxLength: 3 }),
  ),
)
const query = fc.record({
  kind: fc.constantFrom('listen', 'read'),
  filters: fc.oneof<fc.Arbitrary<[string, WhereOperator, unknown][]>[]>(
    fc.constant<[]>([]),
    fc.array(filter, { minLength: 1, maxLength: 2 }),
    fc.tuple(listFilter),
  ),
  orders: fc.uniqueArray(fc.tuple(path, fc.constantFrom('asc', 'desc')), {
    maxLength: 2,
    // Compares by field alone, so a query cannot order by `a` both ascending and descending.
    selector: ([field]) => field,
  }),
  limit: fc.option(fc.integer({ min: 1, max: 3 }), { freq: 2 }),
})
// Each document once: until its server answers, Firebase's client shows a batch applied once for each mention.
const batchOfWrites = fc.uniqueArray(write, { minLength: 1, maxLength: 3, selector: ({ id }) => id })
const step = fc.oneof({ weight: 3, arbitrary: batchOfWrites }, query)

type Generated<Source> = Source extends fc.Arbitrary<infer Item> ? Item : never

function commit(on: Side, writes: Generated<typeof write>[]): void {
  const batch = on.writeBatch(on.db)
  for (const each of writes) {
    const ref = on.ref(each.id)
    if (each.kind === 'delete') batch.delete(ref)
    else if (each.kind === 'update') batch.update(ref, each.fields)
    else if (each.kind === 'instruct') {
      const { name, operand } = each.instruction
      // The operand may be a text, a date or null, which `increment` would refuse, so it gets a
      // fixed 1.
      batch.update(ref, { [each.path]: name === 'increment' ? on.increment(1) : on[name](operand) })
    } else batch.set(ref, each.fields, { merge: each.kind === 'merge' })
  }
  // Not awaited, so the next step can run while this batch is still pending.
  void batch.commit()
}

/** Firebase's client lists a document that an edit pushed past the limit by its new value, ours by its old. */
function limitedResultOf(snapshot: QuerySnapshot) {
  const { changes, ...result } = resultOf(snapshot)
  const removed = changes.filter(([type]) => type === 'removed').map(([, id]) => id)
  // Relies on removals standing first in `changes`. From removed 3, removed 1, added 2 it makes
  // `removed` ['1', '3'] and keeps only the addition.
  return { ...result, removed: removed.sort(), changes: changes.slice(removed.length) }
}

async function play(on: Side, steps: Generated<typeof step>[]): Promise<unknown[][]> {
  const answers = steps.map((): unknown[] => [])
  for (const [index, each] of steps.entries()) {
    if (Array.isArray(each)) {
      commit(on, each)
      continue
    }
    const note = (snapshot: QuerySnapshot) =>
      answers[index]?.push(each.limit ? limitedResultOf(snapshot) : resultOf(snapshot))
    // A refusal, whether in building the query or in reading, is noted by its code as this step's
    // answer, and the history goes on.
    try {
      const asked = on.all(
        ...each.filters.map((parts) => on.where(...parts)),
        ...each.orders.map((parts) => on.orderBy(...parts)),
        ...(each.limit ? [on.limit(each.limit)] : []),
      )
      if (each.kind === 'listen') on.onSnapshot(asked, note)
      else note(await on.getDocs(asked))
    } catch (error) {
      answers[index]?.push(databaseErrorCode(error))
    }
  }
  // Listeners push into `answers` until here; returning earlier could miss their last snapshots.
  await on.waitForListeners(on.db)
  return answers
}

it('gives the same results and the same events as Firebase, whatever is written and asked', () =>
  fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 25, size: 'max' }), (steps) =>
      expectAlike((on) => play(on, steps)),
    ),
    { numRuns: 200 },
  ))
