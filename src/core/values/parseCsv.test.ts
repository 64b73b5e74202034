/*
 * Checks the way from a file's bytes to rows of cells: `decodedText` settles the encoding, then
 * `parseCsv` finds the delimiter and splits the text.
 */
import { decodedText } from './decodedText'
import { parseCsv } from './parseCsv'

// The search for a delimiter runs on past a title without one, and stops at the first line break
// after a delimiter was counted; the commas in the rice's name come too late to count. In "a,b;c"
// both stand once, and the earlier in the list wins.
it.each([
  {
    what: 'commas, and a trailing line',
    text: 'الاسم,السعر\r\nأرز, 5 \r\n',
    rows: [
      ['الاسم', 'السعر'],
      ['أرز', '5'],
    ],
  },
  {
    what: 'semicolons, where commas are decimals',
    text: 'الاسم;السعر\nأرز;12,5',
    rows: [
      ['الاسم', 'السعر'],
      ['أرز', '12,5'],
    ],
  },
  {
    what: 'tabs',
    text: 'الاسم\tالسعر\rأرز\t5',
    rows: [
      ['الاسم', 'السعر'],
      ['أرز', '5'],
    ],
  },
  {
    what: 'a title above the headings',
    text: 'كشف الأصناف\r\n\r\nالاسم;السعر\r\nأرز, بسمتي, فاخر;5',
    rows: [['كشف الأصناف'], ['الاسم', 'السعر'], ['أرز, بسمتي, فاخر', '5']],
  },
  { what: 'one of each, which are commas', text: 'a,b;c', rows: [['a', 'b;c']] },
  {
    what: 'delimiters in a quoted heading',
    text: '"a;b;c",d\n1,2',
    rows: [
      ['a;b;c', 'd'],
      ['1', '2'],
    ],
  },
  {
    what: 'quotes, line breaks and blank rows',
    text: 'a,b\n,\n\n"x ""y""\nz", ""',
    rows: [
      ['a', 'b'],
      ['x "y"\nz', ''],
    ],
  },
  { what: 'a byte order mark', text: '\uFEFFa', rows: [['a']] },
  { what: 'nothing', text: ' \n ', rows: [] },
])('reads $what', ({ text, rows }) => {
  expect(parseCsv(text)).toEqual(rows)
})

it('tells the letters of an older Arabic program from UTF-8', () => {
  // Byte 128 cannot begin a UTF-8 character, so decoding leaves a replacement mark and the table
  // is used for all 128.
  const upper = Uint8Array.from({ length: 128 }, (_, at) => 128 + at)
  expect(decodedText(upper)).toBe(new TextDecoder('windows-1256').decode(upper))
  expect(decodedText(new TextEncoder().encode('أرز ٥'))).toBe('أرز ٥')
  // "أ 5" as Excel saves its Unicode text.
  expect(decodedText(Uint8Array.of(0xff, 0xfe, 0x23, 0x06, 0x20, 0, 0x35, 0))).toBe('\uFEFFأ 5')
})
