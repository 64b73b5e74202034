import { useState } from 'react'

import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { haptic } from '@/ui/motion/haptic'

type Action = 'email' | 'verify' | 'password' | 'reset' | 'google' | 'apple' | 'staff'

export type Attempts = {
  readonly busy: Action | null
  readonly error: string | null
  /** A message that is no failure. */
  readonly notice: string | null
  /** Runs the work unless other work is running. `explain` gives the sentence for what it throws. */
  readonly attempt: (
    action: Action,
    work: () => Promise<unknown>,
    explain: (failure: unknown) => string,
  ) => Promise<void>
  readonly tell: (notice: string) => void
  readonly clearMessages: () => void
}

/** The sign-in screen tries one way in at a time, and says how the last try ended. */
export function useAttempts(): Attempts {
  const { isBusy, run } = useOneAtATime()
  const [tried, setTried] = useState<Action | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [notice, setNotice] = useState<string | null>(null)

  function clearMessages() {
    setError(null)
    setNotice(null)
  }

  const attempt: Attempts['attempt'] = (action, work, explain) =>
    run(async () => {
      setTried(action)
      clearMessages()
      try {
        await work()
      } catch (failure) {
        haptic.warning()
        setError(explain(failure))
      }
    })

  return { busy: isBusy ? tried : null, error, notice, attempt, tell: setNotice, clearMessages }
}
