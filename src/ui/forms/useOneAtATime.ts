import { useRef, useState } from 'react'

/** Work that a button starts. While it runs, `run` starts no other. */
export function useOneAtATime() {
  const [isBusy, setBusy] = useState(false)
  // A second tap can arrive before the button is drawn as busy.
  const isRunning = useRef(false)

  const run = async (work: () => Promise<unknown>) => {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    try {
      await work()
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }

  return { isBusy, run }
}
