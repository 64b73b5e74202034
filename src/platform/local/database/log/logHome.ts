/**
 * An entry as it is stored: one line of text, its end included, taken apart at its tabs. A home that can
 * keep the columns apart is spared joining them, and one Arabic letter then doubles the size of one column only.
 */
export type LogLine = readonly string[]

/**
 * Where the log is kept. A home stores lines, in order, and knows nothing of what they say.
 * A position is the home's own mark for "up to here"; an empty log ends at 0.
 */
export type LogHome = {
  readAfter(position: number): Promise<{ readonly entries: readonly LogLine[]; readonly end: number }>
  /** Ends, with the log's new end, once the entries would outlast a power cut. A failure stores none. */
  append(entries: readonly LogLine[], end: number): Promise<number>
  /** Puts `entries` in the place of the whole log in one step, and keeps the `damaged` ones aside. */
  rewrite(entries: readonly LogLine[], end: number, damaged: readonly LogLine[]): Promise<number>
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

export function textOf(line: LogLine): string {
  return line.join('\t')
}

export function lineOf(text: string): LogLine {
  return text.split('\t')
}
