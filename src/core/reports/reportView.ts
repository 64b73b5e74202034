/** A finished report as screens, paper and workbooks show it: every figure is text already. */
import type { AskedPeriod } from './reportPeriods'

/** "neutral" is the same as none. */
export type ReportTone = 'paid' | 'debt' | 'warn' | 'accent' | 'neutral'

export type ReportFigure = {
  readonly label: string
  readonly value: string
  readonly tone?: ReportTone
  /** How it compares with the period before. */
  readonly delta?: string
}

export type ReportColumn = {
  readonly label: string
  /** Absent is "text". */
  readonly kind?: 'text' | 'number' | 'money' | 'percent' | 'date'
}

export type ReportRow = {
  /** One for each column. */
  readonly cells: readonly string[]
  readonly tone?: ReportTone
  readonly strong?: true
  /** How many steps its first cell stands in. */
  readonly indent?: number
  /** The page of the record behind it, where this user may open it. */
  readonly href?: string
  /** How long its bar is, in a section that is drawn as a chart. */
  readonly bar?: number
}

export type ReportSection = {
  readonly title?: string
  readonly columns: readonly ReportColumn[]
  readonly rows: readonly ReportRow[]
  readonly total?: ReportRow
  readonly chart?: 'bars'
}

export type ReportView = {
  readonly kind: string
  readonly title: string
  readonly period: string
  /** When it was built, in milliseconds. */
  readonly asOf: number
  readonly headline?: readonly ReportFigure[]
  readonly sections: readonly ReportSection[]
  readonly notes?: readonly string[]
  readonly href?: string
  /** It holds only the first rows. */
  readonly truncated?: true
  /** What was asked for, with its days written down: asked again later, the same report comes out. */
  readonly args?: ReportArgs
}

/** One request for a report. It may come from outside, so each report looks at what it reads of it. */
export type ReportArgs = AskedPeriod & {
  readonly kind: string
  /** The name or id of whom or what it is about. */
  readonly target?: string | null
  readonly group_by?: string | null
  readonly compare?: boolean | null
  /** How many rows the assistant's model reads. */
  readonly limit?: number | string | null
  /** Whether the user sees the report, or the model only reads it. */
  readonly use?: 'show' | 'answer' | 'both'
  /** What a single kind of report takes besides, under its own name. */
  readonly [option: string]: unknown
}

/** What the assistant's model reads of a report: plain figures instead of formatted text. */
export type ReportDigest = {
  readonly report: string
  readonly period: string
  readonly currency: string
  readonly figures?: DigestFigures
  readonly previous?: DigestFigures
  readonly columns?: readonly string[]
  readonly rows?: readonly DigestRow[]
  /** How many rows were left out. */
  readonly more?: number
  readonly notes?: readonly string[]
}

export type DigestFigures = Readonly<Record<string, number>>

export type DigestRow = readonly (string | number | null)[]

/** The blanks and hyphens stay, or its dates could not be read in the name. */
export function reportFileName(
  { title, period }: Pick<ReportView, 'title' | 'period'>,
  ending: string,
): string {
  const name = `${title} - ${period}`.replace(/[\\/:*?"<>|]/g, ' ')
  return `${name.replace(/\s+/g, ' ').trim()}.${ending}`
}
