/**
 * What a restore needs to go on or to turn back after the app was closed: the checked backup, and a copy of the books
 * as they were. Both lie on this device, apart from the books, from before the first change until after the last.
 */
import { jsonMembers, type Member } from '@/core/imports/backup/jsonMembers'
import type { RestoreMark } from '@/core/settings/settings'
import { LedgerRefusal } from '@/core/values/refusal'
import { type DeviceFile, discardFile, readInPieces } from '@/platform/device/files'
import { keepFile, keptFile, removeKeptFile, removeKeptFiles } from '@/platform/device/keptFiles'
import { noteRestore } from '@/store/writes/restoreNote'

type Laid = RestoreMark['to']

const NO_ROOM =
  'لا تتسع ذاكرة هذا الجهاز للملف ولنسخة من دفترك الحالي معًا، فلم يتغيّر شيء. أفرغ مساحة عليه ثم حاول مجددًا.'

const SHELF = 'restore'

const nameOf = (shop: string, which: Laid | 'room') => `${shop}/${which}.json`

/** The file may be discarded afterwards. */
export async function layFile(shop: string, which: Laid | 'room', file: DeviceFile): Promise<void> {
  noteRestore(shop, 'laid')
  try {
    await keepFile(SHELF, nameOf(shop, which), file)
  } catch (error) {
    console.warn('[backup] no room for the files of a restore', (error as Error).name)
    throw new LedgerRefusal(NO_ROOM)
  }
}

/**
 * The books take room as well when they are written from the file. A browser whose disk runs full meanwhile may drop
 * all that it keeps, the laid files too. How much is free it doesn't tell, so a second copy has to fit for a moment.
 */
export async function assertRoomToWrite(shop: string, file: DeviceFile): Promise<void> {
  await layFile(shop, 'room', file)
  await removeKeptFile(SHELF, nameOf(shop, 'room'))
}

export async function isLaid(shop: string, which: Laid): Promise<boolean> {
  const file = await keptFile(SHELF, nameOf(shop, which))
  if (file) discardFile(file)
  return file !== undefined
}

export async function* laidMembers(shop: string, which: Laid): AsyncGenerator<Member> {
  const file = await keptFile(SHELF, nameOf(shop, which))
  if (!file) throw new Error('The files of the restore are gone')
  try {
    yield* jsonMembers(readInPieces(file))
  } finally {
    discardFile(file)
  }
}

export function removeLaid(shop: string, which: Laid): Promise<void> {
  return removeKeptFile(SHELF, nameOf(shop, which))
}

export async function removeAllLaid(shop: string): Promise<void> {
  await removeKeptFiles(SHELF, shop)
  noteRestore(shop, undefined)
}
