/*
 * Draws the strip of a bill that names its customer and leads to the held bills. It keeps no
 * state: the name and the count come in as props, and each press goes straight out through a
 * callback. Whether there is a name decides the wording, the avatar's colours and whether the
 * button that takes the customer off is there at all. The three buttons are siblings, so a press
 * on one is not also a press on another.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { WALK_IN } from '@/core/sales/invoice'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type CustomerBandProps = {
  /**
   * Without a name the band shows WALK_IN and asks for a customer to be chosen.
   */
  customerName: string | undefined
  /**
   * Shown as a badge from 1 upwards. At 0 the badge goes, but the button stays and can still be
   * pressed. The comparison with 0 matters: a bare `heldCount &&` would hand the number 0 to a
   * View, and React Native takes text only inside a Text.
   */
  heldCount: number
  onCustomer: () => void
  onClearCustomer: () => void
  onHeld: () => void
}

/** For whom the bill is, and the way to the bills that wait. */
export function CustomerBand(props: CustomerBandProps) {
  const { customerName, heldCount, onCustomer, onClearCustomer, onHeld } = props
  const { c } = useTheme()
  return (
    <View style={[styles.band, { borderColor: c.ruleSoft }]}>
      <Pressable
        role="button"
        aria-label={customerName ? `الزبون ${customerName}` : 'اختر زبونًا'}
        onPress={onCustomer}
        style={({ pressed }) => [styles.customer, pressed && styles.pressed]}
      >
        <View style={[styles.avatar, { backgroundColor: customerName ? c.accent : c.paperAlt }]}>
          <FlatIcon name="user-rounded" size={20} color={customerName ? c.accentInk : c.inkSoft} />
        </View>
        <View style={styles.words}>
          <Text bold numberOfLines={1}>
            {customerName || WALK_IN}
          </Text>
          <Muted size={11} numberOfLines={1}>
            {customerName ? 'يمكن أن يبقى جزء على حسابه' : 'اضغط لاختيار زبون'}
          </Muted>
        </View>
      </Pressable>
      {customerName && (
        <Pressable role="button" aria-label="إزالة الزبون" onPress={onClearCustomer} style={styles.clear}>
          <LineIcon name="close" color={c.muted} />
        </Pressable>
      )}
      <Pressable
        role="button"
        aria-label="الفواتير المعلّقة"
        onPress={onHeld}
        style={({ pressed }) => [styles.held, { backgroundColor: c.paperAlt }, pressed && styles.pressed]}
      >
        <LineIcon name="pause" size={16} color={c.inkSoft} />
        <Text bold size={13} tone={c.inkSoft}>
          المعلّقة
        </Text>
        {heldCount > 0 && (
          <Num
            bold
            size={12}
            align="center"
            tone={c.warnInk}
            style={[styles.count, { backgroundColor: c.warn }]}
          >
            {heldCount}
          </Num>
        )}
      </Pressable>
    </View>
  )
}

/**
 * The customer's part takes the width that the other buttons leave, and its words shrink to one
 * line each, so a long name can't push those buttons out. The avatar's radius is half its side, 18
 * of 36, which makes it a circle. The count hides its overflow so that its ground follows the
 * rounded corners.
 */
const styles = StyleSheet.create({
  band: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  customer: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 48 },
  avatar: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center', borderRadius: 18 },
  words: { flex: 1 },
  clear: { width: TOUCH_TARGET, height: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  held: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 10,
    borderRadius: 12,
  },
  count: { minWidth: 20, paddingHorizontal: 5, paddingVertical: 2, borderRadius: 10, overflow: 'hidden' },
  pressed: { opacity: 0.6 },
})
