/** The imports whose records are still in the books, told by the marks that the records carry. */
import type { Books } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import type { ImportMark, RecordId, StoredRecord } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { counted, NOUNS, type NounForms } from '@/core/values/counted'

export const IMPORT_NOUNS = {
  category: ['تصنيف واحد', 'تصنيفين', 'تصنيفات', 'تصنيفًا'],
  balance: ['رصيد افتتاحي واحد', 'رصيدين افتتاحيين', 'أرصدة افتتاحية', 'رصيدًا افتتاحيًا'],
  record: ['سجل واحد', 'سجلين', 'سجلات', 'سجلًا'],
  prior: [
    'فترة واحدة من المبيعات المرحّلة',
    'فترتين من المبيعات المرحّلة',
    'فترات من المبيعات المرحّلة',
    'فترة من المبيعات المرحّلة',
  ],
} as const satisfies Record<string, NounForms>

/** In the order in which they are told. */
const COUNTED_NOUNS = {
  customers: NOUNS.customer,
  suppliers: NOUNS.supplier,
  products: NOUNS.product,
  categories: IMPORT_NOUNS.category,
  openings: IMPORT_NOUNS.balance,
  priorSales: IMPORT_NOUNS.prior,
} as const satisfies Record<string, NounForms>

type Counted = keyof typeof COUNTED_NOUNS

export type ImportBatch = ImportMark & {
  /** Who made the first of its records that tells. */
  readonly byName?: string
} & Readonly<Record<Counted, number>>

const NONE: Readonly<Record<Counted, number>> = {
  customers: 0,
  suppliers: 0,
  products: 0,
  categories: 0,
  openings: 0,
  priorSales: 0,
}

/** The newest first. */
export function importBatches(books: Books): ImportBatch[] {
  const batches = new Map<RecordId, Mutable<ImportBatch>>()
  function count(what: Counted, records: readonly StoredRecord[] = NO_ROWS): void {
    for (const { imported, createdByName } of records) {
      if (!imported?.batch) continue
      const { batch, at, file } = imported
      const known = batches.get(batch) ?? { ...NONE, batch, at }
      known[what]++
      if (file && !known.file) known.file = file
      if (createdByName && !known.byName) known.byName = createdByName
      batches.set(batch, known)
    }
  }
  count('customers', books.customers)
  count('suppliers', books.suppliers)
  count('products', books.catalog)
  count('categories', books.categories)
  const openings = books.entries?.filter(({ kind }) => kind === 'opening')
  count('openings', openings)
  count('priorSales', books.priorSales)
  return [...batches.values()].sort((a, b) => compareText(b.at, a.at))
}

type Mutable<Row> = { -readonly [Field in keyof Row]: Row[Field] }

/** What an import has left in the books. */
export function batchWords(batch: Readonly<Record<Counted, number>>): string {
  const parts = (Object.keys(COUNTED_NOUNS) as Counted[]).flatMap((what) =>
    batch[what] > 0 ? counted(batch[what], COUNTED_NOUNS[what]) : [],
  )
  return parts.join('، ') || 'لم يبقَ منه شيء'
}
