/** Fields that tell when something was. Whoever asks for the latest is spared the records that end before. */
export type TimeField = 'date' | 'createdAt'

/** What is known of a record without reading it. */
export type Heading = {
  /** Positions rise, and none is used twice. */
  readonly position: number
  /** The position of the record before it, so that one which is missing shows; 0 for the first of the log. */
  readonly previous: number
  /** Written by a tidying, whose first record took the place of all that lay between the previous one and itself. */
  readonly isTidied?: true
  /** How many documents its lines hold. */
  readonly docs: number
  /** The path of the one collection that they are all of: such a record can wait until somebody needs it. */
  readonly collection?: string
  /** The latest times in it, as text. Only with a collection. */
  readonly latest?: Readonly<Partial<Record<TimeField, string>>>
}

/** Each line is text with its end, and holds no other end of a line. */
export type LogRecord = Heading & { readonly lines: readonly string[] }

/** Its lines are made when their turn has come, so that a large log is never in memory as text. */
export type NewRecord = Heading & { readonly makeLines: () => Promise<readonly string[]> }

/** Where the log is kept. A home knows nothing of what the lines say. */
export type LogHome = {
  headingsAfter(position: number): Promise<readonly Heading[]>
  /** The lines of the records at these positions, which rise. Nothing for one that is gone or cannot be read. */
  read(positions: readonly number[]): Promise<readonly (readonly string[] | undefined)[]>
  /**
   * Keeps the records in one step, and drops those between the first of them and its previous one. Ends once
   * they would outlast a power cut. A failure keeps none, and drops nothing.
   */
  write(records: readonly NewRecord[]): Promise<void>
  /** Puts each of these in the place of the record at its position, and keeps the damaged lines aside. */
  mend(records: readonly LogRecord[], damaged: readonly string[]): Promise<void>
  /** Drops what was kept aside. */
  dropDamaged(): Promise<void>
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

/** The lines of a text, each with its end. The last may lack one, where the text was cut. */
export function linesIn(text: string): string[] {
  const lines: string[] = []
  for (let start = 0; start < text.length; ) {
    const end = text.indexOf('\n', start) + 1 || text.length
    lines.push(text.slice(start, end))
    start = end
  }
  return lines
}
