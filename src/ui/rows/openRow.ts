/** One row in the whole app is open at a time. A row is known here by the function that closes it. */

let closeOpenRow: (() => void) | undefined

/** Lists call this when they begin to scroll. */
export function closeSwipes(): void {
  const close = closeOpenRow
  closeOpenRow = undefined
  close?.()
}

export function becomeOpenRow(close: () => void): void {
  if (closeOpenRow !== close) closeSwipes()
  closeOpenRow = close
}

export function stopBeingOpenRow(close: () => void): void {
  if (closeOpenRow === close) closeOpenRow = undefined
}
