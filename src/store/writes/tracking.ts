/** Follows a database write from its start to the server's answer, on behalf of a caller who waits for neither. */
import { getDb, waitForDevice, waitForListeners } from '@/platform/database/database'
import { isDemo } from '@/store/demo/demoMode'
import { noteWrite, noteWriteFailure, type Retry } from './journal'
import type { KeptStep } from './keptSteps'
import type { WriteNote } from './notes'
import { type RefusalCode, refusalOf } from './refusalCode'

type Write = {
  readonly note: WriteNote
  /** The path of the document that it makes, if it makes one. */
  readonly makes?: string
  /** The paths of the documents that it deletes. */
  readonly removes?: readonly string[]
  /** Another phone may have been there before: this refusal is no failure then. */
  readonly droppedWhen?: RefusalCode
  readonly start: () => Promise<void>
  readonly retry: Retry
  /** What is left of it for a later run, once it was refused. */
  readonly keep: () => readonly KeptStep[]
  /** A later run can tell from its first record what became of it all. */
  readonly isOnePiece: boolean
}

let reportFailure: (error: unknown) => void = noteWriteFailure

let overtaken = 0

/** How many writes were dropped since the app began, as another phone had taken their record away before. */
export const timesOvertaken = () => overtaken

/** Replaces what runs after the database has refused a write. */
export function onWriteFailure(callback: (error: unknown) => void): void {
  reportFailure = callback
}

/** Ends when the store shows the write. The server's answer goes to the journal alone. */
export function trackWrite({
  note,
  makes,
  removes,
  droppedWhen,
  start,
  retry,
  keep,
  isOnePiece,
}: Write): Promise<void> {
  // Started before it is noted: a value that the client throws back at once reaches the caller, and
  // leaves no entry that would wait for an answer and then pass for saved.
  const answer = start()
  const handle = noteWrite(note, makes, removes, isOnePiece && !droppedWhen ? keep : undefined)
  answer.then(handle.landed, (error) => {
    if (droppedWhen && refusalOf(error) === droppedWhen) {
      if (droppedWhen === 'missing') overtaken++
      handle.landed()
    } else if (handle.refused(error, retry, keep())) reportFailure(error)
  })
  return waitForListeners(getDb())
}

/** The store shows a write a moment before the device has stored it. Only after this may a screen say "saved". */
export async function whenKeptOnDevice(): Promise<void> {
  if (!isDemo()) await waitForDevice(getDb())
}
