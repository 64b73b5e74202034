/** A finished report as screens, paper and workbooks show it: every figure is text already. */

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
}

export type ReportSection = {
  readonly title?: string
  readonly columns: readonly ReportColumn[]
  readonly rows: readonly ReportRow[]
  readonly total?: ReportRow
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
}

/** The blanks and hyphens stay, or its dates could not be read in the name. */
export function reportFileName(
  { title, period }: Pick<ReportView, 'title' | 'period'>,
  ending: string,
): string {
  const name = `${title} - ${period}`.replace(/[\\/:*?"<>|]/g, ' ')
  return `${name.replace(/\s+/g, ' ').trim()}.${ending}`
}
