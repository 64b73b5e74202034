/** How one line of a planned file is shown. */
import type { ImportIssue } from '@/core/imports/numberCell'
import type { CustomerImportRow, ImportRow, ProductImportRow } from '@/core/imports/plannedRows'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDayShort } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'
import type { PlannedLine } from './plannedFile'

export type PreviewRow = {
  readonly title: string
  /** What will become of it, and the rest that tells it from others. */
  readonly detail: string
  readonly figure?: MoneyAmount
  readonly isSkipped: boolean
  readonly issues?: readonly ImportIssue[]
}

const FATES = { add: 'جديد', update: 'تحديث' } as const

export function previewRow(line: PlannedLine): PreviewRow {
  const fate = line.outcome === 'skip' ? (line.reason ?? 'لن يُستورد') : FATES[line.outcome]
  const { title, about, figure } = wordsOf(line)
  return {
    title: title || `السطر ${lineOf(line)}`,
    detail: [fate, about].filter(Boolean).join(' · '),
    figure,
    isSkipped: line.outcome === 'skip',
    issues: 'issues' in line ? line.issues : undefined,
  }
}

/** Its place in the sheet, whose headings are line 1. */
export const lineOf = (line: PlannedLine) => ('firstLine' in line ? line.firstLine : line.line)

export const hasProblem = (line: PlannedLine) =>
  'issues' in line && Boolean(line.issues?.some(({ level }) => level === 'problem'))

type Words = { readonly title: string; readonly about?: string; readonly figure?: MoneyAmount }

function wordsOf(line: PlannedLine): Words {
  if ('ref' in line) {
    const { ref, customerName, date, items, total } = line
    const about = [date && formatDayShort(date), counted(items.length, NOUNS.line)]
      .filter(Boolean)
      .join(' · ')
    return { title: [ref && `#${ref}`, customerName].filter(Boolean).join(' · '), about, figure: total }
  }
  // Each kind fills its own.
  const { name, phone, opening, salePrice, stock, unit } = line as ImportRow<
    ProductImportRow & CustomerImportRow
  >
  const inStock = stock === undefined ? undefined : `الكمية ${formatNumber(stock)} ${unit ?? ''}`.trim()
  return { title: name, about: phone ?? inStock, figure: opening || salePrice }
}
