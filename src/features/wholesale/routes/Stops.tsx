/** The customers of a route in the order of the visits, with what they owe. */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import { moveStop, removeFromRoute } from '@/books/wholesale/routes'
import type { CustomerRecord } from '@/core/parties/parties'
import { byId } from '@/core/records/lists'
import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import type { SalesRoute } from '@/core/wholesale/reps'
import { useCustomers } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { useOwedMap } from '@/store/views/wholesale'
import { StepButton } from '@/ui/controls/StepButton'
import { Group } from '@/ui/settings/Group'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * `write` is handed work that has already begun: `moveStop` or `removeFromRoute` has been called
 * by the time its promise arrives here.
 */
type StopsProps = { route: SalesRoute; write: (work: Promise<void>) => void }

/**
 * Keeps no order of its own. The rows follow `customerIds`, so a move shows once the route comes
 * in again with its new order.
 */
export function Stops({ route: { id, customerIds }, write }: StopsProps) {
  const customers = useCustomers()
  // A customer absent from this map counts as owing 0, and `Stop` shows the debt only above 0.
  const owed = useOwedMap()
  // An id without a customer record becomes an empty list, which `flatMap` drops. Of ids a, b, c
  // with b unknown, a and c remain, and they are numbered 1 and 2.
  const stops = customerIds.flatMap((customerId) => byId(customers).get(customerId) ?? [])
  return (
    <Group>
      {stops.length === 0 && (
        <Muted style={styles.none}>لا زبائن على هذا الخط. أضفهم بالترتيب الذي يزورهم به المندوب.</Muted>
      )}
      {stops.map((customer, place) => (
        <Stop
          key={customer.id}
          place={place + 1}
          customer={customer}
          owed={owed.get(customer.id) ?? 0}
          isLast={place === stops.length - 1}
          onMove={(step) => write(moveStop(id, customer.id, step))}
          onRemove={() => write(removeFromRoute(id, [customer.id]))}
        />
      ))}
    </Group>
  )
}

type StopProps = {
  /** Counted from 1. */
  place: number
  customer: CustomerRecord
  owed: MoneyAmount
  /**
   * Switches off the step down. The step up needs no flag, as `place` 1 tells the first row.
   */
  isLast: boolean
  /** By so many places. */
  onMove: (step: number) => void
  /**
   * Takes the customer off this route.
   */
  onRemove: () => void
}

/**
 * The buttons stand beside the pressable name, not inside it, so a press on an arrow doesn't open
 * the customer's page as well. The rule is drawn above each row but the first, which leaves none
 * at the top of the group.
 */
function Stop({ place, customer, owed, isLast, onMove, onRemove }: StopProps) {
  const { c } = useTheme()
  const { id, name } = customer
  // Both are hooks, so they stay at the top level, where they run in the same order at each
  // render.
  const [decimals, symbol] = [useSetting('decimals'), useSetting('currencySymbol')]
  return (
    <View
      style={[styles.row, place > 1 && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft }]}
    >
      <View style={[styles.place, { backgroundColor: c.paperAlt }]}>
        <Num bold size={13} tone={c.inkSoft}>
          {place}
        </Num>
      </View>
      <Pressable
        role="button"
        aria-label={name}
        onPress={() => router.push({ pathname: '/customer/[id]', params: { id } })}
        style={({ pressed }) => [styles.name, pressed && styles.pressed]}
      >
        <Text bold numberOfLines={2}>
          {name}
        </Text>
        {owed > 0 && (
          <Text size={12} tone={c.debt} numberOfLines={1}>
            {`عليه ${formatMoneyWithSymbol(owed, decimals, symbol)}`}
          </Text>
        )}
      </Pressable>
      <View style={styles.buttons}>
        <StepButton label="إلى الأعلى" glyph="up" disabled={place === 1} onPress={() => onMove(-1)} />
        <StepButton label="إلى الأسفل" glyph="down" disabled={isLast} onPress={() => onMove(1)} />
        <StepButton label="أزل من الخط" glyph="close" tone={c.debt} onPress={onRemove} />
      </View>
    </View>
  )
}

/**
 * `flex: 1` gives the name whatever width the number and the buttons leave, and lets a long one
 * wrap instead of pushing them out. The radius of 13 is half of 26, which makes the number's box a
 * circle.
 */
const styles = StyleSheet.create({
  none: { padding: 16 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 58,
    paddingStart: 12,
    paddingEnd: 6,
  },
  place: { width: 26, height: 26, borderRadius: 13, alignItems: 'center', justifyContent: 'center' },
  name: { flex: 1, minHeight: 44, justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  buttons: { flexDirection: 'row' },
})
