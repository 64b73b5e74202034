/*
 * Draws one finished delivery as a single row in a card. The state that comes with the order
 * decides the rest: a paid one shows its amount and can open its invoice, while any other has a
 * muted title, no amount and no press.
 */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'

import { DELIVERY_STATE_LABEL } from '@/core/food/delivery'
import { clockOf } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { DeliveryRow } from '@/store/views/food'
import { Card } from '@/ui/page/Card'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { NAMELESS } from './OrderCard'

/**
 * `total` is handed in rather than worked out here, and is shown only for a paid order.
 */
type EndedRowProps = { row: DeliveryRow; total: MoneyAmount }

/** An order that nobody waits for any more. One that was paid leads to its sale. */
export function EndedRow({ row: { order, state }, total }: EndedRowProps) {
  const { c } = useTheme()
  // Defaults cover fields that are undefined; driverName has none, because a missing driver is
  // dropped from the subtitle below.
  const { number, customerName = NAMELESS, driverName, closedAt = '' } = order
  const isPaid = state === 'paid'
  // Takes the first key of `bills`, so an order with several bills leads to one of them. Without
  // bills saleId is undefined and the row cannot be pressed.
  const [saleId] = Object.keys(order.bills ?? {})
  const open =
    isPaid && saleId ? () => router.push({ pathname: '/invoice/[id]', params: { id: saleId } }) : undefined
  const facts = [`${DELIVERY_STATE_LABEL[state]} ${clockOf(closedAt)}`, driverName]
  return (
    <Card style={styles.card}>
      <PanelRow
        leading={
          <Num bold style={styles.number}>
            {number}
          </Num>
        }
        title={customerName}
        titleColor={isPaid ? undefined : c.muted}
        subtitle={facts.filter(Boolean).join(' · ')}
        onPress={open}
        trailing={isPaid && <Amount value={total} />}
      />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { padding: 0, overflow: 'hidden' }, number: { minWidth: 24 } })
