import { type DeviceFile, readBytes } from '@/platform/device/files'
import { parseWorkbook, type Sheet } from './parseWorkbook'
import type { SheetAnswer, SheetQuestion } from './sheetWorker'

/** The day of a cell as the plans of an import read it, whatever its own format says. */
const DAYS = 'yyyy-mm-dd'

/** The page of a built site names the script that reads files beside it. */
const worker = 'document' in globalThis ? document.documentElement.dataset.sheetWorker : undefined

/** The sheets of a picked file. Fails where it is damaged, or no spreadsheet. */
export async function readSheets(file: DeviceFile): Promise<readonly Sheet[]> {
  const bytes = await readBytes(file)
  const question = { bytes, name: file.name, dateNF: DAYS, withLines: true }
  return worker ? askWorker(new Worker(worker), question) : parseWorkbook(bytes, file.name, question)
}

function askWorker(helper: Worker, question: SheetQuestion): Promise<readonly Sheet[]> {
  const sheets: (Sheet & { readonly rows: Sheet['rows'][number][]; readonly lines: number[] })[] = []
  return new Promise<readonly Sheet[]>((resolve, reject) => {
    helper.onerror = reject
    helper.onmessage = ({ data }: MessageEvent<SheetAnswer>) => {
      if ('sheet' in data) sheets.push({ ...data.sheet, rows: [], lines: [] })
      else if ('rows' in data) {
        sheets.at(-1)?.rows.push(...data.rows)
        sheets.at(-1)?.lines.push(...(data.lines ?? []))
      } else if ('failed' in data) reject(new Error(data.failed))
      else resolve(sheets)
    }
    helper.postMessage(question, [question.bytes.buffer])
  }).finally(() => helper.terminate())
}
