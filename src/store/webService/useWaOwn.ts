import { useCallback, useEffect, useRef, useState } from 'react'

import { isPairingOver, type WaOwnPairing, type WaOwnState } from '@/core/messaging/ownNumber/ownNumber'
import { now } from '@/platform/device/clock'
import { isForeground } from '@/platform/device/foreground'
import { useOpenShop } from '@/store/session/openShop'
import { useNow } from '@/store/views/currentTime'
import { fetchWaOwn } from './ownNumber'

const POLL_MS = 3_000

type Held = { readonly shop: string | undefined; readonly state: WaOwnState; readonly at: number }

export type WaOwn = {
  /** Absent until the first answer. */
  readonly state: WaOwnState | undefined
  /** Why the last question failed. What was known before is still shown. */
  readonly error?: string
  readonly refresh: () => Promise<void>
  /** Shows what another answer has told. */
  readonly set: (state: WaOwnState) => void
  /** When the state was last replaced: what a code has left counts from here. */
  readonly at: number
}

/** The business's own number as the service tells it. While it is being linked, the service is asked again and again. */
export function useWaOwn(enabled = true): WaOwn {
  const shop = useOpenShop()
  const [held, setHeld] = useState<Held>()
  const [error, setError] = useState<string>()
  // An answer older than what is shown is dropped. One that merely took longer than the next question did is not:
  // on a slow line, none would ever be shown.
  const questions = useRef({ asked: 0, settled: 0 })

  const refresh = useCallback(async () => {
    if (!enabled) return
    const question = ++questions.current.asked
    const result = await fetchWaOwn()
    if (question <= questions.current.settled) return
    questions.current.settled = question
    if (!result.ok) return setError(result.message)
    const { ok, available = false, number = null, caps = NO_CAPS, ...rest } = result
    setError(undefined)
    setHeld({ shop, state: { available, number, caps, ...rest }, at: now() })
  }, [enabled, shop])

  const set = (state: WaOwnState) => {
    questions.current.settled = questions.current.asked
    setHeld({ shop, state, at: now() })
  }

  useEffect(() => {
    const { current } = questions
    void refresh()
    return () => {
      current.settled = current.asked
    }
  }, [refresh])

  const state = held?.shop === shop ? held?.state : undefined
  const isPending = state?.number?.status === 'pending' && !(state.pairing && isPairingOver(state.pairing))
  useEffect(() => {
    if (!isPending) return
    const timer = setInterval(() => isForeground() && void refresh(), POLL_MS)
    return () => clearInterval(timer)
  }, [isPending, refresh])

  return { state, error, refresh, set, at: held?.at ?? 0 }
}

const NO_CAPS = { day: 0, hour: 0, warmingUp: false }

/** What the shown code has left, in milliseconds. */
export function usePairingLeft(pairing: WaOwnPairing | undefined, at: number): number {
  const time = useNow()
  if (!pairing || pairing.expired) return 0
  return Math.max(0, pairing.ttlMs - Math.max(0, time - at))
}
