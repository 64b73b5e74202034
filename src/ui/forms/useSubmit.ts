import { useRef, useState } from 'react'

import { refusalText } from '@/ui/notices/refusals'

/** The saving of a form: one at a time, even on a double tap, and with its failure in words for the error line. */
export function useSubmit(describe: (error: unknown) => string = refusalText) {
  const isRunning = useRef(false)
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState<string>()

  const submit = async (save: () => Promise<void>) => {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    setError(undefined)
    try {
      await save()
    } catch (failure) {
      setError(describe(failure))
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }

  return { isBusy, error, setError, submit }
}
