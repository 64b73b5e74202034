/*
 * Checks that `decodeEntry` gives back what `encodeEntry` was given, in both forms of an entry:
 * plain JSON below 20 documents and packed columns from there on. Random documents cover odd
 * values and names, and large batches strain the counting and remembering in the packed form. The
 * last test compares with fixed lines, since entries already stored must stay readable.
 */
import fc from 'fast-check'

import { type DocState, stateAt } from '@/platform/local/database/documents'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import type { Fields } from '@/platform/local/database/values/value'
import { decodeEntry, encodeEntry } from './entry'

/** Through UTF-8, as in a file or on the phone. */
const readBack = async (docs: readonly DocState[]) =>
  decodeEntry(Buffer.from(await encodeEntry(docs)).toString())

const rows = (count: number, dataOf: (row: number) => Fields) =>
  Array.from({ length: count }, (_, row) => stateAt({ collection: 'rows', id: `${row}` }, dataOf(row)))

/**
 * JSON alone would turn -0 into 0, and NaN and -Infinity into null. Half of a surrogate pair does
 * not survive UTF-8 unless it is escaped. A raw tab would split the packed columns, and the text
 * `__value__` sends `parse` through `fromJson` although nothing there needs changing.
 */
const leaf = fc.oneof(
  fc.constantFrom(
    null,
    true,
    false,
    0,
    -0,
    Number.NaN,
    -Infinity,
    '',
    '0',
    '\t',
    '\n',
    '\ud83d',
    '__value__',
  ),
  // On both sides of the largest number in one character, in two, and in a step.
  fc.constantFrom(7, 8, 255, 256, 2 ** 26 - 1, 2 ** 26, 2 ** 32),
  // A document's id, and the number that looks like it.
  fc.constantFrom('7', 7),
  fc.integer(),
  fc.nat(2 ** 26),
  fc.double(),
  fc.string({ unit: 'binary' }),
  fc.nat().map((millis) => StoredTimestamp.fromMillis(millis)),
)

/**
 * Every plain object inherits `constructor`, so a careless lookup by name would find something
 * there, and JavaScript lists `7` before the other names whenever it was added.
 */
const { fields } = fc.letrec((tie) => ({
  value: fc.oneof({ maxDepth: 2 }, leaf, fc.array(tie('value'), { maxLength: 3 }), tie('fields')),
  fields: fc.dictionary(fc.constantFrom('a', 'ب', '7', 'a.b', 'constructor'), tie('value'), {
    maxKeys: 4,
    noNullPrototype: true,
  }),
}))

/**
 * These make only six addresses, so longer lists repeat some, and an entry has to keep each state
 * in its place.
 */
const docState = fc
  .record({
    collection: fc.constantFrom('sales', 'users/amal/sales'),
    id: fc.constantFrom('a', '7', 'زيت 😀'),
    data: fc.option(fields as fc.Arbitrary<Fields>, { nil: undefined }),
  })
  .map((doc) => stateAt(doc, doc.data))

// Without `size: 'max'`, fast-check would keep the lists short and seldom reach the 20 documents
// at which packing starts.
it('gives back any documents as they were, few or many, from one line of text', () =>
  fc.assert(
    fc.asyncProperty(fc.array(docState, { maxLength: 50, size: 'max' }), async (docs) => {
      expect(await readBack(docs)).toEqual(docs)
      // The line ends in its only line break, so splitting gives the line and an empty rest.
      expect((await encodeEntry(docs)).split('\n')).toHaveLength(2)
    }),
  ))

it('holds more texts, shapes and items than three characters can count', async () => {
  // Each row has a field name of its own, and so a shape of its own.
  const docs = rows(9000, (row) => ({ [`field ${row}`]: row === 0 ? Array(9000).fill(1) : `text ${row}` }))
  expect(await readBack(docs)).toEqual(docs)
})

it('keeps maps apart of which it no longer remembers the inner ones', async () => {
  // The numbers run to 8999 and start again: the first item of row 18 is 18 * 500 = 9000, so it
  // equals the first of row 0, with 9000 different maps from one to the other.
  const docs = rows(40, (row) => ({
    lines: Array.from({ length: 500 }, (_, at) => ({ item: { number: (row * 500 + at) % 9_000 } })),
  }))
  expect(await readBack(docs)).toEqual(docs)
})

// One document is written as plain JSON, 30 are packed.
it.each([1, 30])('leaves out a field without a value, among %i documents', async (count) => {
  const docs = rows(count, (row) => ({ claims: undefined, row }) as unknown as Fields)
  const read = (await readBack(docs)) as DocState[]
  // Entries are compared because `toEqual` would take a field that is undefined for one that is
  // missing.
  expect(read.map(({ data = {} }) => Object.entries(data))).toEqual(docs.map((_, row) => [['row', row]]))
})

it('keeps reading and writing the forms that are on devices', async () => {
  const few = rows(1, () => ({ name: 'زيت' }))
  // With 20 rows, just enough to be packed, `row >> 1` gives rows 0 and 1 the quantity 0, rows 2
  // and 3 the quantity 1, so that every second row repeats the `lines` before it.
  const many = rows(20, (row) => ({ id: `${row}`, name: 'زيت', lines: [{ qty: row >> 1 }] }))
  const written = [
    'b573b64f [["rows/0",{"name":"زيت"}]]\n',
    [
      'd4153090 ["0","\\u0632\\u064a\\u062a","1","2","3","4","5","6","7","8","9","10","11","12","13","14","15","16","17","18","19"]',
      '[[["qty"],["id","name","lines"]],[["rows",1,"id","name","lines"],["rows",1,"id","lines"]]]',
      '[7,0,3,0,12,5,1,15,0,3,12,6,15,0,3,12,5,9,15,0,3,12,14,15,0,3,12,5,17,15,0,3,12,22,15,0,3,12,5,25,15,0,3,12,30,15,0,3,12,5,33,15,0,3,12,38,15,0,3,12,5,41,15,0,3,12,46,15,0,3,12,5,49,15,0,3,12,54,15,0,3,12,5,57,15,0,3,12,62,15,0,3,12,5,65,15,0,3,12,70,15,0,3,12,5,73,15,0,3,12,78]\n',
    ].join('\t'),
  ]

  expect([await encodeEntry(few), await encodeEntry(many)]).toEqual(written)
  expect(await Promise.all(written.map(decodeEntry))).toEqual([few, many])
})
