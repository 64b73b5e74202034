import fc from 'fast-check'

import { type DocState, stateAt } from '@/platform/local/database/documents'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import type { Fields } from '@/platform/local/database/values/value'
import { decodeEntry, encodeEntry } from './entry'
import { lineOf, textOf } from './logHome'

const lineFor = (docs: readonly DocState[]) => encodeEntry({ isFreshStart: false, docs }, 0).line

/** Through UTF-8, as in a file or on the phone. */
const readBack = (docs: readonly DocState[]) =>
  decodeEntry(lineOf(Buffer.from(textOf(lineFor(docs))).toString()), 0)?.docs

const rows = (count: number, dataOf: (row: number) => Fields) =>
  Array.from({ length: count }, (_, row) => stateAt({ collection: 'rows', id: `${row}` }, dataOf(row)))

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

const { fields } = fc.letrec((tie) => ({
  value: fc.oneof({ maxDepth: 2 }, leaf, fc.array(tie('value'), { maxLength: 3 }), tie('fields')),
  fields: fc.dictionary(fc.constantFrom('a', 'ب', '7', 'a.b', 'constructor'), tie('value'), {
    maxKeys: 4,
    noNullPrototype: true,
  }),
}))

const docState = fc
  .record({
    collection: fc.constantFrom('sales', 'users/amal/sales'),
    id: fc.constantFrom('a', '7', 'زيت 😀'),
    data: fc.option(fields as fc.Arbitrary<Fields>, { nil: undefined }),
  })
  .map((doc) => stateAt(doc, doc.data))

it('gives back any documents as they were, few or many, from one line of text', () => {
  fc.assert(
    fc.property(fc.array(docState, { maxLength: 50, size: 'max' }), (docs) => {
      expect(readBack(docs)).toEqual(docs)
      expect(textOf(lineFor(docs)).split('\n')).toHaveLength(2)
    }),
  )
})

it('holds more texts, shapes and items than three characters can count', () => {
  const docs = rows(9000, (row) => ({ [`field ${row}`]: row === 0 ? Array(9000).fill(1) : `text ${row}` }))
  expect(readBack(docs)).toEqual(docs)
})

it.each([1, 30])('leaves out a field without a value, among %i documents', (count) => {
  const docs = rows(count, (row) => ({ claims: undefined, row }) as unknown as Fields)
  expect(readBack(docs)?.map(({ data = {} }) => Object.entries(data))).toEqual(
    docs.map((_, row) => [['row', row]]),
  )
})

it('keeps reading and writing the packed form that is on devices', () => {
  const docs = rows(20, (row) => ({ id: `${row}`, name: 'زيت', qty: [row * 1000] }))
  const written = [
    'd97c38a7+',
    JSON.stringify(docs.map(({ id }) => id)),
    '{"leaves":[null,"زيت","rows"],"blanks":[{},{"id":null,"name":null,"qty":null}]}',
    'BI@KLUBI :GKLUBI 4OKLUBI .WKLUBI (_KLUBI "gKLUBI <nKLUBI 6vKLUBI 0~KLUBI *&BKLUBI $.BKLUBI >5BKLUBI 8=BKLUBI 2%CKLUBI ,-CKLUBI &5CKLUBI  =CKLUBI :$DKLUBI 4,DKLUBI .4DKLU',
    '\n',
  ]

  expect(lineFor(docs)).toEqual(written)
  expect(decodeEntry(written, 0)?.docs).toEqual(docs)
})
