/**
 * Long work that pauses now and then. Written once as a generator, it runs in one go for a caller who wants the result
 * at once, and piece by piece under a page that must go on answering (`inPieces` of the device).
 */
export type Pieces<Result> = Generator<undefined, Result>

/** Of a list's rows, how many are worked on between two pauses. */
const ROWS_PER_PIECE = 200

export function runThrough<Result>(work: Pieces<Result>): Result {
  let step = work.next()
  while (!step.done) step = work.next()
  return step.value
}

/** Like `map`, with a pause after each piece of the list. */
export function* mapInPieces<Row, Result>(
  rows: readonly Row[],
  map: (row: Row, index: number) => Result,
): Pieces<Result[]> {
  const results: Result[] = []
  for (const [index, row] of rows.entries()) {
    if (index % ROWS_PER_PIECE === ROWS_PER_PIECE - 1) yield
    results.push(map(row, index))
  }
  return results
}
