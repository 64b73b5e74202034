import { IMPORT_NOUNS } from '@/core/imports/importBatches'
import { IMPORT_KINDS, type ImportKind } from '@/core/imports/kinds'
import { NOUNS, type NounForms } from '@/core/values/counted'

/** What one row of each kind becomes. */
export const KIND_NOUN: Readonly<Record<ImportKind, NounForms>> = {
  customers: NOUNS.customer,
  suppliers: NOUNS.supplier,
  products: NOUNS.product,
  openings: IMPORT_NOUNS.balance,
  invoices: NOUNS.invoice,
}

/** As it follows another word: "استيراد الموردين". */
export function kindObject(kind: ImportKind): string {
  if (kind === 'suppliers') return 'الموردين'
  return IMPORT_KINDS.find(({ value }) => value === kind)?.label ?? ''
}

const MOST_NAMED = 8

/** The first lines, and how many more there are. */
export function firstOf(lines: readonly string[]): string {
  const unnamed = lines.length - MOST_NAMED
  const named = lines.slice(0, MOST_NAMED)
  return (unnamed > 0 ? [...named, `وغيرها ${unnamed}`] : named).join('\n')
}
