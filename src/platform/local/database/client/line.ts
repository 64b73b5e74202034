/** The pretended line between the app and the built-in server: the one switch for trying bad days. */
import type { DatabaseErrorCode } from '@/platform/database/errorCode'
import type { Address } from '@/platform/local/database/paths'

export type Line =
  | { readonly state: 'reachable' }
  /** As the real client without a network: writes show at once and wait, answers come from the cache. */
  | { readonly state: 'unreachable' }
  /** Every answer of the server takes this long. Writes show at once and are pending until then. */
  | { readonly state: 'slow'; readonly delayMs: number }
  /** Writes are refused, with `permission-denied` unless told otherwise: all, or those to one collection. */
  | { readonly state: 'refusing'; readonly code?: DatabaseErrorCode; readonly collection?: string }

export const REACHABLE: Line = { state: 'reachable' }
export const UNREACHABLE: Line = { state: 'unreachable' }

/** The switch is kept as a document that no caller can address, so it outlasts a reload and all tabs share it. */
export const LINE_ADDRESS: Address = { collection: '__line__', id: 'state' }

/** Runs `answer` when the server's answer would have arrived. */
export function afterDelayOf(line: Line, answer: () => void): void {
  if (line.state === 'slow') setTimeout(answer, line.delayMs)
  else answer()
}
