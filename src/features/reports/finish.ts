/** How a report ends: as the view that a person reads, and as the digest for the assistant's model. */
import { withoutAbsent } from '@/core/records/record'
import { MAX_VIEW_ROWS } from '@/core/reports/reportKinds'
import type {
  DigestFigures,
  DigestRow,
  ReportFigure,
  ReportRow,
  ReportSection,
} from '@/core/reports/reportView'
import { isFiniteNumber, unsignedZero } from '@/core/values/numbers'
import type { Report, ReportKit } from './kit'

/** A list, or what will write one as far as it is read: a report over thousands of records shows 200 of them. */
export type Written<Row> = {
  readonly length: number
  readonly slice: (start?: number, end?: number) => readonly Row[]
}

export function writtenFor<Item, Row>(items: readonly Item[], write: (item: Item) => Row): Written<Row> {
  return {
    length: items.length,
    slice: (start, end) => items.slice(start, end).map((item) => write(item)),
  }
}

export type BuiltSection = Omit<ReportSection, 'rows'> & {
  readonly rows: Written<ReportRow>
  /** A running statement keeps its last rows when it is cut, all others their first. */
  readonly keepTail?: boolean
}

type Blank = undefined | null | false | ''

type ViewParts = {
  readonly title: string
  readonly headline?: readonly (ReportFigure | Blank)[]
  readonly sections: readonly BuiltSection[]
  readonly notes?: readonly (string | Blank)[]
  /** Instead of the period's own name. */
  readonly period?: string
  readonly href?: string
}

type DigestParts = {
  readonly figures?: Readonly<Record<string, number | undefined>>
  readonly previous?: Readonly<Record<string, number | undefined>>
  readonly columns?: readonly string[]
  readonly rows?: Written<DigestRow>
  readonly notes?: readonly (string | Blank)[]
}

/** Every report ends here: blanks go, long tables are cut, links that the member may not follow are dropped. */
export function finish(kit: ReportKit, parts: ViewParts, digested: DigestParts = {}): Report {
  const period = parts.period || kit.period.label
  const headline = parts.headline?.filter(isThere).map(withoutAbsent) ?? []
  const { sections, isCut } = withinBudget(
    parts.sections,
    kit.full ? Number.POSITIVE_INFINITY : MAX_VIEW_ROWS,
  )
  const isBare = sections.length === 0 && headline.length === 0
  const { previous } = kit.period
  const notes = [
    isBare && 'لا توجد حركات في هذه الفترة',
    ...(parts.notes ?? []),
    // A month that has only begun is compared with the same days of the last one.
    digested.previous && previous && `الفترة السابقة: ${previous.label}.`,
  ].filter(isThere)
  const rows = digested.rows?.slice(0, kit.limit) ?? []

  return {
    view: withoutAbsent({
      kind: kit.kind,
      title: parts.title,
      period,
      asOf: kit.ctx.now,
      headline: unlessEmpty(headline),
      sections,
      notes: unlessEmpty(notes),
      href: kit.href(parts.href),
      truncated: isCut ? (true as const) : undefined,
      args: kit.asked,
    }),
    digest: withoutAbsent({
      report: kit.kind,
      period,
      currency: kit.currency,
      figures: knownFigures(digested.figures),
      previous: knownFigures(digested.previous),
      columns: rows.length > 0 ? unlessEmpty(digested.columns ?? []) : undefined,
      rows: unlessEmpty(rows),
      more: (digested.rows?.length ?? 0) - rows.length || undefined,
      notes: unlessEmpty(digested.notes?.filter(isThere) ?? []),
    }),
  }
}

const isThere = <Value>(value: Value | Blank): value is Value => !!value

const unlessEmpty = <Value>(list: readonly Value[]) => (list.length > 0 ? list : undefined)

/** The budget is for all sections together. Those that it no longer covers keep their heads and totals. */
function withinBudget(built: readonly BuiltSection[], budget: number) {
  let left = budget
  let isCut = false
  const sections: ReportSection[] = []
  for (const { keepTail, rows, ...section } of built) {
    if (rows.length === 0 && !section.total) continue
    const kept = keepTail && rows.length > left ? rows.slice(rows.length - left) : rows.slice(0, left)
    isCut ||= kept.length < rows.length
    left -= kept.length
    sections.push(withoutAbsent({ ...section, rows: kept }))
  }
  return { sections, isCut }
}

function knownFigures(figures: DigestParts['figures'] = {}): DigestFigures | undefined {
  const known = Object.entries(figures).flatMap(([name, value]) =>
    isFiniteNumber(value) ? [[name, unsignedZero(value)] as const] : [],
  )
  return known.length > 0 ? Object.fromEntries(known) : undefined
}
