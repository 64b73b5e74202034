/** The record of a move from an older system. All that the move brings in carries its batch, and can go with it. */
import { getSettings, saveSettings } from '@/books/frame/settings'
import { inTurn } from '@/books/frame/turns'
import { refuseUntilLoaded } from '@/books/imports/whenLoaded'
import { openingOf } from '@/core/accounting/firstGoods'
import type { MoveSettings } from '@/core/imports/migration/migrationStatus'
import type { WrittenOpening } from '@/core/money/openingBalances'
import { newImportMark } from '@/core/records/marks'
import { type ImportMark, newId } from '@/core/records/record'
import type { MigrationRecord, MigrationStep } from '@/core/settings/areaSettings'
import { isoDay, isoTime } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

export function currentMigration(): MigrationRecord | undefined {
  const { migration } = getData().settings ?? {}
  return migration?.batch ? migration : undefined
}

/** The record as it stands, or a new one with a copy of the opening figures from before the move. */
function moveRecordOf({ migration, opening }: MoveSettings): MigrationRecord {
  if (migration?.batch) return migration
  return { batch: newId(), startedAt: isoTime(), openingPrior: opening ?? null, done: {} }
}

/** The opening figures as they are written down, with the changes over them. The goods go on following the products. */
export function openingOver(settings: MoveSettings, changes: Partial<WrittenOpening> = {}): WrittenOpening {
  // Half of the products would tell of a later day.
  if (!settings.opening) refuseUntilLoaded('catalog', 'stockMoves', 'expenses', 'entries')
  const { date = isoDay() } = openingOf(settings, getData()) ?? {}
  return { date, cash: 0, bank: 0, ...settings.opening, ...changes }
}

export function ensureMigration(): Promise<MigrationRecord> {
  return inTurn(async () => {
    requireUid()
    const settings = await getSettings()
    const migration = moveRecordOf(settings)
    if (migration !== settings.migration) await saveSettings({ migration })
    return migration
  })
}

/** One write, so that the record never speaks of figures that are not there. */
export function saveMove(
  changes: Partial<MigrationRecord>,
  opening?: Partial<WrittenOpening>,
): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const settings = await getSettings()
    const record = moveRecordOf(settings)
    const migration = { ...record, ...changes, done: { ...record.done, ...changes.done } }
    await saveSettings(opening ? { opening: openingOver(settings, opening), migration } : { migration })
  })
}

export async function migrationMark(fileName?: string): Promise<ImportMark> {
  const { batch } = await ensureMigration()
  return { ...newImportMark(fileName), batch }
}

export function markMigrationStep(step: MigrationStep, isDone = true): Promise<void> {
  return saveMove({ done: { [step]: isDone ? isoTime() : '' } })
}
