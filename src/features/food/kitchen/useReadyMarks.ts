import { useMemo, useState } from 'react'

import { collectOrder, markLineReady, markOrderReady } from '@/books/food/orderMarks'
import { type KitchenCard, UNDO_MS } from '@/core/food/kitchenCards'
import type { RecordId } from '@/core/records/record'
import { now } from '@/platform/device/clock'
import { createCell, useCell } from '@/store/base/cell'
import { alertRefusal } from '@/ui/notices/refusals'

/** The lines that one press has marked ready, and until when it can be taken back. */
type Press = { readonly keys: readonly string[]; readonly until: number }

const tellRefusal = (error: unknown) => alertRefusal(error, 'تعذّر الحفظ', 'تعذّر الحفظ. حاول مجددًا.')

/**
 * A wet thumb taps twice. The second tap would take the first back, or press the button that another order has brought
 * under the thumb by then.
 */
const SECOND_TAP_MS = 500

/** The tick is on the screen before the work of writing it begins. */
const TICK_DRAWN_MS = 32

const FOOT = 'foot'

function createTaps() {
  let last = { target: '', at: 0 }
  return <Result>(target: string, act: () => Result): Result | undefined => {
    const at = now()
    if (last.target === target && at - last.at < SECOND_TAP_MS) return undefined
    last = { target, at }
    return act()
  }
}

/** The functions stay the same, so that a mark draws only the card that it is on. */
export type ReadyMarks = {
  /** Ends when the order shows the mark, or has refused it. Nothing for a tap that was none. */
  readonly markLine: (orderId: RecordId, key: string, ready: boolean) => Promise<void> | undefined
  /** All that the card still waits for. */
  readonly markOrder: (card: KitchenCard) => void
  /** What one press has marked waits again. What was marked line by line stays ready. */
  readonly takeBack: (orderId: RecordId) => void
  readonly collect: (orderId: RecordId) => void
}

type Presses = ReadonlyMap<RecordId, Press>

export function useReadyMarks(): {
  marks: ReadyMarks
  canTakeBack: (orderId: RecordId, time: number) => boolean
} {
  const [presses] = useState(() => createCell<Presses>(new Map()))
  const marks = useMemo((): ReadyMarks => {
    const tap = createTaps()
    const note = (orderId: RecordId, press?: Press) => {
      const open = [...presses.get()].filter(([id, { until }]) => id !== orderId && until > now())
      presses.set(new Map(press ? [...open, [orderId, press]] : open))
    }
    return {
      markLine: (orderId, key, ready) =>
        tap(`${orderId} ${key}`, async () => {
          await new Promise((resolve) => setTimeout(resolve, TICK_DRAWN_MS))
          await markLineReady(orderId, key, ready).catch(tellRefusal)
        }),
      markOrder: ({ orderId, lines }) =>
        tap(FOOT, () => {
          const keys = lines.flatMap(({ key, ready }) => (ready ? [] : key))
          markOrderReady(orderId, keys, true).then(
            () => note(orderId, { keys, until: now() + UNDO_MS }),
            tellRefusal,
          )
        }),
      takeBack: (orderId) =>
        tap(FOOT, () => {
          const press = presses.get().get(orderId)
          note(orderId)
          if (press) markOrderReady(orderId, press.keys, false).catch(tellRefusal)
        }),
      collect: (orderId) => tap(FOOT, () => collectOrder(orderId).catch(tellRefusal)),
    }
  }, [presses])

  const pressed = useCell(presses)
  return { marks, canTakeBack: (orderId, time) => (pressed.get(orderId)?.until ?? 0) > time }
}
