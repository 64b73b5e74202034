/*
 * Checks which cells get an apostrophe, quotes or neither.
 */
import { toCsv } from './csv'

// Plain decimals such as -12.5 stay numbers; a trailing line break spoils that match.
it.each([
  { cell: '=SUM(A1)', written: "'=SUM(A1)" },
  { cell: '=SUM(A1,"x")', written: `"'=SUM(A1,""x"")"` },
  { cell: '+5', written: "'+5" },
  { cell: '-.5', written: "'-.5" },
  { cell: '-12\n', written: `"'-12\n"` },
  { cell: '-12.5', written: '-12.5' },
  { cell: 'أرز، سكر', written: 'أرز، سكر' },
  { cell: undefined, written: '' },
  { cell: 0, written: '0' },
])('writes $cell as $written', ({ cell, written }) => {
  expect(toCsv(['أ', 'ب'], [[cell, 'x']])).toBe(`\uFEFFأ,ب\r\n${written},x`)
})
