/** The lines of an open form, in whichever editor. Each is found, changed and removed by its key. */
import { perList } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isBlankLine } from '@/features/catalogue/picker/picks'

type FormLine = { readonly key: string; readonly name: string }

type TypedLine = Parameters<typeof isBlankLine>[0] & {
  readonly key: string
  readonly productId?: RecordId
  readonly toCatalogue?: boolean
}

export const becomesProduct = (line: TypedLine) =>
  Boolean(line.toCatalogue) && !line.productId && !isBlankLine(line)

/** However often the line is saved, it makes one product: that has the line's key for its id. */
export const withItsProduct = <Line extends TypedLine>(line: Line): Line =>
  becomesProduct(line) ? { ...line, productId: line.key } : line

const linesByKey = perList((lines: readonly FormLine[]) => new Map(lines.map((line) => [line.key, line])))

export function lineWithKey<Line extends FormLine>(lines: readonly Line[], key: string): Line | undefined {
  return linesByKey(lines).get(key) as Line | undefined
}

/** Puts a changed line in the place of the one with its key. The others keep their identity. */
export function withLine<Line extends FormLine>(lines: readonly Line[], changed: Line): readonly Line[] {
  return lines.map((line) => (line.key === changed.key ? changed : line))
}

export function lineChanges<Line extends FormLine>(
  getLines: () => readonly Line[],
  setLines: (lines: readonly Line[]) => void,
  blankLine: () => Line,
) {
  return {
    setLines,
    change(key: string, changed: (line: Line) => Line) {
      const lines = getLines()
      const line = lineWithKey(lines, key)
      if (line) setLines(withLine(lines, changed(line)))
    },
    remove: (key: string) => setLines(getLines().filter((line) => line.key !== key)),
    /** Gives the blank line at the end. It is made only when there is none. */
    blankAtEnd(): Line {
      const lines = getLines()
      const last = lines.at(-1)
      if (last && isBlankLine(last)) return last
      const line = blankLine()
      setLines([...lines, line])
      return line
    },
  }
}
