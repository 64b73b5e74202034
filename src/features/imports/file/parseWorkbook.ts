/** The rows of a spreadsheet file, whichever program saved it. The reader of workbooks is loaded when one comes. */
import { decodedText } from '@/core/values/decodedText'
import { parseCsv } from '@/core/values/parseCsv'

export type Sheet = {
  /** As the workbook calls it; empty for a text file. */
  readonly name: string
  readonly rows: readonly (readonly string[])[]
}

type ParsingOptions = {
  /** How the dates of a workbook are written, in place of their own formats. */
  readonly dateNF?: string
}

/** Of one workbook, no more are read. */
export const MAX_SHEETS = 12

const ZIP = [0x50, 0x4b, 0x03, 0x04]
const COMPOUND_FILE = [0xd0, 0xcf, 0x11, 0xe0]
/** A compound file's whole signature is that long. */
const COMPOUND_LENGTH = 8

export function isWorkbookName(name: string): boolean {
  return /\.(xlsx|xlsm|xls|ods)$/i.test(name.trim())
}

/** The sheets that hold anything. Fails on a damaged workbook. */
export async function parseWorkbook(
  data: string | Uint8Array,
  name = '',
  options: ParsingOptions = {},
): Promise<Sheet[]> {
  if (typeof data === 'string') return [{ name: '', rows: parseCsv(data) }]
  if (!isWorkbook(data, name)) return [{ name: '', rows: parseCsv(decodedText(data)) }]
  const { readWorkbook } = await import('@/platform/workbookReader')
  return readWorkbook(data, { ...options, maxSheets: MAX_SHEETS }).filter(({ rows }) => rows.length > 0)
}

/** The rows of the first sheet, which may be none. */
export async function parseSheet(
  data: string | Uint8Array,
  name = '',
  options: ParsingOptions = {},
): Promise<Sheet['rows']> {
  if (typeof data === 'string' || !isWorkbook(data, name)) {
    return (await parseWorkbook(data, name))[0]?.rows ?? []
  }
  const { readWorkbook } = await import('@/platform/workbookReader')
  return readWorkbook(data, { ...options, maxSheets: 1 })[0]?.rows ?? []
}

function isWorkbook(bytes: Uint8Array, name: string): boolean {
  const beginsWith = (signature: readonly number[]) => signature.every((byte, at) => bytes[at] === byte)
  return (
    beginsWith(ZIP) ||
    (bytes.length >= COMPOUND_LENGTH && beginsWith(COMPOUND_FILE)) ||
    (bytes.length > 0 && isWorkbookName(name))
  )
}
