/**
 * Calls `take` once a browser lets a field have the focus. A page that a sheet opens is drawn while the
 * sheet still keeps the focus to itself, and an alert keeps it until it is answered.
 * Returns the function that stops it.
 */
export function whenFocusIsFree(take: () => void): () => void {
  const waiting = new AbortController()
  const attempt = () => {
    if (waiting.signal.aborted) return
    const alert = document.querySelector('dialog[role=alertdialog][open]')
    if (alert) alert.addEventListener('close', attempt, { once: true, signal: waiting.signal })
    else take()
  }
  requestAnimationFrame(attempt)
  return () => waiting.abort()
}
