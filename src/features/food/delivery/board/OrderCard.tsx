/*
 * Draws an order that has not left yet, with its number, customer, address, phone, progress and
 * total. The card decides nothing about the order: readiness, the state's wording and the
 * permitted actions come in as props, and an action left out takes its button with it. It also
 * holds the fallback customer name that the driver card and the ended row import.
 */
import { StyleSheet, View } from 'react-native'

import { addressLine } from '@/core/food/addresses'
import type { CounterOrder } from '@/core/food/order'
import { clockOf } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { Card } from '@/ui/page/Card'
import { Money } from '@/ui/text/Money'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { MoreButton } from './MoreButton'

/**
 * Shown wherever an order has no customer name. Changing it changes the waiting, carried and ended
 * rows together.
 */
export const NAMELESS = 'زبون'

type OrderCardProps = {
  order: CounterOrder
  total: MoneyAmount
  decimals: number
  symbol: string
  /** How far it has got, in words. */
  state: string
  /**
   * Affects looks only: border, chip tone and the weight of the button. Whether the order may
   * leave is decided by onOut, so an unready order can still offer that button, in its secondary
   * form.
   */
  isReady: boolean
  /** It may leave with a driver. */
  onOut?: () => void
  /**
   * Takes no order, unlike the callback of the same name on the driver card: the caller binds it
   * to this order.
   */
  onMore?: () => void
}

/** One order that somebody waits for. A ready one stands out. */
export function OrderCard(props: OrderCardProps) {
  const { order, total, decimals, symbol, state, isReady, onOut, onMore } = props
  const { c } = useTheme()
  const { number, customerName = NAMELESS, phone, openedAt } = order
  // An empty string means that there is no address to show, and the line is then left out instead
  // of taking up space.
  const address = addressLine(order)
  return (
    <Card style={[styles.card, isReady && { borderWidth: 1.5, borderColor: c.paid }]}>
      <View style={styles.head}>
        <View style={styles.number}>
          <Num bold size={26}>
            {number}
          </Num>
          <Num size={12} tone={c.muted}>
            {clockOf(openedAt)}
          </Num>
        </View>
        <View style={styles.words}>
          <Text bold numberOfLines={1}>
            {customerName}
          </Text>
          {address !== '' && (
            <Muted size={13} numberOfLines={2}>
              {address}
            </Muted>
          )}
        </View>
        {onMore && <MoreButton orderNumber={number} onPress={onMore} />}
      </View>
      <View style={styles.foot}>
        <Chip tone={isReady ? 'paid' : 'neutral'}>{state}</Chip>
        {phone && (
          <Num size={12.5} tone={c.muted}>
            {phone}
          </Num>
        )}
        <View style={styles.total}>
          <Money value={total} decimals={decimals} symbol={symbol} />
        </View>
      </View>
      {onOut && (
        <Button variant={isReady ? 'primary' : 'secondary'} onPress={onOut}>
          خرج مع السائق
        </Button>
      )}
    </Card>
  )
}

/**
 * `marginStart: 'auto'` pushes the total to the far end of the foot, and wrapping lets it drop to
 * a next line when chip and phone fill the first.
 */
const styles = StyleSheet.create({
  card: { gap: 8, padding: 12 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  number: { minWidth: 40 },
  words: { flex: 1 },
  foot: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10, rowGap: 4 },
  total: { marginStart: 'auto' },
})
