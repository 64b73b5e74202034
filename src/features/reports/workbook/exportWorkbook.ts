/*
 * Builds the export from the context of the moment, then passes its bytes to the device to be
 * saved. A build that reports an error throws before the save begins.
 */
import type { CapabilitySet } from '@/core/team/capabilities'
import { LedgerRefusal } from '@/core/values/refusal'
import { currentContext } from '@/features/reports/currentContext'
import { saveFile } from '@/platform/device/saveFile'
import { XLSX_MIME } from '@/platform/workbook'
import { type BuiltExport, type ExportRequest, exportFile } from './exportFile'

type Saved = { readonly outcome: Awaited<ReturnType<typeof saveFile>>; readonly built: BuiltExport }

/** Makes the workbook of the books as they are now, and hands it to the user. */
export async function exportWorkbook(
  request: ExportRequest,
  rights: CapabilitySet,
  save: typeof saveFile = saveFile,
): Promise<Saved> {
  const made = await exportFile(request, currentContext(rights))
  // `exportFile` reports failure as a value; it becomes an exception here, so a `Saved` result
  // always carries a built file.
  if ('error' in made) throw new LedgerRefusal(made.error)
  const { built, bytes } = made
  return { outcome: await save(built.fileName, bytes, XLSX_MIME), built }
}
