import { inspectBackup } from '@/books/imports/backup/importBackup'
import type { BackupSummary } from '@/core/imports/backup/checkBackup'
import { type DeviceFile, discardFile, pickFile } from '@/platform/device/files'

export type ChosenBackup = { readonly file: DeviceFile; readonly summary: BackupSummary }

/** A file that came through a chat has often lost its type. */
const FILE_TYPES = ['application/json', 'text/plain', 'application/octet-stream', '.json']

/** Lets the user choose a backup, and reads what it holds. Nothing when he backs out. */
export async function chooseBackup(): Promise<ChosenBackup | undefined> {
  const file = await pickFile(FILE_TYPES)
  if (!file) return undefined
  try {
    return { file, summary: await inspectBackup(file) }
  } catch (error) {
    discardFile(file)
    throw error
  }
}
