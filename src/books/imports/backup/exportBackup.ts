/** The whole book of the open business as one file for its user. It never goes by the service. */
import { startLongRun } from '@/books/frame/longRun'
import { getSettings, saveSettings } from '@/books/frame/settings'
import type { BusinessCollection, RecordOf } from '@/core/books'
import {
  BACKUP_APP,
  BACKUP_COLLECTIONS,
  BACKUP_VERSION,
  type BackupHead,
  backupText,
  type SomeRecords,
} from '@/core/imports/backup/backupFile'
import { isoDay, isoTime } from '@/core/values/days'
import { type DeviceFile, writeFileInPieces } from '@/platform/device/files'
import { saveMadeFile } from '@/platform/device/saveFile'
import { readAll } from '@/store/live/reads'
import { requireShopUid } from '@/store/writes/paths'

export type BuiltBackup = {
  readonly head: BackupHead
  readonly lists: readonly (readonly [
    name: BusinessCollection,
    records: Iterable<RecordOf<BusinessCollection>>,
  ])[]
}

const JSON_TYPE = 'application/json'

/** Few enough for the screen to answer between two of them. */
const RECORDS_AT_ONCE = 200

/** All is read at once, so that a sale and its payment are both there or both missing. Fails unless it is whole. */
export async function buildBackup(): Promise<BuiltBackup> {
  const shop = requireShopUid()
  const exportedAt = isoTime()
  const [settings, ...records] = await Promise.all([
    getSettings(),
    ...BACKUP_COLLECTIONS.map((name) => readAll(name, shop)),
  ])
  return {
    head: { app: BACKUP_APP, version: BACKUP_VERSION, exportedAt, settings },
    lists: BACKUP_COLLECTIONS.map((name, place) => [name, records[place] ?? []] as const),
  }
}

/** `indent` as for `JSON.stringify`. */
export function backupFileOf({ head, lists }: BuiltBackup, name: string, indent = 0): Promise<DeviceFile> {
  return writeFileInPieces(name, JSON_TYPE, backupText(head, inPortions(lists), indent))
}

async function* inPortions(lists: BuiltBackup['lists']): AsyncGenerator<SomeRecords> {
  const pause = startLongRun()
  for (const [name, all] of lists) {
    let records: RecordOf<BusinessCollection>[] = []
    for (const record of all) {
      records.push(record)
      if (records.length < RECORDS_AT_ONCE) continue
      await pause()
      yield { name, records }
      records = []
    }
    yield { name, records }
  }
}

/** Ends when the share sheet has closed, whether or not the file was sent or kept. */
export async function exportBackup(name = `sabrel-backup-${isoDay()}.json`): Promise<'shared'> {
  const outcome = await saveMadeFile(await backupFileOf(await buildBackup(), name, 2))
  await saveSettings({ lastBackupAt: isoTime() })
  return outcome
}
