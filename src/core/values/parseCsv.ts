/** Reading tables that other programs saved as text. */

const BYTE_ORDER_MARK = '\uFEFF'

/** The first that the most cells of the heading are parted by. */
const DELIMITERS = [',', ';', '\t'] as const

/** Rows of trimmed cells, without the blank ones. */
export const parseCsv = (text: string): string[][] => parseCsvLines(text).rows

/** The same, each with its number in the file, which a program of sheets shows beside it. */
export function parseCsvLines(text: string): {
  readonly rows: string[][]
  readonly lines: number[]
  readonly delimiter: string
} {
  const body = text.startsWith(BYTE_ORDER_MARK) ? text.slice(1) : text
  const delimiter = delimiterOf(body)
  const rows: string[][] = []
  const lines: number[] = []
  let line = 1
  let row: string[] = []
  let cell = ''
  let isQuoted = false
  let isFilled = false

  const endCell = () => {
    const trimmed = cell.trim()
    row.push(trimmed)
    isFilled ||= trimmed !== ''
    cell = ''
  }
  const endRow = () => {
    endCell()
    if (isFilled) {
      rows.push(row)
      lines.push(line)
    }
    line++
    row = []
    isFilled = false
  }

  for (let at = 0; at < body.length; at++) {
    const character = body[at]
    if (isQuoted) {
      if (character !== '"') cell += character
      else if (body[at + 1] === '"') {
        cell += '"'
        at++
      } else isQuoted = false
    } else if (character === '"') isQuoted = true
    else if (character === delimiter) endCell()
    else if (character === '\n' || character === '\r') {
      if (character === '\r' && body[at + 1] === '\n') at++
      endRow()
    } else cell += character
  }
  endRow()
  return { rows, lines, delimiter }
}

/** The one that stands most often in the first line, outside of quotes; of equals, the first. A title has none. */
function delimiterOf(text: string): string {
  const counts = new Map<string, number>(DELIMITERS.map((delimiter) => [delimiter, 0]))
  let isQuoted = false
  for (const character of text) {
    if ((character === '\n' || character === '\r') && DELIMITERS.some((each) => counts.get(each))) break
    if (character === '"') isQuoted = !isQuoted
    const count = counts.get(character)
    if (!isQuoted && count !== undefined) counts.set(character, count + 1)
  }
  return DELIMITERS.reduce((most, next) => ((counts.get(next) ?? 0) > (counts.get(most) ?? 0) ? next : most))
}
