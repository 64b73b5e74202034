/** Where a cashier runs the deliveries: what waits, what is on its way and with whom, and the drivers' money. */

import { useCurrentDay } from '@/store/views/currentDay'
import { useDeliveryOrders, useDriverHoldings } from '@/store/views/food'
import { Gated } from '@/ui/page/Gated'
import { ModuleGate } from '@/ui/page/ModuleGate'
import { StatePage } from '@/ui/page/StatePage'
import { BOARD_TITLE, BoardPage } from './BoardPage'

const SWITCHED_OFF = {
  icon: 'map-pin',
  title: 'التوصيل غير مفعّل',
  body: 'فعّل «التوصيل» من «نوع النشاط» في الإعدادات.',
} as const

export function DeliveryBoard() {
  return (
    <Gated can="sell" title={BOARD_TITLE}>
      <ModuleGate module="delivery" title={BOARD_TITLE} off={SWITCHED_OFF}>
        <Board />
      </ModuleGate>
    </Gated>
  )
}

function Board() {
  const rows = useDeliveryOrders()
  const holdings = useDriverHoldings()
  const today = useCurrentDay()

  if (!rows || !holdings) return <StatePage title={BOARD_TITLE} />
  return <BoardPage rows={rows} holdings={holdings} today={today} />
}
