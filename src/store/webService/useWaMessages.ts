import { useEffect, useState } from 'react'

import type { WaMessage } from '@/core/messaging/waMessage'
import { NO_ROWS } from '@/core/records/lists'
import { useCell } from '@/store/base/cell'
import { useShopState } from '@/store/state/shopState'
import { fetchWaMessages, type LogQuery, waSends } from './whatsapp'

const NOT_LOADED = 'تعذّر تحميل الرسائل. تأكد من الاتصال وعاود.'

/** An answer: the list that it is of, and the one request for that list. */
type Held = {
  readonly list: string
  readonly request: string
  readonly messages?: readonly WaMessage[]
  readonly error?: string
}

export type WaLog = {
  /** Absent until the first answer. A list that is read again keeps its rows meanwhile. */
  readonly messages: readonly WaMessage[] | undefined
  readonly loading: boolean
  readonly error?: string
  readonly refetch: () => void
}

/** What was sent to the customers, or to one of them. It is read again after everything that is sent. */
export function useWaMessages({
  customerId,
  limit,
  enabled = true,
}: LogQuery & { enabled?: boolean }): WaLog {
  const { activeShopUid } = useShopState()
  const sent = useCell(waSends)
  const [asked, setAsked] = useState(0)
  const [held, setHeld] = useState<Held>()
  const list = JSON.stringify([activeShopUid, customerId, limit])
  const request = `${list} ${sent + asked}`

  useEffect(() => {
    if (!enabled) return
    let isWanted = true
    fetchWaMessages({ customerId, limit }).then(
      (messages) => isWanted && setHeld({ list, request, messages }),
      () => {
        const keepRows = (before?: Held) => (before?.list === list ? before.messages : undefined)
        if (isWanted) setHeld((before) => ({ list, request, messages: keepRows(before), error: NOT_LOADED }))
      },
    )
    return () => {
      isWanted = false
    }
  }, [enabled, customerId, limit, list, request])

  const refetch = () => setAsked((count) => count + 1)
  if (!enabled) return { messages: NO_ROWS, loading: false, refetch }
  const isAnswered = held?.request === request
  return {
    messages: held?.list === list ? held.messages : undefined,
    loading: !isAnswered,
    error: isAnswered ? held.error : undefined,
    refetch,
  }
}
