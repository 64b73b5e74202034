/*
 * Checks that typed line texts become the right stored lines, that stored lines survive the way
 * back to text, and when earlier drafts are reused. Money has three decimals throughout, so 1.5 is
 * stored as 1500.
 */
import {
  blankLine,
  draftsToLines,
  draftsTotal,
  linesToDrafts,
  reopenDrafts,
  writtenAmount,
} from './lineDrafts'

const aDraft = (fields: object) => ({ ...blankLine(), ...fields })

// A quantity of 0 is unusable, so the typed amount of 7 counts, giving 7000. A line with neither
// name nor figures yields undefined, not an empty list.
it.each([
  { typed: { qty: '2', price: '1.5' }, line: { name: 'بند', qty: 2, unitPrice: 1_500, amount: 3_000 } },
  { typed: { qty: '1,5', price: '2' }, line: { name: 'بند', qty: 1.5, unitPrice: 2_000, amount: 3_000 } },
  { typed: { qty: '١٫٥', price: '2' }, line: { name: 'بند', qty: 1.5, unitPrice: 2_000, amount: 3_000 } },
  { typed: { qty: '0', price: '2', amount: '7' }, line: { name: 'بند', unitPrice: 2_000, amount: 7_000 } },
  { typed: { name: ' نافطة ' }, line: { name: 'نافطة', amount: 0 } },
  { typed: {}, line: undefined },
])('reads $typed', ({ typed, line }) => {
  expect(draftsToLines([aDraft(typed)], 3)).toEqual(line && [line])
})

it('writes stored lines back as they were typed', () => {
  const lines = [
    { name: 'نافطة', qty: 2, unitPrice: 1_500, amount: 3_000 },
    { name: 'زيت', amount: 1_234_567 },
  ]
  const drafts = linesToDrafts(lines, 3)
  expect(drafts).toMatchObject([
    { qty: '2', price: '1.5', amount: '' },
    { qty: '', price: '', amount: '1234.567' },
  ])
  expect(draftsToLines(drafts, 3)).toEqual(lines)
  expect(drafts.map((draft) => writtenAmount(draft, 3))).toEqual(['3', '1,234.567'])
  // Keys must differ, as the editor finds lines by them.
  expect(new Set(drafts.map(({ key }) => key)).size).toBe(2)
})

// Lines of 2 and 3 come to 5, so toBe expects the very same array back; for 6 they are replaced by
// one line.
it('keeps the lines for as long as they come to the amount', () => {
  const drafts = [aDraft({ amount: '2' }), aDraft({ amount: '3' })]
  expect(draftsTotal(drafts, 3)).toBe(5_000)
  expect(reopenDrafts(drafts, '5', 3)).toBe(drafts)
  expect(reopenDrafts(drafts, '6', 3)).toMatchObject([{ amount: '6' }])
  expect(reopenDrafts([blankLine()], '0', 3)).toMatchObject([{ amount: '' }])
})
