/** Workbooks for spreadsheet programs. They open right to left, and typed text is never a formula. */

export type WorkbookCell = string | number | null | undefined

export type WorkbookSheet = {
  readonly name: string
  /** The first one is the header. */
  readonly rows: readonly (readonly WorkbookCell[])[]
  /** Of each column, in characters. */
  readonly widths?: readonly number[]
  /** The number format of each column, below the header. */
  readonly formats?: readonly (string | undefined)[]
}

export const XLSX_MIME = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

export async function sheetsToXlsx(sheets: readonly WorkbookSheet[]): Promise<Uint8Array<ArrayBuffer>> {
  // It weighs as much as several of our pages, and few ever need it.
  const { writeWorkbook } = await import('./workbookWriter')
  return writeWorkbook(sheets)
}

export function rowsToXlsx(rows: WorkbookSheet['rows'], title: string): Promise<Uint8Array<ArrayBuffer>> {
  return sheetsToXlsx([{ name: title, rows }])
}

/** For amounts with so many decimals. */
export function moneyFormat(decimals: number): string {
  const places = Math.min(3, Math.max(0, Math.round(decimals))) || 0
  return places === 0 ? '#,##0' : `#,##0.${'0'.repeat(places)}`
}
