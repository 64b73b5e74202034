/** Which release's notes the app carries. A new key shows the notes once more to everybody. */
export const WHATS_NEW_KEY = '2026-10-attachments-recipes'

/** The device key that holds "yes" once the notes were seen. */
export function whatsNewSeenKey(): string {
  return `whatsNew:${WHATS_NEW_KEY}`
}
