/*
 * Draws one bill as a swipeable row with a pay pill laid over its lower end corner. The result of
 * `billActions` is split: two sides feed the swipe, and the remainder is both the row's record and
 * the menu that a tap opens. The pill is a sibling of the `PanelRow`, placed absolutely above an
 * empty spacer in the trailing column, so a press on it goes to `openRecord` and not to the menu.
 */
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import type { PfBillView } from '@/core/personal/bills'
import { pfMoneyText } from '@/core/personal/moneyText'
import { billActions } from '@/features/personal/rowActions/billActions'
import { openRecord } from '@/features/personal/rowActions/openRecord'
import { PanelRow } from '@/ui/panels/PanelRow'
import { openRecordMenu } from '@/ui/rows/menu'
import { SwipeableRow } from '@/ui/rows/SwipeableRow'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { PfMoney } from './PfMoney'

type PayRowProps = { view: PfBillView; leading?: ReactNode; subtitle: string }

/** A bill that waits to be paid, with the button for it. A tap on the row shows what else can be done. */
export function PayRow({ view, leading, subtitle }: PayRowProps) {
  const { c } = useTheme()
  // `next` is the due date handed on with the payment, so the payment form knows which occurrence
  // of the bill is meant.
  const { bill, state, next } = view
  const { id, name, amount, currency } = bill
  // Renamed while unpacking, since the `leading` prop already holds the row's picture.
  const { leading: toStart, trailing: toEnd, ...record } = billActions(view)
  return (
    <SwipeableRow id={id} leading={toStart} trailing={toEnd}>
      <PanelRow
        recordId={id}
        record={record}
        onPress={() => openRecordMenu(record)}
        accessibilityLabel={`${name}، ${pfMoneyText(amount, currency)}`}
        leading={leading}
        title={name}
        subtitle={subtitle}
        subtitleLines={2}
        subtitleColor={state === 'overdue' ? c.debt : undefined}
        trailing={
          <View style={styles.money}>
            <PfMoney value={amount} currency={currency} />
            <View style={styles.room} />
          </View>
        }
      />
      <Pressable
        role="button"
        aria-label={`ادفع ${name}`}
        onPress={() => openRecord({ bill: id, due: next })}
        style={({ pressed }) => [styles.target, pressed && styles.pressed]}
      >
        <View style={[styles.pill, { backgroundColor: c.accent }]}>
          <Text bold size={12.5} tone={c.accentInk}>
            ادفع
          </Text>
        </View>
      </Pressable>
    </SwipeableRow>
  )
}

/**
 * Shared by the spacer under the amount, the offset of the press target and the pill itself.
 * Changing it here keeps the three aligned.
 */
const PILL_HEIGHT = 30
/**
 * The gap kept between the row's bottom edge and the drawn pill.
 */
const ROW_PADDING = 8

/**
 * The target is taller than the pill and centres it, so its offset is lowered by half the
 * difference. With a `TOUCH_TARGET` of 48, `bottom` would be 8 - (48 - 30) / 2 = -1, and the
 * pill's lower edge would still sit 9 higher, at 8.
 */
const styles = StyleSheet.create({
  // The pill is a button of its own, and none may stand inside the row's.
  money: { alignItems: 'flex-end', gap: 4 },
  room: { height: PILL_HEIGHT },
  target: {
    position: 'absolute',
    end: 14,
    bottom: ROW_PADDING - (TOUCH_TARGET - PILL_HEIGHT) / 2,
    height: TOUCH_TARGET,
    justifyContent: 'center',
  },
  pressed: { opacity: 0.6 },
  pill: {
    minWidth: 62,
    height: PILL_HEIGHT,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: PILL_HEIGHT / 2,
  },
})
