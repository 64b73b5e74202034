/*
 * Lists a step of the move when a record of its import batch stands in the lists that the step
 * fills, or when taking the step back would alter the opening balances in the settings.
 */
import type { Books } from '@/core/books'
import { openingChanged } from '@/core/money/openingBalances'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { isOfImport, type StoredRecord } from '@/core/records/record'
import type { MigrationStep } from '@/core/settings/areaSettings'
import { MIGRATION_STEPS, type MigrationBooks } from './migrationStatus'
import { openingBefore } from './openingBefore'

/** The steps of a move that have left something which can be taken back, in their order. */
export function undoableSteps(
  { catalog, categories, customers, suppliers, entries, priorSales }: Books,
  { migration, opening }: NonNullable<MigrationBooks['settings']>,
): readonly MigrationStep[] {
  // Records are told apart by the batch alone, so a move without one has nothing to offer.
  if (!migration?.batch) return NO_ROWS
  const isOfMove = isOfImport(migration.batch)
  const has = (rows: Rows<StoredRecord>) => Boolean(rows?.some(isOfMove))
  const hasOpenings = (asked: 'customer' | 'supplier') => has(entries?.filter(({ party }) => party === asked))
  const hasRecords: Readonly<Record<MigrationStep, () => boolean>> = {
    start: () => false,
    products: () => has(catalog) || has(categories),
    // Entries of both parties lie in one list: a supplier's entry alone must not make this step
    // undoable.
    customers: () => has(customers) || hasOpenings('customer'),
    suppliers: () => has(suppliers) || hasOpenings('supplier'),
    money: () => false,
    priorSales: () => has(priorSales),
  }
  // The only way for `start` and `money` to be listed, as their record checks are always false.
  const changesOpening = (step: MigrationStep) =>
    openingChanged(opening, { ...opening, ...openingBefore(opening, migration, step).changes })
  return MIGRATION_STEPS.flatMap(({ step }) => (hasRecords[step]() || changesOpening(step) ? step : []))
}
