/*
 * Checks how typed expense lines are priced, named or dropped, and how their names are joined into
 * one Arabic note.
 */
import { cleanLines, linesNote } from './expenseLines'

it('works out, names and drops lines', () => {
  const typed = [
    { name: ' سكر ', qty: 1.5, unitPrice: 3, amount: 99 },
    { name: ' ' },
    { amount: 7, qty: Number.NaN },
  ]
  // 1.5 × 3 is 4.5, which rounds up to 5 and displaces the typed 99. A NaN qty cannot multiply, so
  // the typed 7 stands and the qty is left out.
  expect(cleanLines(typed)).toStrictEqual([
    { name: 'سكر', amount: 5, qty: 1.5, unitPrice: 3 },
    { name: 'بند', amount: 7 },
  ])
  expect(cleanLines([{ name: ' ', amount: 0 }])).toBeUndefined()
})

it.each([
  { others: 0, note: 'سكر' },
  { others: 1, note: 'سكر وشاي' },
  { others: 2, note: 'سكر وصنفين آخرين' },
  { others: 10, note: 'سكر و10 أصناف أخرى' },
  { others: 13, note: 'سكر و13 صنفًا آخر' },
  { others: 103, note: 'سكر و103 أصناف آخر' },
])('sums up one name and $others more', ({ others, note }) => {
  const names = [' ', 'سكر', ...Array.from({ length: others }, () => 'شاي')]
  expect(linesNote(names.map((name) => ({ name })))).toBe(note)
})
