/** Where a cashier runs the deliveries: what waits, what is on its way and with whom, and the drivers' money. */

import { useCurrentDay } from '@/store/views/currentDay'
import { useDeliveryOrders, useDriverHoldings } from '@/store/views/food'
import { useHasModule, useSettingsLoaded } from '@/store/views/settings'
import { Gated } from '@/ui/page/Gated'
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
      <Board />
    </Gated>
  )
}

function Board() {
  const hasSettings = useSettingsLoaded()
  const delivers = useHasModule('delivery')
  const rows = useDeliveryOrders()
  const holdings = useDriverHoldings()
  const today = useCurrentDay()

  if (hasSettings && !delivers) return <StatePage title={BOARD_TITLE} empty={SWITCHED_OFF} />
  if (!hasSettings || !rows || !holdings) return <StatePage title={BOARD_TITLE} />
  return <BoardPage rows={rows} holdings={holdings} today={today} />
}
