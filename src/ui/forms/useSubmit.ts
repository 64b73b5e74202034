import { useState } from 'react'
import { refusalText } from '@/ui/notices/refusals'
import { useSaveInside } from './saveInside'
import { useOneAtATime } from './useOneAtATime'

/**
 * The saving of a form: one at a time, even on a double tap, and with its failure in words for the error line. There
 * `obstacle` stands before any attempt: what would refuse the form as it is.
 */
export function useSubmit(describe: (error: unknown) => string = refusalText, obstacle?: string) {
  const { isBusy, run } = useOneAtATime()
  const [error, setError] = useState<string>()
  useSaveInside(isBusy)

  const submit = (save: () => Promise<void>) =>
    run(async () => {
      setError(undefined)
      try {
        await save()
      } catch (failure) {
        setError(describe(failure))
      }
    })

  return { isBusy, error: error ?? obstacle, setError, submit }
}
