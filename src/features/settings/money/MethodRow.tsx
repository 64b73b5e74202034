/*
 * Draws one payment method as a row with its icon, its name, whether it is offered, and a switch
 * to show or hide it. The row keeps no state: a flip or a deletion is handed to the parent, and
 * the switch moves once a changed `method` comes back.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import type { PaymentMethodEntry } from '@/core/money/paymentMethods'
import { SwitchMark } from '@/ui/controls/SwitchMark'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { haptic } from '@/ui/motion/haptic'
import { MoreMenu } from '@/ui/rows/menu'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type MethodRowProps = {
  method: PaymentMethodEntry
  /**
   * Draws the line above the row, so the first row of a group goes without it.
   */
  divided: boolean
  onFlip: () => void
  onDelete: () => void
}

/**
 * Keyed by the method's id. An id that is not listed, such as that of a method the owner added,
 * gets the wallet icon.
 */
const ICONS = new Map<string, FlatIconName>([
  ['cash', 'safe-square'],
  ['card', 'card'],
  ['bank', 'money-bag'],
  ['cheque', 'money-bag'],
])

export function MethodRow({ method, divided, onFlip, onDelete }: MethodRowProps) {
  const { c } = useTheme()
  // `hidden` may be absent, which counts as shown, and the switch is on when it is not set. A
  // `builtin` method can be hidden but not deleted, so it gets no menu, as deleting is the menu's
  // one item.
  const { id, label, hidden, builtin } = method

  const flip = () => {
    haptic.toggle()
    onFlip()
  }

  return (
    <View style={[styles.row, divided && styles.divided, { borderColor: c.ruleSoft }]}>
      <IconTile name={ICONS.get(id) ?? 'wallet-money'} size={34} />
      <View style={styles.labels}>
        <Text bold numberOfLines={1} tone={hidden ? c.muted : c.ink}>
          {label}
        </Text>
        <Muted size={11}>{hidden ? 'مخفية' : 'تظهر عند الدفع'}</Muted>
      </View>
      {!builtin && (
        <MoreMenu
          label={`خيارات ${label}`}
          items={[{ key: 'delete', label: 'حذف', icon: 'trash-bin-trash', danger: true, onPress: onDelete }]}
        />
      )}
      <Pressable
        role="switch"
        aria-label={`${hidden ? 'إظهار' : 'إخفاء'} ${label}`}
        aria-checked={!hidden}
        onPress={flip}
        style={styles.target}
      >
        <SwitchMark on={!hidden} />
      </Pressable>
    </View>
  )
}

/**
 * The pressable around the switch is given the height of a touch target, so it can be hit more
 * easily than the mark alone.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 14, paddingVertical: 10 },
  divided: { borderTopWidth: StyleSheet.hairlineWidth },
  labels: { flex: 1 },
  target: { justifyContent: 'center', minHeight: TOUCH_TARGET },
})
