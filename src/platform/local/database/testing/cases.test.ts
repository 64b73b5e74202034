/*
 * Feeds tables of small cases to both databases and compares each case's answer together with what
 * collection "c" holds afterwards. `expectAlike` takes Firebase's outcome as the expected one, so
 * the cases for writes and reads state no results here. The refusals go through `onBoth` instead,
 * because they also pin what Firebase itself does: the same throw in the first list, something
 * else in the second. Both databases are opened anew for each run, so no case can lean on another.
 */
import type { Timestamp } from '@/platform/database/types'
import { type Case, documentOf, expectAlike, onBoth, resultOf } from './bothDatabases'

/**
 * The list holds 1 twice, so `arrayRemove(1)` has two entries to take out. Its map equals the `{
 * b: 2, a: 1 }` of the `arrayUnion` case although the keys are in another order, so that union
 * adds only one 3.
 */
const STORED = { n: 1, text: 'x', list: [1, { a: 1, b: 2 }, 1], map: { a: 1, inner: { b: 2, c: 3 } } }

describe('writes over a stored document', () => {
  // An increment of what is no number starts from nothing: `text` goes from 'x' to 0.1 and then to
  // 0.30000000000000004, just as the absent `z` does.
  it.each<[string, Case]>([
    ['set replaces', (on) => on.set({ other: 1 })],
    [
      'odd values survive',
      (on) => on.set({ nan: Number.NaN, zero: -0, far: -Infinity, day: new Date(-1_500) }),
    ],
    [
      'fields without a value go, in a list they are null',
      (on) => on.set({ a: undefined, m: { b: undefined }, l: [undefined] }),
    ],
    [
      'names that every object inherits',
      (on) => on.merge({ constructor: on.increment(1), toString: { a: 1 } }),
    ],
    ['merge enters maps and replaces lists', (on) => on.merge({ map: { inner: { b: 9 } }, list: [7] })],
    ['merge of an empty map empties it', (on) => on.merge({ map: {} })],
    ['merge of a map without values keeps it', (on) => on.merge({ map: { a: undefined } })],
    ['merge of nothing creates', (on) => void on.setDoc(on.ref('new'), {}, { merge: true })],
    ['merge takes dots and digits as names', (on) => on.merge({ 'map.a': 5, map: { 2026: 1, '1.5': 2 } })],
    [
      'merge deletes deep inside',
      (on) => on.merge({ map: { inner: { b: on.deleteField() } }, no: { such: on.deleteField() } }),
    ],
    [
      'mergeFields replaces only what it names',
      (on) => on.set({ n: 2, text: 'y', map: { z: 1 } }, { mergeFields: ['n', 'map'] }),
    ],
    [
      'mergeFields by path, deleting and adding',
      (on) =>
        on.set(
          { map: { a: 2, z: 1 }, text: on.deleteField(), n: on.increment(2) },
          { mergeFields: ['map.a', 'text', 'n'] },
        ),
    ],
    [
      'update by path, also through what is no map',
      (on) => on.update({ 'map.inner.b': 5, 'text.a': 1, n: undefined }),
    ],
    ['update replaces a map whole', (on) => on.update({ map: { z: 1 } })],
    ['update deletes', (on) => on.update({ n: on.deleteField(), 'map.a': on.deleteField() })],
    ['update of a missing document', (on) => void on.updateDoc(on.ref('missing'), { n: 1 })],
    [
      'increments',
      (on) =>
        [0.1, 0.2].map((by) =>
          on.update({ n: on.increment(by), text: on.increment(by), z: on.increment(by) }),
        ),
    ],
    ['arrayUnion', (on) => on.update({ list: on.arrayUnion({ b: 2, a: 1 }, 3, 3), text: on.arrayUnion(1) })],
    ['arrayRemove', (on) => on.update({ list: on.arrayRemove(1), text: on.arrayRemove(1) })],
    [
      'a bad entry leaves the earlier ones in a batch',
      (on) => {
        // The refused `set` must leave the batch usable and add nothing to it. Document "e" then
        // ends with n = 2, 1 from its `set` and 1 from the increment, and no "f" appears.
        const batch = on.writeBatch(on.db).set(on.ref('e'), { n: 1 })
        expect(() => batch.set(on.ref('f'), { n: () => 1 })).toThrow()
        void batch
          .update(on.ref('e'), { n: on.increment(1) })
          .delete(on.ref())
          .commit()
      },
    ],
  ])('%s', (_, run) =>
    expectAlike((on) => {
      // Not awaited, here or in the cases: Firebase settles a write's promise only when the server
      // has confirmed it, which cannot happen with the network off. Returning such a promise from
      // a case would hang the test.
      on.set(STORED)
      return run(on)
    }),
  )
})

describe('reads', () => {
  it.each<[string, Case]>([
    ['an unknown document', (on) => on.getDoc(on.ref())],
    ['an unknown document from the cache', (on) => on.getDocFromCache(on.ref())],
    [
      'a deleted document',
      (on) => {
        void on.deleteDoc(on.ref())
        // `documentOf` makes the snapshot comparable across the two clients. Should the read
        // reject, it is skipped and `outcomeOf` records the error's code.
        return on.getDoc(on.ref()).then(documentOf)
      },
    ],
    [
      'a deleted document from the cache',
      (on) => {
        void on.deleteDoc(on.ref())
        return on.getDocFromCache(on.ref()).then(documentOf)
      },
    ],
    ['from the server', (on) => on.getDocsFromServer(on.all())],
    [
      'single fields, and copies that can be changed',
      async (on) => {
        on.set(STORED)
        const snapshot = await on.getDoc(on.ref())
        // If `data()` handed out the snapshot's own map, this change would show in the `map` that
        // is read below.
        Object.assign(snapshot.data()?.map ?? {}, { a: 'changed' })
        // The last two paths lead through a string and a list. They must give undefined, not the 1
        // that plain property access would find in both.
        return ['map.inner.b', 'map', 'map.no', 'text.length', 'list.0'].map((path) => snapshot.get(path))
      },
    ],
    [
      'a pending server timestamp',
      async (on) => {
        on.set({ at: 'earlier' })
        on.update({ at: on.serverTimestamp() })
        // The second pending timestamp lands on the first, yet 'previous' has to reach back to
        // 'earlier', the last value that was not pending.
        on.update({ at: on.serverTimestamp() })
        const snapshot = await on.getDoc(on.ref())
        const estimate = snapshot.get('at', { serverTimestamps: 'estimate' }) as Timestamp
        // Each client estimates from the clock at its own write, so the times differ between the
        // two runs and only their nearness to now can be compared.
        const isNow = Math.abs(estimate.toMillis() - Date.now()) < 30_000
        return [on.sharedData(snapshot), snapshot.data({ serverTimestamps: 'previous' }), isNow]
      },
    ],
    [
      'where a pending server timestamp sorts',
      (on) => {
        // The date lies in the year 2255, after any estimate for the pending timestamp. Sorting by
        // estimate would therefore put "pending" first, while Firebase puts it after every real
        // date.
        const values = { text: '', pending: on.serverTimestamp(), date: new Date(9e12) }
        for (const [id, at] of Object.entries(values)) void on.setDoc(on.ref(id), { at })
        return Promise.all([on.ids(on.orderBy('at')), on.ids(on.where('at', '>', new Date(0)))])
      },
    ],
    [
      'ids in the order of their bytes',
      (on) => {
        // In UTF-8 'ﻻ' starts with EF and '😀' with F0, so the emoji comes last. Comparing
        // JavaScript strings would swap them, because the emoji starts with the surrogate D83D.
        // Likewise '10' comes before '9'.
        for (const id of ['😀', 'ﻻ', 'é', 'a', '_', 'Z', '9', '10', 'ب']) void on.setDoc(on.ref(id), {})
        return on.ids()
      },
    ],
    [
      'a group, and what a deleted parent leaves',
      (on) => {
        // As whole strings 'c/a-b' sorts before 'c/a/', since '-' precedes '/'; by segments 'a'
        // comes before 'a-b'. The collection "mm" checks that a group matches the full name, not
        // its beginning.
        for (const path of ['c/a-b/m/1', 'c/a/m/2', 'm/3', 'c/a/mm/4', 'c/a'])
          void on.setDoc(on.doc(on.db, path), {})
        // Deleting a document leaves its subcollections, so 'c/a/m/2' stays in the group.
        void on.deleteDoc(on.ref('a'))
        return on.getDocs(on.collectionGroup(on.db, 'm')).then(resultOf)
      },
    ],
    [
      'references',
      (on) => {
        // Outer slashes are dropped and inner ones split, which gives the path a/b/c/d. Going up
        // from there passes c, a/b and a, and ends at null.
        const ref = on.doc(on.collection(on.db, '/a/'), 'b/c', 'd')
        // The id is drawn at random on each side, so only its form is returned.
        const random = on.doc(ref.parent).id
        return [
          ref.path,
          ref.id,
          ref.parent.id,
          ref.parent.parent?.parent.parent,
          /^[A-Za-z0-9]{20}$/.test(random),
        ]
      },
    ],
    [
      'a listener of one document, until it is stopped',
      async (on) => {
        const events: unknown[] = []
        const stop = on.onSnapshot(on.ref(), (snapshot) => events.push(documentOf(snapshot)))
        for (const n of [1, 1, 2]) on.set({ n })
        void on.deleteDoc(on.ref())
        // Stands first in the list only if none of the writes above called the listener before
        // returning.
        events.push('no event inside a call')
        await on.waitForListeners(on.db)
        // No wait separates this write from `stop`, so the answer shows whether its event still
        // arrives.
        on.set({ n: 3 })
        stop()
        await on.waitForListeners(on.db)
        return events
      },
    ],
  ])('%s', (_, run) => expectAlike(run))
})

describe('what is refused at once', () => {
  const NOTHING_STORED = expect.objectContaining({ size: 0 })

  it.each<[string, Case]>([
    ['an empty id', (on) => on.doc(on.collection(on.db, 'c'), '')],
    ['an empty segment', (on) => on.doc(on.db, 'a//b')],
    ['a collection for a document', (on) => on.ref('a/b')],
    ['a document for a collection', (on) => on.collection(on.db, 'a/b')],
    ['a path for a group', (on) => on.collectionGroup(on.db, 'a/b/c')],
    ['a list for a document', (on) => on.set([])],
    ['a function', (on) => on.set({ a: { b: () => 1 } })],
    ['an instance of a class', (on) => on.set({ a: new Map() })],
    ['a list in a list', (on) => on.set({ a: [[1]] })],
    ['an instruction in a list', (on) => on.set({ a: [{ at: on.serverTimestamp() }] })],
    ['an empty name', (on) => on.set({ '': 1 })],
    ['a reserved name', (on) => on.set({ a: JSON.parse('{"__proto__":1}') })],
    ['a deletion without merge', (on) => on.set({ a: on.deleteField() })],
    ['a deletion inside the map of an update', (on) => on.update({ a: { b: on.deleteField() } })],
    ['a field to merge that is not there', (on) => on.set({ a: undefined }, { mergeFields: ['a'] })],
    ...['a..b', '.a', 'a.', 'a/b', 'a[0]', 'a*', '~'].map((path): [string, Case] => [
      `the path ${path}`,
      (on) => on.update({ [path]: 1 }),
    ]),
    ['an empty "in"', (on) => on.all(on.where('a', 'in', []))],
    ['two "!="', (on) => on.all(on.where('a', '!=', 1), on.where('b', '!=', 1))],
    ['"!=" with "not-in"', (on) => on.all(on.where('a', '!=', 1), on.where('b', 'not-in', [1]))],
    ['"in" with "not-in"', (on) => on.all(on.where('a', 'in', [1]), on.where('b', 'not-in', [1]))],
    ['a limit of 0', (on) => on.limit(0)],
    [
      'a batch after its commit',
      (on) => {
        // The commit closes the batch at once, before its promise settles, so the `delete` throws
        // within the same call.
        const batch = on.writeBatch(on.db)
        void batch.commit()
        batch.delete(on.ref())
      },
    ],
  ])('by both: %s', async (_, run) => {
    const { ours, theirs } = await onBoth(run)
    // Agreement alone would not do, as both could accept the input. A rejected promise would not
    // pass either, for it is recorded under `rejects`.
    expect(theirs).toEqual({ answer: { throws: expect.any(String) }, stored: NOTHING_STORED })
    expect(ours).toEqual(theirs)
  })

  // `nested(2)` is `{ inner: { inner: {} } }`, so the depth counts the maps below the outermost.
  const nested = (depth: number): object => (depth === 0 ? {} : { inner: nested(depth - 1) })
  const numbers = (length: number) => Array.from({ length }, (_, index) => index)

  // Firebase's client takes these and loses the write later, fails without a code, or guesses what was meant.
  it.each<[string, Case]>([
    ...['.', '..', '__x__', 'ب'.repeat(751)].map((id): [string, Case] => [
      `the id ${id.slice(0, 5)}`,
      (on) => on.ref(id).id,
    ]),
    ['a filter without a value', (on) => on.all(on.where('a', '==', undefined)).type],
    ['a bigint', (on) => on.set({ a: BigInt(1) })],
    ['a symbol', (on) => on.set({ a: Symbol() })],
    [
      'a reference, which the app never stores',
      (on) => void on.writeBatch(on.db).set(on.ref(), { a: on.ref() }),
    ],
    ['an invalid date', (on) => void on.writeBatch(on.db).set(on.ref(), { a: new Date(Number.NaN) })],
    ['more than 1 MiB', (on) => on.set({ a: 'ب'.repeat(2 ** 19) })],
    ['more than 20 levels', (on) => on.set(nested(21))],
    [
      'a 501st write',
      (on) => void numbers(501).reduce((batch) => batch.delete(on.ref()), on.writeBatch(on.db)),
    ],
    ['31 values for "in"', (on) => on.all(on.where('a', 'in', numbers(31))).type],
    ['11 values for "not-in"', (on) => on.all(on.where('a', 'not-in', numbers(11))).type],
    [
      'two "array-contains"',
      (on) => on.all(on.where('a', 'array-contains', 1), on.where('a', 'array-contains', 2)).type,
    ],
  ])('by ours alone: %s', async (_, run) => {
    // 'ب' takes two bytes in UTF-8: 751 of them make an id of 1,502 bytes, and 2 ** 19 fill 1 MiB
    // before anything else is counted.
    const { ours, theirs } = await onBoth(run)
    expect(ours).toEqual({ answer: { throws: 'invalid-argument' }, stored: NOTHING_STORED })
    // Fails as soon as Firebase's client throws the same code, and the case then fits the list
    // above.
    expect(theirs.answer).not.toEqual(ours.answer)
  })
})
