import { useEffect, useState } from 'react'

const MOST_RESULTS = 40

/** The page is drawn first. */
const BEGINS_TO_PREPARE_MS = 200

/** A few milliseconds of work: no keystroke waits long behind it. */
const PREPARED_AT_ONCE = 500

type Search<Row> = (text: string, limit: number) => Promise<readonly Row[]>

type Answer<Row> = { readonly typed: string; readonly rows: readonly Row[] }

/**
 * The text of a search field and what it finds. `source` is the list that is searched: the search runs
 * again when that changes, and `found` is absent until it has loaded. `prepare` works out what the search
 * remembers of a row: it is run on every row while the thumb is still on its way to the first key.
 */
export function useSearch<Row>(
  search: Search<Row>,
  source: readonly Row[] | undefined,
  initialText: string,
  prepare?: (row: Row) => unknown,
) {
  const [text, setText] = useState(initialText)
  const [answer, setAnswer] = useState<Answer<Row>>()
  const typed = text.trim()

  useEffect(() => {
    if (!source) return
    let isLatest = true
    search(typed, MOST_RESULTS).then((rows) => isLatest && setAnswer({ typed, rows }))
    return () => {
      isLatest = false
    }
  }, [search, source, typed])

  usePrepared(source, prepare)

  /** For the search key: a scanner presses it before the list on screen has caught up with the text. */
  const foundNow = async () => (answer?.typed === typed ? answer.rows : search(typed, MOST_RESULTS))

  // The list may be a keystroke behind the text, and what is said about it must go with the list.
  const isUnfiltered = answer?.typed === ''
  return { text, setText, typed, found: answer?.rows, isUnfiltered, foundNow }
}

/** Does what a search remembers of each row before the first key, in slices that hold nothing up. */
export function usePrepared<Row>(
  rows: readonly Row[] | undefined,
  prepare: ((row: Row) => unknown) | undefined,
): void {
  useEffect(() => rows && prepare && inSlices(rows, prepare), [rows, prepare])
}

/** Gives the function that calls off what is left. */
function inSlices<Row>(rows: readonly Row[], work: (row: Row) => unknown): () => void {
  let timer = setTimeout(() => workFrom(0), BEGINS_TO_PREPARE_MS)
  function workFrom(start: number) {
    const end = start + PREPARED_AT_ONCE
    for (const row of rows.slice(start, end)) work(row)
    if (end < rows.length) timer = setTimeout(() => workFrom(end), 0)
  }
  return () => clearTimeout(timer)
}
