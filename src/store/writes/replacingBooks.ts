/**
 * The switch that says the books are being replaced, as by a wipe or the restore of a backup. Whatever
 * writes in the background asks it first: among half-restored books it would issue again what it issued before.
 * A restore also leaves its mark in the settings, which holds back every other tab and phone of the business.
 */
import { LedgerRefusal } from '@/core/values/refusal'
import { createCell, useCell } from '@/store/base/cell'
import { getData, type StoreSnapshot, useData } from '@/store/state/snapshot'
import { shopUid } from './paths'
import { restoreNote } from './restoreNote'

const RESTORING = 'تُستعاد الآن نسخة احتياطية لهذا النشاط. انتظر حتى تكتمل ثم احفظ.'

/** A count, because one replacement may hold another. */
const replacements = createCell(0)

export async function whileReplacingBooks<Result>(replace: () => Promise<Result>): Promise<Result> {
  replacements.set(replacements.get() + 1)
  try {
    return await replace()
  } finally {
    replacements.set(replacements.get() - 1)
  }
}

export function isReplacingBooks(): boolean {
  return replacements.get() > 0 || isRestoring()
}

export function useIsReplacingBooks(): boolean {
  const isAtWork = useCell(replacements) > 0
  const hasMark = useData(isRestored)
  return isAtWork || hasMark
}

/** What somebody saved meanwhile would be wiped, or would lie among the records of the backup. */
export function refuseWhileRestoring(path: string): void {
  if (isRestoring() && path.startsWith(`users/${shopUid()}/`)) throw new LedgerRefusal(RESTORING)
}

/** Until the settings are read, what this device remembers of a restore that was cut off here tells. */
export function isRestored({ settings }: StoreSnapshot): boolean {
  if (settings) return settings.restoring !== undefined
  const shop = shopUid()
  return Boolean(shop && restoreNote(shop) === 'laid')
}

const isRestoring = () => isRestored(getData())
