import { useRef, useState } from 'react'

import type { ImportProgress } from '@/core/imports/plannedRows'
import { keepAwake } from '@/platform/device/awake'

export type RunState = { readonly done: number; readonly total: number }

/** A run tells of every row. The page is drawn anew now and then. */
const REDRAW_MS = 150

/** One long run at a time: its progress, and the wish to stop it. The phone stays awake meanwhile. */
export function useRunProgress() {
  const [progress, setProgress] = useState<RunState>()
  const isStopAsked = useRef(false)
  const isRunning = useRef(false)

  async function run(total: number, work: (onProgress: ImportProgress) => Promise<void>): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    isStopAsked.current = false
    setProgress({ done: 0, total })
    const letSleep = keepAwake()
    // A batch tells of all its rows at once, so what was told last is what counts.
    let latest: RunState = { done: 0, total }
    const drawing = setInterval(() => setProgress(latest), REDRAW_MS)
    try {
      await work((done, all) => {
        latest = { done, total: all }
      })
    } finally {
      clearInterval(drawing)
      letSleep()
      isRunning.current = false
      setProgress(undefined)
    }
  }

  return {
    progress,
    run,
    shouldStop: () => isStopAsked.current,
    stop: () => {
      isStopAsked.current = true
    },
  }
}
