/**
 * Reads one spreadsheet file beside the page, which would else stand still for it. Nothing imports it: `npm run build`
 * bundles it, and `readSheets.ts` starts one for each file.
 */
import { type ParsingOptions, parseWorkbook, type Sheet } from './parseWorkbook'

export type SheetQuestion = ParsingOptions & { readonly bytes: Uint8Array; readonly name: string }

/** The rows come in pieces: taking over a long list at once would hold up the page as well. */
export type SheetAnswer =
  | { readonly sheet: Omit<Sheet, 'rows' | 'lines'> }
  | Pick<Sheet, 'rows' | 'lines'>
  | { readonly done: true }
  | { readonly failed: string }

type Scope = {
  onmessage: (event: MessageEvent<SheetQuestion>) => void
  postMessage(answer: SheetAnswer): void
}

const scope = globalThis as unknown as Scope

const ROWS_PER_PIECE = 500

async function answer({ bytes, name, ...options }: SheetQuestion): Promise<void> {
  for (const { rows, lines, ...sheet } of await parseWorkbook(bytes, name, options)) {
    scope.postMessage({ sheet })
    for (let start = 0; start < rows.length; start += ROWS_PER_PIECE) {
      const end = start + ROWS_PER_PIECE
      scope.postMessage({ rows: rows.slice(start, end), lines: lines?.slice(start, end) })
    }
  }
  scope.postMessage({ done: true })
}

scope.onmessage = ({ data }) =>
  void answer(data).catch((error) => scope.postMessage({ failed: String(error) }))
