/** Runs this once, when the page has been drawn and the time has passed. Gives what calls it off. */
export function afterArrival(work: () => void, delayMs = 250): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(work, delayMs)
  })
  return () => {
    cancelAnimationFrame(frame)
    clearTimeout(timer)
  }
}
