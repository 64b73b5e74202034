/**
 * Calls `take` once a browser lets this field have the focus. A page that a menu opens is drawn while the menu is
 * still on its way out and keeps the focus to itself, and an alert keeps it until it is answered.
 * Returns the function that stops it.
 */
export function whenFocusIsFree(field: Node | null, take: () => void): () => void {
  const waiting = new AbortController()
  const attempt = () => {
    if (waiting.signal.aborted) return
    const above = [...document.querySelectorAll('dialog[open]')].at(-1)
    if (above && !above.contains(field)) {
      above.addEventListener('close', attempt, { once: true, signal: waiting.signal })
    } else take()
  }
  requestAnimationFrame(attempt)
  return () => waiting.abort()
}
