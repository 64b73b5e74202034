/** The one way to read why the database failed, whichever client is behind it. */

const CODES = [
  'aborted',
  'already-exists',
  'cancelled',
  'data-loss',
  'deadline-exceeded',
  'failed-precondition',
  'internal',
  'invalid-argument',
  'not-found',
  'out-of-range',
  'permission-denied',
  'resource-exhausted',
  'unauthenticated',
  'unavailable',
  'unimplemented',
  'unknown',
] as const

export type DatabaseErrorCode = (typeof CODES)[number]

/**
 * Nothing for an error that carries no code of the database. The phone's client puts "firestore/"
 * before its codes, and gives none at all for a bad argument.
 */
export function databaseErrorCode(error: unknown): DatabaseErrorCode | undefined {
  if (typeof error !== 'object' || error === null || !('code' in error)) return undefined
  const bare = String(error.code).replace(/^firestore\//, '')
  return CODES.find((code) => code === bare)
}
