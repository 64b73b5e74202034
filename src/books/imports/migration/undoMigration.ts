/** Takes a move from an older system back: what it brought in goes, and the opening figures return. */
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings, saveSettings } from '@/books/frame/settings'
import { type ImportUndoResult, undoImport } from '@/books/imports/undoImport'
import { goodsAtStart } from '@/core/accounting/firstGoods'
import type { Product } from '@/core/catalogue/product'
import { openingBefore } from '@/core/imports/migration/openingBefore'
import type { ImportProgress } from '@/core/imports/plannedRows'
import type { UndoScope } from '@/core/imports/undoPlan'
import { recordsWith } from '@/core/records/lists'
import type { MigrationStep } from '@/core/settings/areaSettings'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { currentMigration, openingOver, saveMove } from './moveRecord'

export type MigrationUndoResult = ImportUndoResult & {
  /** The opening figures that were put back, by their names. */
  readonly restored: readonly string[]
}

const NOTHING_UNDONE: ImportUndoResult = { done: 0, kept: [], failed: [] }

/** Of these two nothing is left but opening figures. */
export function scopeOf(step: MigrationStep): UndoScope | undefined {
  return step === 'start' || step === 'money' ? undefined : step
}

/** Without a step, the whole move. */
export async function undoMigration(
  step?: MigrationStep,
  onProgress?: ImportProgress,
): Promise<MigrationUndoResult> {
  requireUid()
  const migration = currentMigration()
  if (!migration) throw new LedgerRefusal('لا يوجد انتقال من نظام قديم للتراجع عنه.')
  const { opening } = await getSettings()
  const before = openingBefore(opening, migration, step)
  const { restored } = before
  // Refused at the end, it would leave the records gone and the figures that went with them standing.
  if (restored.length > 0) await assertPeriodOpen(opening?.date, before.changes.date)

  const scope = step && scopeOf(step)
  const result =
    step && !scope
      ? NOTHING_UNDONE
      : await undoImport(migration.batch, 'الانتقال من نظام قديم', onProgress, scope)

  const { stock } = before.changes
  const left = stock === undefined ? 0 : goodsAtStart(keptProducts(result), getData().stockMoves)
  const changes = left > 0 ? { ...before.changes, stock: (stock ?? 0) + left } : before.changes
  if (step) {
    const record = step === 'products' ? { stockSet: left > 0 ? changes.stock : undefined } : {}
    await saveMove({ ...record, done: { [step]: '' } }, restored.length > 0 ? changes : undefined)
  } else {
    const settings = await getSettings()
    await saveSettings({
      ...(restored.length > 0 && { opening: openingOver(settings, changes) }),
      migration: undefined,
    })
  }
  return { ...result, restored }
}

/** What was sold since stays, and so do the goods from which it was sold. */
function keptProducts({ kept }: ImportUndoResult): readonly Product[] {
  return recordsWith(
    kept.flatMap(({ kind, id }) => (kind === 'product' ? id : [])),
    getData().catalog,
  )
}
