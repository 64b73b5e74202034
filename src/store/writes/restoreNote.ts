/**
 * What is known of restores without loading them: every start of the app asks. The guard of the pages and the runner
 * that goes on with a restore meet here.
 */
import { createCell, useCell } from '@/store/base/cell'
import { readKey, writeKey } from '@/store/base/deviceKeys'

/** The books are those of the backup, or again what they were. */
export type RestoreEnd = 'restored' | 'returned'

/** "laid": its files lie on this device, so it may have been cut off here. Else how one ended that nobody was told of. */
export type RestoreNote = 'laid' | RestoreEnd

type AtWork = {
  /** The user has started one here. It begins before there is a mark in the settings. */
  readonly hasBegun: boolean
  /** Why it goes no further by itself. */
  readonly stoppedBy?: string
  /** How often it was tried again. */
  readonly attempts: number
}

const atWork = createCell<AtWork>({ hasBegun: false, attempts: 0 })

const keyOf = (shop: string) => `sabrel-restore-${shop}`

export function restoreNote(shop: string): RestoreNote | undefined {
  return readKey(keyOf(shop)) as RestoreNote | undefined
}

export function noteRestore(shop: string, note: RestoreNote | undefined): void {
  writeKey(keyOf(shop), note)
  changeRestore({})
}

export function changeRestore(fields: Partial<AtWork>): void {
  atWork.set({ ...atWork.get(), ...fields })
}

export function retryRestore(): void {
  changeRestore({ stoppedBy: undefined, attempts: atWork.get().attempts + 1 })
}

export function useRestoreAtWork(): AtWork {
  return useCell(atWork)
}
