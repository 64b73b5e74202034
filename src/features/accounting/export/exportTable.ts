import { type CsvCell, toCsv } from '@/core/values/csv'
import type { DayWindow } from '@/core/values/periods'
import { saveFile } from '@/platform/device/saveFile'
import { alertRefusal } from '@/ui/notices/refusals'

export type Table = {
  readonly header: readonly string[]
  readonly rows: readonly (readonly CsvCell[])[]
}

/** How the days of a table stand in the name of its file. */
export function daysInName({ from, to }: DayWindow): string {
  return from ? `${from}_${to}` : 'الكل'
}

/** Ends when the share sheet has closed, or the failure has been told. */
export async function exportTable(name: string, { header, rows }: Table): Promise<void> {
  try {
    await saveFile(`${name}.csv`, toCsv(header, rows), 'text/csv')
  } catch (error) {
    alertRefusal(error, 'تعذّر تصدير الملف')
  }
}
