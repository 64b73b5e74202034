/**
 * Where the log is kept. A home stores entries as text, in order, and knows nothing of what they say.
 * A position is the home's own mark for "up to here"; an empty log ends at 0.
 */
export type LogHome = {
  readAfter(position: number): Promise<{ readonly entries: readonly string[]; readonly end: number }>
  /** Ends, with the log's new end, once the entries would outlast a power cut. A failure stores none. */
  append(entries: readonly string[], end: number): Promise<number>
  /** Puts `entries` in the place of the whole log in one step, and keeps the `damaged` ones aside. */
  rewrite(entries: readonly string[], end: number, damaged: readonly string[]): Promise<number>
  /** Only where others use the same log at the same time. */
  readonly tabs?: Tabs
}

export type Tabs = {
  /** Runs `work` while no other tab reads or writes the log. */
  exclusively(work: () => Promise<void>): Promise<void>
  /** Tells the other tabs that the log has changed. */
  announce(): void
  onAnnounced(listener: () => void): void
}

/** The entries of a text that holds several. Each comes with its line's end, if it has one. */
export function linesOf(text: string): string[] {
  const lines: string[] = []
  for (let start = 0; start < text.length; ) {
    const end = text.indexOf('\n', start) + 1 || text.length
    lines.push(text.slice(start, end))
    start = end
  }
  return lines
}
