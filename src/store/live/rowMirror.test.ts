/*
 * Checks the mirror of a ranked query against a fresh read of the same query after each batch of
 * writes. Random small batches try the changes made in place, and one fixed run of large batches
 * tries the laying out anew.
 */
import fc from 'fast-check'

import type { StoredRecord } from '@/core/records/record'
import { collection, getDocs, onSnapshot, orderBy, query } from '@/platform/database/database'
import { openFreshDatabase } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { mirrorRows } from './rowMirror'

/**
 * A stub is stored without an id, so it takes a place in the query but must not show among the
 * rows. A new rank moves a document.
 */
type Write = { readonly id: number; readonly kind: 'record' | 'stub' | 'delete'; readonly rank: number }

/** Plays the batches, and after each holds the mirror against a fresh read. */
async function play(batches: readonly (readonly Write[])[]) {
  const ranked = query(collection(openFreshDatabase(), 'rows'), orderBy('rank'))
  const mirror = mirrorRows()
  let rows: readonly StoredRecord[] = []
  const stop = onSnapshot(ranked, (snapshot) => {
    rows = mirror(snapshot).rows
  })

  for (const writes of batches) {
    const before = rows
    // The copy shows whether the mirror altered a list that it had already handed out.
    const copyOfBefore = [...before]
    await privilegedDb.transact((documents) => {
      for (const { id, kind, rank } of writes) {
        if (kind === 'delete') documents.delete(`rows/${id}`)
        else documents.set(`rows/${id}`, kind === 'stub' ? { rank } : { id: String(id), rank })
      }
    })
    const stored = (await getDocs(ranked)).docs.map((row) => row.data()).filter(({ id }) => id)
    expect(rows).toEqual(stored)
    expect(before).toEqual(copyOfBefore)

    const written = new Set(writes.map(({ id }) => String(id)))
    const now = new Set(rows)
    // A Set compares objects by identity, so an equal copy of an unwritten record would fail here.
    expect(before.filter((row) => !written.has(row.id) && !now.has(row))).toEqual([])
  }
  stop()
}

describe('mirrorRows', () => {
  it('equals the query after any changes, and keeps every record that was not written', () => {
    // Few ids and fewer ranks make rewrites, moves and ties frequent.
    const write = fc.record<Write>({
      id: fc.nat(8),
      kind: fc.constantFrom('record', 'record', 'stub', 'delete'),
      rank: fc.nat(4),
    })
    return fc.assert(fc.asyncProperty(fc.array(fc.array(write, { maxLength: 6 }), { maxLength: 8 }), play))
  })

  it('does so too when very many records change at once', () => {
    const many = (from: number, kind: Write['kind']) =>
      Array.from({ length: 600 }, (_, at) => ({ id: from + at * 2, kind, rank: at % 7 }))
    // Each batch has 600 writes, above the 500 that are still followed in place. The third turns
    // the even ids 400 to 1198 into stubs and adds new stubs up to 1598.
    return play([many(0, 'record'), many(1, 'record'), many(400, 'stub'), many(1, 'delete')])
  })
})
