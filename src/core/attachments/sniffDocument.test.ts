/*
 * Feeds sniffDocument small files built as strings, one character to a byte, and compares the
 * extension or the refusal that comes back. Names and types are given where they should mislead,
 * or where plain text needs them.
 */
import { sniffDocument } from './sniffDocument'
import { anOleFile, aZip, bytesOf } from './testing/files'

const OLE_START = '\xd0\xcf\x11\xe0\xa1\xb1\x1a\xe1'
const TYPES = '[Content_Types].xml'

it.each([
  { file: 'no bytes', bytes: '', answer: 'empty' },
  { file: 'a photo named as a PDF', bytes: '\xff\xd8\xff\xe0', name: 'عقد.pdf', answer: 'jpg' },
  { file: 'a photo of a phone', bytes: '\0\0\0\x18ftypHEIC', answer: 'heic' },
  { file: 'a video named as a photo', bytes: '\0\0\0\x18ftypisom', name: 'a.heic', answer: 'bad_type' },
  { file: 'a PDF that begins with other text', bytes: `${' '.repeat(900)}%PDF-1.4`, answer: 'pdf' },
  { file: 'a PDF by name alone', bytes: 'hello', name: 'report.pdf', answer: 'bad_type' },
  { file: 'a workbook', bytes: aZip(TYPES, 'xl/workbook.xml'), answer: 'xlsx' },
  {
    file: 'a workbook with macros',
    bytes: aZip(TYPES, 'xl/workbook.xml', 'xl/VbaProject.bin'),
    answer: 'macros',
  },
  { file: 'an ordinary archive', bytes: aZip('xl/workbook.xml'), answer: 'bad_type' },
  { file: 'an archive cut short', bytes: aZip(TYPES, 'xl/workbook.xml').slice(0, -30), answer: 'bad_type' },
  { file: 'an older workbook', bytes: anOleFile('Root Entry', 'Book'), answer: 'xls' },
  {
    file: 'a protected workbook that also has macros',
    bytes: anOleFile('EncryptionInfo', 'VBA', 'Workbook'),
    answer: 'encrypted',
  },
  { file: 'an older file of nothing but its mark', bytes: OLE_START, answer: 'bad_type' },
  { file: 'text that says what it is', bytes: 'a,b\r\n1,2', mime: 'Text/CSV; charset=utf-8', answer: 'csv' },
  { file: 'text without a name', bytes: 'a,b', answer: 'bad_type' },
  { file: 'a table with a zero byte', bytes: 'a,b\0', name: 'data.csv', answer: 'bad_type' },
  { file: 'one odd sign in a hundred', bytes: `\x01${'a'.repeat(99)}`, name: 'a.txt', answer: 'txt' },
  { file: 'two in 150', bytes: `\x01\x02${'a'.repeat(148)}`, name: 'a.txt', answer: 'bad_type' },
  { file: 'UTF-16 with half a letter', bytes: '\xff\xfea\0b', name: 'a.txt', answer: 'bad_type' },
])('takes $file for "$answer"', ({ bytes, name, mime, answer }) => {
  // The last rows sit on the limits of looksLikeText: one control byte in 100 passes, since 100 is
  // not above 100, while two in 150 fail, since 200 is. The UTF-16 text has five bytes, an odd
  // number.
  const found = sniffDocument(bytesOf(bytes), { name, mime })
  expect(found.ok ? found.ext : found.error).toBe(answer)
})

// The result matters less than that the call returns at all: a walk without a bound of its own
// would hang here.
it('walks no further than a hostile file reaches', () => {
  // Each chain leads back to itself, and every count claims the most.
  const looped = bytesOf(anOleFile('A')).fill(0, 68, 512)
  // The view shares the buffer of looped, so what it writes is what sniffDocument reads.
  const view = new DataView(looped.buffer)
  // The last argument asks for little-endian order, in which the helper writes its numbers too.
  view.setUint32(72, 0xffffffff, true)
  expect(sniffDocument(looped)).toEqual({ ok: false, error: 'bad_type' })
})
