import { useEffect, useState } from 'react'

import { now } from '@/platform/device/clock'

/** It counts by the clock: timers stand still while the user looks for his code in another app. */
export function useCountdown(): [secondsLeft: number, countDownFrom: (seconds: number) => void] {
  const [endsAt, setEndsAt] = useState(0)
  const [secondsLeft, setSecondsLeft] = useState(0)
  const isRunning = secondsLeft > 0

  useEffect(() => {
    if (!isRunning) return
    const timer = setInterval(() => setSecondsLeft(Math.max(0, Math.round((endsAt - now()) / 1000))), 1000)
    return () => clearInterval(timer)
  }, [isRunning, endsAt])

  function countDownFrom(seconds: number) {
    setEndsAt(now() + seconds * 1000)
    setSecondsLeft(Math.ceil(seconds))
  }

  return [secondsLeft, countDownFrom]
}
