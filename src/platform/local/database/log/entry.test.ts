import fc from 'fast-check'

import { type DocState, stateAt } from '@/platform/local/database/documents'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import type { Fields } from '@/platform/local/database/values/value'
import { decodeEntry, encodeEntry } from './entry'

const textOf = (docs: readonly DocState[]) => encodeEntry({ isFreshStart: false, docs }, 0).text

/** Through UTF-8, as in a file or on the phone. */
const readBack = (docs: readonly DocState[]) => decodeEntry(Buffer.from(textOf(docs)).toString(), 0)?.docs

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
  // On both sides of the largest number in one character, and of the largest in two.
  fc.constantFrom(2 ** 12 - 1, 2 ** 12, 2 ** 26 - 1, 2 ** 26, 2 ** 32),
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
      expect(textOf(docs).split('\n')).toHaveLength(2)
    }),
  )
})

it('holds more texts, shapes and items than one character can count', () => {
  const docs = rows(5000, (row) => ({ [`field ${row}`]: row === 0 ? Array(5000).fill(1) : `text ${row}` }))
  expect(readBack(docs)).toEqual(docs)
})

it.each([1, 30])('leaves out a field without a value, among %i documents', (count) => {
  const docs = rows(count, (row) => ({ claims: undefined, row }) as unknown as Fields)
  expect(readBack(docs)?.map(({ data = {} }) => Object.entries(data))).toEqual(
    docs.map((_, row) => [['row', row]]),
  )
})

it('keeps reading and writing the packed form that is on devices', () => {
  const docs = rows(20, (row) => ({ name: 'زيت', qty: [row * 1000] }))
  const written =
    '26662bcf+{"leaves":["0","زيت","rows","1","2","3","4","5","6","7","8","9","10","11","12","13","14","15","16","17","18","19"],"blanks":[{"name":null,"qty":null}]}\t!) *#49)\u1f60*#4A)\u3ea0*#4I)\u5de0*#4Q)\u7d20*#4Y)\u8021\u1c60*#4a)\u8021\u3ba0*#4i)\u8021\u5ae0*#4q)\u8021\u7a20*#4y)\u8022\u1960*#4\u0081)\u8022\u38a0*#4\u0089)\u8022\u57e0*#4\u0091)\u8022\u7720*#4\u0099)\u8023\u1660*#4\u00a1)\u8023\u35a0*#4\u00a9)\u8023\u54e0*#4\u00b1)\u8023\u7420*#4\u00b9)\u8024\u1360*#4\u00c1)\u8024\u32a0*#4\u00c9)\u8024\u51e0*#4\n'

  expect(textOf(docs)).toBe(written)
  expect(decodeEntry(written, 0)?.docs).toEqual(docs)
})
