/** The imports whose records are still in the books, told by the marks that the records carry. */
import type { Books } from '@/core/books'
import { groupBy, NO_ROWS, perRecord } from '@/core/records/lists'
import type { ImportMark, RecordId, StoredRecord } from '@/core/records/record'
import { standingReplacements } from '@/core/records/replaced'
import { compareText, searchKey } from '@/core/values/arabicText'
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import { phoneKey } from '@/core/values/phoneKey'

export const IMPORT_NOUNS = {
  category: ['تصنيف واحد', 'تصنيفين', 'تصنيفات', 'تصنيفًا'],
  balance: ['رصيد افتتاحي واحد', 'رصيدين افتتاحيين', 'أرصدة افتتاحية', 'رصيدًا افتتاحيًا'],
  record: NOUNS.record,
  edited: ['سجل معدّل واحد', 'سجلين معدّلين', 'سجلات معدّلة', 'سجلًا معدّلًا'],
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
  /** How many of its people and products are in the books twice. Absent where none is. */
  readonly doubled?: number
  /** Of how many people and products it replaced a name, a phone, a price or another detail. Absent where of none. */
  readonly edited?: number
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
  function batchOf({ batch, at, file }: ImportMark): Mutable<ImportBatch> {
    const known = batches.get(batch) ?? { ...NONE, batch, at }
    batches.set(batch, known)
    if (file && !known.file) known.file = file
    return known
  }
  function count(what: Counted, records: readonly StoredRecord[] = NO_ROWS): void {
    for (const { imported, createdByName } of records) {
      if (!imported?.batch) continue
      const known = batchOf(imported)
      known[what]++
      if (createdByName && !known.byName) known.byName = createdByName
    }
  }
  count('customers', books.customers)
  count('suppliers', books.suppliers)
  count('products', books.catalog)
  count('categories', books.categories)
  const openings = books.entries?.filter(({ kind }) => kind === 'opening')
  count('openings', openings)
  count('priorSales', books.priorSales)
  for (const rows of [books.customers, books.suppliers, books.catalog]) {
    for (const record of rows ?? NO_ROWS) {
      if (!record.replaced) continue
      for (const batch of new Set(standingReplacements(record).map(batchOf)))
        batch.edited = (batch.edited ?? 0) + 1
    }
    for (const batch of importedTwice(rows)) {
      const known = batches.get(batch)
      if (known) known.doubled = (known.doubled ?? 0) + 1
    }
  }
  return [...batches.values()].sort((a, b) => compareText(b.at, a.at))
}

type Named = StoredRecord & { readonly name: string; readonly phone?: string }

/**
 * The batches that left records under one name and phone, once for each such pair. An import finds what the books hold,
 * so only two phones that took in the same list at the same moment, or without a line, leave such a pair.
 */
function importedTwice(rows: readonly Named[] = NO_ROWS): readonly RecordId[] {
  const marked = rows.find(({ imported }) => imported?.batch)
  const isOfRun = ({ imported }: Named) =>
    !imported?.batch || (imported.batch === marked?.imported?.batch && imported.at === marked.imported.at)
  // Nearly always. The names of a whole shop take long to compare.
  if (rows.every(isOfRun)) return NO_ROWS

  const twins = groupBy(rows, (row) => (row.imported?.batch ? twinKey(row) : undefined))
  return [...twins.values()].flatMap((group): readonly RecordId[] => {
    const marks = group.flatMap(({ imported }): ImportMark[] => (imported ? [imported] : []))
    // Renamed since, two of one run may be alike as well.
    return new Set(marks.map(runOf)).size > 1 ? [...new Set(marks.map(({ batch }) => batch))] : NO_ROWS
  })
}

/** The imports of one move from an older system share their batch. */
const runOf = ({ batch, at }: ImportMark) => `${batch} ${at}`

const twinKey = perRecord(({ name, phone }: Named) => `${searchKey(name)}|${phoneKey(phone)}`)

type Mutable<Row> = { -readonly [Field in keyof Row]: Row[Field] }

/** What an import has left in the books. */
export function batchWords(batch: Readonly<Record<Counted, number>> & Pick<ImportBatch, 'edited'>): string {
  const parts = (Object.keys(COUNTED_NOUNS) as Counted[]).flatMap((what) =>
    batch[what] > 0 ? counted(batch[what], COUNTED_NOUNS[what]) : [],
  )
  if (batch.edited) parts.push(counted(batch.edited, IMPORT_NOUNS.edited))
  return parts.join('، ') || 'لم يبقَ منه شيء'
}
