/** How one line of a planned file is shown. */

import type { ImportIssue } from '@/core/imports/numberCell'
import { CUSTOMER_COLUMN_LABEL } from '@/core/imports/partyColumns'
import type { CustomerImportRow, ImportRow, ProductImportRow } from '@/core/imports/plannedRows'
import type { PartyKind } from '@/core/parties/partyEntry'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay, type IsoDay, isIsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'
import type { PlannedLine } from './plannedFile'

export type PreviewRow = {
  readonly title: string
  /** What will become of it, and the rest that tells it from others. */
  readonly detail: string
  readonly figure?: MoneyAmount
  /** What stands in the books in place of the figure. */
  readonly figureNow?: MoneyAmount
  readonly isSkipped: boolean
  readonly issues?: readonly ImportIssue[]
}

const FATES = { add: 'جديد', update: 'تحديث' } as const

/** `party` is whose balances the lines hold. */
export function previewRow(line: PlannedLine, party?: PartyKind): PreviewRow {
  const fate = line.outcome === 'skip' ? (line.reason ?? 'لن يُستورد') : FATES[line.outcome]
  const { title, about, figure } = wordsOf(line, party)
  return {
    title: title || `السطر ${lineOf(line)}`,
    detail: [fate, about].filter(Boolean).join(' · '),
    figure,
    figureNow: 'soldAt' in line ? line.soldAt : undefined,
    isSkipped: line.outcome === 'skip',
    issues: 'issues' in line ? line.issues : undefined,
  }
}

/** Its place in the sheet. */
export const lineOf = (line: PlannedLine) => ('firstLine' in line ? line.firstLine : line.line)

export const hasProblem = (line: PlannedLine) =>
  'issues' in line && Boolean(line.issues?.some(({ level }) => level === 'problem'))

/** With the name of its month, so that one which was read for another is seen. */
const spelledDay = (day: IsoDay) => formatDay(day, 'long')

type Words = { readonly title: string; readonly about?: string; readonly figure?: MoneyAmount }

function wordsOf(line: PlannedLine, party: PartyKind | undefined): Words {
  if ('ref' in line) {
    const { ref, customerName, date, items, total } = line
    const about = [isIsoDay(date) && spelledDay(date), counted(items.length, NOUNS.line)]
      .filter(Boolean)
      .join(' · ')
    return { title: [ref && `#${ref}`, customerName].filter(Boolean).join(' · '), about, figure: total }
  }
  // Each kind fills its own.
  const { name, phone, opening, salePrice, stock, unit, expiresAt } = line as ImportRow<
    ProductImportRow & CustomerImportRow
  >
  const inStock = stock === undefined ? undefined : `الكمية ${formatNumber(stock)} ${unit ?? ''}`.trim()
  if (!opening) {
    const about = [phone ?? inStock, expiresAt && `ينتهي في ${spelledDay(expiresAt)}`]
    return { title: name, about: about.filter(Boolean).join(' · '), figure: salePrice }
  }
  const owes = opening > 0 === (party !== 'supplier')
  const about = [phone, owes ? CUSTOMER_COLUMN_LABEL.owes : CUSTOMER_COLUMN_LABEL.credit]
  return { title: name, about: about.filter(Boolean).join(' · '), figure: Math.abs(opening) }
}
