/** A failure of signing in, shaped as Firebase's: screens explain it by its code. */
export class AuthError extends Error {
  override readonly name = 'AuthError'
  readonly code: `auth/${string}`

  constructor(code: `auth/${string}`) {
    super(code)
    this.code = code
  }
}

/** The `code` of whatever a sign-in call threw, where it has one. */
export function authCodeOf(error: unknown): string | undefined {
  const code = typeof error === 'object' && error !== null && 'code' in error ? error.code : undefined
  return typeof code === 'string' ? code : undefined
}
