/*
 * Builds a sample workbook with one sheet and passes it to a replaceable save function.
 */
import { type ImportTemplate, importTemplate, type TemplateOptions } from '@/core/imports/templates'
import { saveFile } from '@/platform/device/saveFile'
import { sheetsToXlsx, XLSX_MIME } from '@/platform/workbook'

const NARROWEST = 12

/** Hands the user a sample sheet to fill in. */
export async function downloadTemplate(
  kind: string,
  save: typeof saveFile = saveFile,
  options?: TemplateOptions,
): ReturnType<typeof saveFile> {
  const { name, rows } = importTemplate(kind, options) as ImportTemplate
  // Sized by the first row: a heading of 4 characters gives max(12, 10) = 12, one of 10 gives 16.
  const widths = rows[0]?.map((heading) => Math.max(NARROWEST, String(heading).length + 6))
  return save(`${name}.xlsx`, await sheetsToXlsx([{ name, rows, widths }]), XLSX_MIME)
}
