/** What the page of issued documents lists: the documents that pass its filters, then the numbers of deleted ones. */

import type { DocumentRow } from '@/core/parties/documentRows'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { VoidRecord } from '@/core/sales/documentNumbers'
import { compareText } from '@/core/values/arabicText'

export const KIND_FILTERS = [
  { value: 'all', label: 'الكل' },
  { value: 'sale', label: 'الفواتير' },
  { value: 'quote', label: 'العروض' },
  { value: 'return', label: 'الرواجع' },
  { value: 'receipt', label: 'إيصالات القبض' },
  { value: 'payout', label: 'إيصالات الصرف' },
  { value: 'closing', label: 'النهائية' },
] as const

export type KindFilter = (typeof KIND_FILTERS)[number]['value']

/** What follows the documents. "nothing" stands in their place where there are none to show. */
export type ListTail =
  | { readonly kind: 'nothing' | 'voidsTitle'; readonly key: string }
  | { readonly kind: 'void'; readonly key: string; readonly voided: VoidRecord }

export function kindFilterOf(text: string | undefined): KindFilter {
  return KIND_FILTERS.find(({ value }) => value === text)?.value ?? 'all'
}

/** The text is looked for exactly as it was typed. */
export function filterDocuments(
  rows: readonly DocumentRow[],
  filter: KindFilter,
  search: string,
): DocumentRow[] {
  const text = search.trim()
  const mentionsText = ({ number, subtitle, writtenName, label }: DocumentRow) =>
    !text || [number, subtitle, writtenName, label].some((words) => words?.includes(text))
  return rows.filter((row) => (filter === 'all' || row.kind === filter) && mentionsText(row))
}

/** The latest deletion first. */
export function voidedNumbers(voids: Rows<VoidRecord>): readonly ListTail[] {
  if (!voids?.length) return NO_ROWS
  const cards = [...voids]
    .sort((a, b) => compareText(b.deletedAt, a.deletedAt))
    .map((voided): ListTail => ({ kind: 'void', key: `void-${voided.id}`, voided }))
  return [{ kind: 'voidsTitle', key: 'voids' }, ...cards]
}
