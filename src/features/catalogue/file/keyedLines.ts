import type { RecordId } from '@/core/records/record'

export type KeyedLine<Line> = { readonly key: string; readonly line: Line }

/**
 * A document may hold two lines of one product, so a key tells its place too: counted from the oldest, which stands
 * last, so that a new line does not rename the others.
 */
export function keyedLines<Line>(
  lines: readonly Line[],
  documentOf: (line: Line) => RecordId,
): readonly KeyedLine<Line>[] {
  return lines.map((line, at) => ({ key: `${documentOf(line)} ${lines.length - at}`, line }))
}

export const keyOf = ({ key }: { readonly key: string }) => key
