/** What a file is, told by its bytes. Its name counts only for plain text, which has no mark of its own. */
import type { DocumentErrorCode, DocumentKind } from '@/core/records/attachment'
import { oleNames, plainText, zipNames } from './archives'
import { DOC_TYPES, type DocumentExtension, extOf } from './fileTypes'

export type SniffResult =
  | {
      readonly ok: true
      readonly ext: DocumentExtension
      readonly mime: string
      readonly kind: DocumentKind
    }
  | { readonly ok: false; readonly error: Refusal }

type Refusal = Extract<DocumentErrorCode, 'empty' | 'bad_type' | 'macros' | 'encrypted'>

/** What a picker says of the file. */
export type FileHints = { readonly name?: string; readonly mime?: string }

/** So many bytes from the start settle what is a photo. */
export const SNIFF_HEAD_BYTES = 1024

/**
 * looksLikeText stops here, so the cost of a long text stays bounded.
 */
const TEXT_SCAN_BYTES = 1_048_576

const HEIC_BRANDS = ['heic', 'heix', 'hevc', 'hevx', 'heim', 'heis', 'mif1', 'msf1']
const CSV_MIMES = ['text/csv', 'application/csv', 'text/comma-separated-values']

export function sniffDocument(bytes: Uint8Array | undefined, hints: FileHints = {}): SniffResult {
  const found = bytes?.length ? typeOf(bytes, hints) : 'empty'
  return isType(found) ? { ok: true, ext: found, ...DOC_TYPES[found] } : { ok: false, error: found }
}

/**
 * Extensions and refusals are told apart by their names alone, so no refusal may be spelled like a
 * key of DOC_TYPES.
 */
const isType = (found: DocumentExtension | Refusal): found is DocumentExtension => found in DOC_TYPES

/** The order decides: what comes first is not looked at for anything else. */
function typeOf(bytes: Uint8Array, hints: FileHints): DocumentExtension | Refusal {
  // One character stands for one byte, so marks can be written as strings and offsets count bytes.
  const head = plainText(bytes.subarray(0, SNIFF_HEAD_BYTES))
  if (head.startsWith('\xff\xd8\xff')) return 'jpg'
  if (head.startsWith('\x89PNG\r\n\x1a\n')) return 'png'
  if (head.startsWith('RIFF') && head.startsWith('WEBP', 8)) return 'webp'
  // The same container holds videos, which are refused.
  if (head.length >= 12 && head.startsWith('ftyp', 4)) {
    // Bytes 8 to 11 name the brand: HEIC is accepted in either case, isom is refused.
    return HEIC_BRANDS.includes(head.slice(8, 12).toLowerCase()) ? 'heic' : 'bad_type'
  }
  // An archive lists its entries at its end, so the head is not enough and all bytes go in. A list
  // that can't be read counts as empty and ends as bad_type.
  if (head.startsWith('PK\x03\x04')) return typeOfZip(zipNames(bytes) ?? [])
  if (head.startsWith('\xd0\xcf\x11\xe0\xa1\xb1\x1a\xe1')) return typeOfOle(oleNames(bytes) ?? [])
  // The mark may stand anywhere in the head, as after 900 spaces.
  if (head.includes('%PDF-')) return 'pdf'

  const hinted = textTypeOf(hints)
  // A hint only proposes csv or txt; the bytes must still read as text.
  return hinted && looksLikeText(bytes) ? hinted : 'bad_type'
}

function typeOfZip(names: readonly string[]): DocumentExtension | Refusal {
  if (!names.includes('[Content_Types].xml')) return 'bad_type'
  // This comes before the workbook test, because a workbook with macros holds xl/workbook.xml as
  // well.
  if (names.some((name) => name.split('/').at(-1)?.toLowerCase() === 'vbaproject.bin')) return 'macros'
  if (names.includes('xl/workbook.xml')) return 'xlsx'
  if (names.includes('word/document.xml')) return 'docx'
  return names.includes('ppt/presentation.xml') ? 'pptx' : 'bad_type'
}

function typeOfOle(names: readonly string[]): DocumentExtension | Refusal {
  const hasAny = (...wanted: string[]) => wanted.some((name) => names.includes(name))
  // Encryption is asked first, so a protected file that also lists VBA is called encrypted.
  if (hasAny('EncryptedPackage', 'EncryptionInfo')) return 'encrypted'
  if (hasAny('Macros', '_VBA_PROJECT_CUR', '_VBA_PROJECT', 'VBA')) return 'macros'
  if (hasAny('WordDocument')) return 'doc'
  if (hasAny('Workbook', 'Book')) return 'xls'
  return hasAny('PowerPoint Document') ? 'ppt' : 'bad_type'
}

function textTypeOf({ name = '', mime = '' }: FileHints): 'csv' | 'txt' | undefined {
  const extension = extOf(name)
  // Parameters are cut off: "Text/CSV; charset=utf-8" becomes text/csv.
  const type = mime.toLowerCase().split(';')[0]?.trim() ?? ''
  if (extension === 'csv' || CSV_MIMES.includes(type)) return 'csv'
  return extension === 'txt' || type === 'text/plain' ? 'txt' : undefined
}

/** No zero byte, and of a hundred bytes one control character at most. */
export function looksLikeText(bytes: Uint8Array): boolean {
  const [first, second] = bytes
  const isUtf16 = (first === 0xff && second === 0xfe) || (first === 0xfe && second === 0xff)
  // Latin letters in UTF-16 carry zero bytes, which the scan below would refuse, so only whole
  // pairs are asked for.
  if (isUtf16) return bytes.length % 2 === 0

  const examined = bytes.subarray(0, TEXT_SCAN_BYTES)
  let controls = 0
  for (const byte of examined) {
    if (byte === 0) return false
    // Tab to carriage return, 9 to 13, are ordinary in text, and bytes from 128 up belong to
    // letters beyond ASCII.
    if (byte < 9 || (byte >= 14 && byte <= 31) || byte === 127) controls++
  }
  return controls * 100 <= examined.length
}
