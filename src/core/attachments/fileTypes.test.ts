/*
 * Tables of cases pin how attachments are named for a download, made fit for a path and sized in
 * words, and how the status and code of an answer become one reason.
 */
import { failureFor } from './documentErrors'
import { bytesParts, extLabel, fileNameFor, formatBytes, pathSafeName } from './fileTypes'

const pdf = { mime: 'application/pdf', path: 'shop/ab12.pdf' }

it.each([
  { document: { name: 'عقد', ...pdf }, file: 'عقد.pdf', label: 'PDF' },
  { document: { name: 'Statement.PDF', ...pdf }, file: 'Statement.pdf', label: 'PDF' },
  { document: { name: '.pdf', ...pdf }, file: 'مرفق.pdf', label: 'PDF' },
  { document: { name: 'prices', mime: 'text/csv', path: '' }, file: 'prices.csv', label: 'CSV' },
  { document: { name: 'x.dwg', mime: 'other', path: '' }, file: 'x.dwg', label: 'DWG' },
])('names $document.name for a download', ({ document, file, label }) => {
  // Where there is a path its extension wins, so Statement.PDF becomes Statement.pdf; x.dwg has
  // neither path nor known type and keeps its name.
  expect([fileNameFor(document), extLabel(document)]).toEqual([file, label])
})

it.each([
  ['../../x.pdf', '.._.._x.pdf'],
  ['..', 'file'],
  ['', 'file'],
  [`${'أ'.repeat(90)}.pdf`, `${'أ'.repeat(76)}.pdf`],
])('keeps %s inside its folder', (name, safe) => {
  // The last 80 characters stay: of 90 letters and .pdf, 76 letters and the extension.
  expect(pathSafeName(name)).toBe(safe)
})

it.each([
  [-5, '0 بايت'],
  [1023, '1023 بايت'],
  [1024, '1 كيلوبايت'],
  [1_048_575, '1024 كيلوبايت'],
  [1_572_864, '1.5 ميغابايت'],
  [524_288_000, '500 ميغابايت'],
  [1_610_612_736, '1.5 غيغابايت'],
])('says %s bytes as people do', (count, words) => {
  expect(formatBytes(count)).toBe(words)
  expect(Object.values(bytesParts(count)).join(' ')).toBe(words)
})

it.each([
  [500, 'quota_exceeded', 'quota'],
  [413, undefined, 'too_large'],
  [200, undefined, 'server'],
  [403, 'constructor', 'forbidden'],
])('reads an answer of %s with the code %s', (status, code, reason) => {
  // Every plain object inherits constructor, so 403 must decide here.
  expect(failureFor(status, code)).toBe(reason)
})
