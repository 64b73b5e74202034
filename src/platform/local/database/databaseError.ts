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
  const isFull = /quota|ENOSPC|is full/i.test(String(cause))
  return new DatabaseError(
    isFull ? 'resource-exhausted' : 'data-loss',
    `The device's storage failed: ${String(cause)}`,
    { cause },
  )
}
