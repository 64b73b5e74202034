/*
 * Pins down how a typed cell becomes a figure, and how the issues of a row are sorted.
 */
import { readNumberCell, tidyIssues } from './numberCell'

// One comma before three digits reads both ways: '12,345' is 12345, but '1250,500' is 1250.5 and
// '-0,750' is -0.75. In '(-150)' brackets and minus each turn the sign, which gives 150.
// 'constructor' must stay an unknown word, as it would not if directions were looked up in a plain
// object.
it.each([
  ['', {}],
  ['1,234.50', { value: 1234.5 }],
  ['1.234,50', { value: 1234.5 }],
  ['1234,5', { value: 1234.5 }],
  ['١٬٢٣٤٫٥', { value: 1234.5, eastern: true }],
  ['1 234', { value: 1234 }],
  ['12,345', { value: 12345 }],
  ['1250,500', { value: 1250.5 }],
  ['-0,750', { value: -0.75 }],
  ['٠،٧٥٠', { value: 0.75, eastern: true }],
  ['1.234.567', { bad: true }],
  ['(150)', { value: -150 }],
  ['150-', { value: -150 }],
  ['−150', { value: -150 }],
  ['(-150)', { value: 150 }],
  ['+150', { value: 150 }],
  ['-0', { value: 0 }],
  ['150 د.ل', { value: 150 }],
  ['150 دينار ليبي', { value: 150 }],
  ['\u200F150LD', { value: 150 }],
  ['د.ل', {}],
  ['150 عليه', { value: 150, word: 'owes' }],
  ['عليها 20', { value: 20, word: 'owes' }],
  ['له ٤٠', { value: 40, word: 'credit', eastern: true }],
  ['عليه', { bad: true, word: 'owes' }],
  ['150 abc', { bad: true }],
  ['constructor 5', { bad: true }],
] as const)('reads "%s"', (cell, reading) => {
  expect(readNumberCell(cell)).toEqual(reading)
})

it('lists problems before notes, and says nothing twice', () => {
  const [bad, told] = [{ level: 'problem', text: 'أ' } as const, { level: 'note', text: 'ب' } as const]
  expect(tidyIssues([told, bad, told])).toEqual([bad, told])
  expect(tidyIssues([])).toBeUndefined()
})
