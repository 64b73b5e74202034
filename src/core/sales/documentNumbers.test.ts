/*
 * Checks that a number is written from series, mark and serial and read back the same way, that a
 * fresh one skips what is taken, and that numbers given twice are found. The search for a fresh
 * number runs against one small set of documents and voids, which its cases share.
 */
import { anInvoice, aVoid } from '@/core/sales/testing/fixtures'
import {
  duplicateNumbers,
  firstFree,
  isNumberTaken,
  nextFreeSerial,
  numberFor,
  numberTwins,
  serialIn,
} from './documentNumbers'

// A quote or a return puts its own mark in place of the prefix, so serialIn has to accept the
// marks even when the prefix is F.
it.each([
  { type: 'sale', prefix: '', series: '', number: '12' },
  { type: 'sale', prefix: 'INV-', series: '', number: 'INV-12' },
  { type: 'sale', prefix: 'F', series: 'ب', number: 'ب-F12' },
  { type: 'quote', prefix: 'F', series: 'أ', number: 'أ-Q-12' },
  { type: 'return', prefix: 'F', series: '', number: 'R-12' },
] as const)('writes $number and reads its serial back', ({ type, prefix, series, number }) => {
  expect(numberFor(type, prefix, series, 12)).toBe(number)
  expect(serialIn(number, prefix, series)).toBe(12)
})

// The "." row holds the prefix to literal text: read as a pattern, it would match the X and give
// 7.
it.each([
  { number: 'أ-Q-7', prefix: '', series: '' },
  { number: 'أ-7', prefix: '', series: 'ب' },
  { number: '7', prefix: 'F', series: '' },
  { number: 'F7a', prefix: 'F', series: '' },
  { number: 'X7', prefix: '.', series: '' },
])('finds no serial in $number under "$prefix" and "$series"', ({ number, prefix, series }) => {
  expect(serialIn(number, prefix, series)).toBeNull()
})

describe('a fresh number', () => {
  const invoices = ['3', 'Q-5', 'أ-40'].map((number) => anInvoice({ id: number, number }))
  const voids = [aVoid({ number: '6' }), aVoid({ number: '7', kind: 'receipt' })]

  // In the first row Q-5 counts along with the sales, so the search starts at 6. The voided sale
  // holds 6, and the receipt's void leaves 7 free.
  it.each([
    {
      past: 'the highest serial and a voided sale, but not a voided receipt',
      series: '',
      counter: 2,
      number: '7',
    },
    { past: 'the counter', series: '', counter: 20, number: '20' },
    { past: "another member's documents", series: 'أ', counter: undefined, number: 'أ-41' },
  ])('lies past $past', ({ series, counter, number }) => {
    expect(nextFreeSerial({ invoices, voids, type: 'sale', prefix: '', series, counter }).number).toBe(number)
  })

  it('may be the one of the document being saved', () => {
    const numbers = ['3', 'Q-5', 'أ-40', '6', '7']
    expect(numbers.filter((number) => isNumberTaken(number, invoices, voids, '3'))).toEqual([
      'Q-5',
      'أ-40',
      '6',
    ])
  })

  it('is not sought for ever', () => {
    expect(firstFree(5, () => true, 10)).toBe(15)
  })
})

it('lists each number given twice once, in the order in which the clashes arose', () => {
  // The id doubles as the day of creation, so the ids below also tell the order of writing.
  const written = (id: string, number: string) =>
    anInvoice({ id, number, createdAt: `2024-05-0${id}T10:00:00.000Z` })
  const first = written('1', 'A')
  const documents = [written('5', 'A'), written('4', 'A'), written('3', 'B'), written('2', 'B'), first]
  const groups = duplicateNumbers([...documents, written('6', ''), written('7', ''), written('8', 'C')])
  // A was used first, but B clashed first: its second document came on day 3, that of A on day 4.
  // Empty numbers never clash.
  expect(groups.map(({ number, invoices }) => [number, ...invoices.map(({ id }) => id)])).toEqual([
    ['B', '2', '3'],
    ['A', '1', '4', '5'],
  ])
  expect(numberTwins(first, documents).map(({ id }) => id)).toEqual(['4', '5'])
})
