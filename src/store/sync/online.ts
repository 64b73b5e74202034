/**
 * Whether the phone has a network. Nothing watches that: a phone that says "online" behind a dead line is
 * common here, so the only witness that the app trusts is whether the database answers.
 */

export function isOnline(): boolean {
  return true
}

export function watchOnline(_listener: (isOnline: boolean) => void): () => void {
  return () => {}
}
