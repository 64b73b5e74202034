import { useState } from 'react'

import type { WaOwnResult, WaPairingAnswer } from '@/store/webService/ownNumber'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'

export type TakeAnswer = (answer: Partial<WaPairingAnswer>) => void

/** Asks the service for a way to link the number, once at a time. Why it gave none is in `error`. */
export function usePairingRequest(onAnswer: TakeAnswer) {
  const { isBusy, run } = useOneAtATime()
  const [error, setError] = useState<string>()

  const ask = (request: () => Promise<WaOwnResult<WaPairingAnswer>>) =>
    run(async () => {
      setError(undefined)
      const result = await request()
      if (result.ok) onAnswer(result)
      else setError(result.message)
    })

  return { isBusy, error, ask }
}
