/** The errors of the built-in database, under the codes that the real one gives. */
import type { DatabaseErrorCode } from '@/platform/database/errorCode'

export class DatabaseError extends Error {
  override readonly name = 'DatabaseError'
  readonly code: DatabaseErrorCode

  constructor(code: DatabaseErrorCode, message: string, options?: ErrorOptions) {
    super(message, options)
    this.code = code
  }
}

export function invalidArgument(message: string): DatabaseError {
  return new DatabaseError('invalid-argument', message)
}

export function permissionDenied(): DatabaseError {
  return new DatabaseError('permission-denied', 'Missing or insufficient permissions.')
}

/** What a failure of the device's storage becomes for the one who wanted to read or write. */
export function storageError(cause: unknown): DatabaseError {
  return new DatabaseError(storageErrorCode(String(cause)), `The device's storage failed: ${String(cause)}`, {
    cause,
  })
}

function storageErrorCode(cause: string): DatabaseErrorCode {
  if (/quota|ENOSPC|NO_SPACE|is full/i.test(cause)) return 'resource-exhausted'
  // A tab with newer code has given the log a form that this one does not know.
  return /VersionError/.test(cause) ? 'unimplemented' : 'data-loss'
}
