/*
 * Checks that `keepUnchanged` gives the new value's content while reusing the old objects wherever
 * they are equal.
 */
import fc from 'fast-check'

import { keepUnchanged } from './unchanged'

describe('keepUnchanged', () => {
  it('always equals the new value, and is the old one where that is equal', () => {
    fc.assert(
      fc.property(fc.json(), fc.json(), (older, newer) => {
        const previous = JSON.parse(older)
        expect(keepUnchanged(previous, JSON.parse(newer))).toEqual(JSON.parse(newer))
        // Parsing again makes new objects, so `toBe` holds only if the old one is returned.
        expect(keepUnchanged(previous, JSON.parse(older))).toBe(previous)
      }),
    )
  })

  it('keeps the parts beside a change, and never takes one date for another', () => {
    const previous = { theme: { mode: 'dark' }, tags: [{ id: 'a' }], at: new Date(1) }
    const next = keepUnchanged(previous, {
      theme: { mode: 'dark' },
      tags: [{ id: 'a' }, { id: 'b' }],
      at: new Date(2),
    })
    expect(next.theme).toBe(previous.theme)
    expect(next.tags[0]).toBe(previous.tags[0])
    // A `Date` has no enumerable keys, so comparing by keys alone would take these two for equal.
    expect(next.at).toEqual(new Date(2))
  })
})
