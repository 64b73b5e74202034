/** What a tap on the board asks, and what comes of the answer. */
import { useState } from 'react'

import { cancelDelivery, markDelivered, sendOut, undoOut } from '@/books/food/deliveries'
import { type HandoverInput, handoverDriver } from '@/books/till/handover'
import type { DeliveryDriver } from '@/core/food/drivers'
import type { DriverHolding } from '@/core/food/handover'
import type { CounterOrder } from '@/core/food/order'
import { CancelSheet } from '@/features/food/delivery/sheets/CancelSheet'
import { DriverSheet } from '@/features/food/delivery/sheets/DriverSheet'
import { HandoverSheet } from '@/features/food/delivery/sheets/HandoverSheet'
import { useCapabilities } from '@/store/team/capabilities'
import { type DeliveryRow, useDrivers } from '@/store/views/food'
import { useSetting } from '@/store/views/settings'
import { alertRefusal } from '@/ui/notices/refusals'
import { UndoBar } from '@/ui/notices/UndoBar'
import { sentOutText, settledText } from './messages'

/**
 * `about` picks the sheet: 'driver' for sending out, 'reason' for cancelling. `round` goes up with
 * each question.
 */
type Asked = { readonly about: 'driver' | 'reason'; readonly row: DeliveryRow; readonly round: number }

/**
 * Feeds the UndoBar; without onUndo the message has nothing to take back.
 */
type Said = { readonly message: string; readonly onUndo?: () => Promise<void> }

/** `sheets` is placed in the page. The rest is what the buttons of the board do. */
export function useBoardActions(holdings: readonly DriverHolding[]) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const { manageExpenses } = useCapabilities()
  const drivers = useDrivers()
  const [asked, setAsked] = useState<Asked>()
  // Kept apart from `asked`, so closing a sheet only hides it and the order number it shows does
  // not vanish at the same moment.
  const [isAsking, setAsking] = useState(false)
  const [settling, setSettling] = useState<DriverHolding>()
  const [said, setSaid] = useState<Said>()
  const order = asked?.row.order
  // What both sheets share. Before the first question the round is 0 and the number is empty.
  const frame = {
    round: asked?.round ?? 0,
    orderNumber: order?.number ?? '',
    onClose: () => setAsking(false),
  }

  // Called with a subject, gives the handler for a row. Asking twice about the same order still
  // raises the round, say from 1 to 2, so the sheets can tell a new question from the old one.
  const ask = (about: Asked['about']) => (row: DeliveryRow) => {
    setAsked({ about, row, round: (asked?.round ?? 0) + 1 })
    setAsking(true)
  }
  // Ends whatever was open, question or settlement, before the message appears. It runs only after
  // a write has succeeded.
  const tell = (message: string, onUndo?: () => Promise<void>) => {
    setAsking(false)
    setSettling(undefined)
    setSaid({ message, onUndo })
  }

  const send = async (driver: DeliveryDriver) => {
    if (!asked) return
    const { order, state } = asked.row
    // If this rejects, `tell` is not reached: the sheet stays open and the rejection goes back
    // through onPick.
    const { whatsapp } = await sendOut(order.id, driver)
    // Taken back, an order counts as ready. One that is still being cooked would not be.
    const takeBack = () => undoOut(order.id).then(() => setSaid(undefined))
    tell(sentOutText(order, driver, whatsapp), state === 'ready' ? takeBack : undefined)
  }
  const cancel = async (reason: string) => {
    // Without a question there is no order, and nothing is written. A failed cancellation leaves
    // the sheet open, as in `send`.
    if (!order) return
    await cancelDelivery(order.id, reason)
    tell(`أُلغي الطلب رقم ${order.number}.`)
  }
  // The message is built from what handoverDriver returns, not from the amounts that the sheet was
  // showing.
  const settle = async (handover: HandoverInput) =>
    tell(settledText(await handoverDriver(handover), decimals))

  // `send` and `cancel` here only open a sheet; the functions of the same names above do the
  // writing once it is answered.
  return {
    send: ask('driver'),
    cancel: ask('reason'),
    settle: setSettling,
    // Writes at once, without a sheet, so a refusal has no form to appear in and goes to
    // alertRefusal. Passing false as the second argument hands markDelivered the opposite answer.
    markArrived: ({ id }: CounterOrder, hasArrived = true) =>
      markDelivered(id, hasArrived).catch(alertRefusal),
    takeBack: ({ id }: CounterOrder) => undoOut(id).catch(alertRefusal),
    sheets: (
      <>
        <DriverSheet
          {...frame}
          visible={isAsking && asked?.about === 'driver'}
          drivers={drivers}
          onPick={send}
        />
        <CancelSheet {...frame} visible={isAsking && asked?.about === 'reason'} onCancelOrder={cancel} />
        {settling && (
          <HandoverSheet
            // Another cashier may have settled with him meanwhile: then the books say so.
            holding={holdings.find(({ driverId }) => driverId === settling.driverId) ?? settling}
            decimals={decimals}
            symbol={symbol}
            canAdvance={manageExpenses}
            onConfirm={settle}
            onClose={() => setSettling(undefined)}
          />
        )}
        {said && <UndoBar {...said} onDismiss={() => setSaid(undefined)} />}
      </>
    ),
  }
}

/**
 * Derived from the hook, so components that take the actions follow any change to what it returns.
 */
export type BoardActions = ReturnType<typeof useBoardActions>
