/** While a code is held in view, the camera reports it several times a second. */
export const REPEAT_MS = 1_500

/** Says whether a code counts now. It counts again when that time has passed since it last did. */
export function openRepeatWindow(): (code: string, now: number) => boolean {
  const acceptedAt = new Map<string, number>()
  return (code, now) => {
    const since = now - (acceptedAt.get(code) ?? Number.NEGATIVE_INFINITY)
    // Below zero, the phone's clock was set back.
    if (!code || (since >= 0 && since < REPEAT_MS)) return false
    acceptedAt.set(code, now)
    return true
  }
}
