/** The rows of a spreadsheet file, whichever program saved it. The reader of workbooks is loaded when one comes. */
import { decodedText } from '@/core/values/decodedText'
import { parseCsvLines } from '@/core/values/parseCsv'

export type Sheet = {
  /** As the workbook calls it; empty for a text file. */
  readonly name: string
  readonly rows: readonly (readonly string[])[]
  /** Where the user finds each row in his own program: blank ones are left out here. Only for who asks. */
  readonly lines?: readonly number[]
  /** What parts the columns of a text file. */
  readonly delimiter?: string
}

export type ParsingOptions = {
  /** How the dates of a workbook are written, in place of their own formats. */
  readonly dateNF?: string
  /** Whether each sheet tells the `lines` of its rows. */
  readonly withLines?: boolean
}

/** Of one workbook, no more are read. */
export const MAX_SHEETS = 12

const ZIP = [0x50, 0x4b, 0x03, 0x04]
const COMPOUND_FILE = [0xd0, 0xcf, 0x11, 0xe0]
/** A compound file's whole signature is that long. */
const COMPOUND_LENGTH = 8
/** No text holds a zero byte, and every binary workbook has one near its start. */
const LOOKED_AT = 512

export function isWorkbookName(name: string): boolean {
  return /\.(xlsx|xlsm|xls|ods)$/i.test(name.trim())
}

/** The sheets that hold anything. Fails on a damaged workbook. */
export async function parseWorkbook(
  data: string | Uint8Array,
  name = '',
  { dateNF, withLines = false }: ParsingOptions = {},
): Promise<Sheet[]> {
  const sheetOf = ({ lines, ...sheet }: Sheet): Sheet => (withLines ? { ...sheet, lines } : sheet)
  const file = typeof data === 'string' ? undefined : workbookIn(data, name)
  if (!file) {
    const text = typeof data === 'string' ? data : decodedText(data)
    return [sheetOf({ name: '', ...parseCsvLines(text) })]
  }
  const { readWorkbook } = await import('@/platform/workbookReader')
  return readWorkbook(file, { dateNF, maxSheets: MAX_SHEETS })
    .filter(({ rows }) => rows.length > 0)
    .map(sheetOf)
}

/** The rows of the first sheet, which may be none. */
export async function parseSheet(
  data: string | Uint8Array,
  name = '',
  options: ParsingOptions = {},
): Promise<Sheet['rows']> {
  const file = typeof data === 'string' ? undefined : workbookIn(data, name)
  if (!file) return (await parseWorkbook(data, name))[0]?.rows ?? []
  const { readWorkbook } = await import('@/platform/workbookReader')
  return readWorkbook(file, { ...options, maxSheets: 1 })[0]?.rows ?? []
}

/**
 * What the reader of workbooks is given; nothing for a list of plain text. Older programs save a page or such a list under
 * the name of a workbook, in the letters of Windows, which the reader takes for Latin ones.
 */
function workbookIn(bytes: Uint8Array, name: string): Uint8Array | string | undefined {
  if (!isWorkbook(bytes, name)) return undefined
  const isText = !bytes.subarray(0, LOOKED_AT).includes(0)
  if (hasSignature(bytes) || !isText) return bytes
  const text = decodedText(bytes)
  return /^\uFEFF?\s*</.test(text) ? text : undefined
}

function isWorkbook(bytes: Uint8Array, name: string): boolean {
  return hasSignature(bytes) || (bytes.length > 0 && isWorkbookName(name))
}

function hasSignature(bytes: Uint8Array): boolean {
  const beginsWith = (signature: readonly number[]) => signature.every((byte, at) => bytes[at] === byte)
  return beginsWith(ZIP) || (bytes.length >= COMPOUND_LENGTH && beginsWith(COMPOUND_FILE))
}
