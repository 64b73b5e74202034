/*
 * Shows the amount being paid with a badge that judges it, and beside it one button that either
 * leaves the whole bill on the customer's account or splits the payment. It keeps no state:
 * figures come from the payment object, and a press calls back into that object, which the sheet
 * shares with its keypad and method buttons. The badge is worked out from the settlement at each
 * render, so it follows every key.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { formatMoney } from '@/core/values/money'
import { Chip } from '@/ui/controls/Chip'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Tone } from '@/ui/theme/tones'
import type { Payment } from './usePayment'

type AmountBoxProps = {
  payment: Payment
  /**
   * Amounts are whole numbers of the smallest unit: with 3 decimals, 12_350 reads 12.35.
   */
  decimals: number
  /** Given, he may owe all of it. */
  customerName: string | undefined
}

/** What is handed over now, how that compares with what is due, and a way to pay the rest. */
export function AmountBox({ payment, decimals, customerName }: AmountBoxProps) {
  const { c } = useTheme()
  // What was typed shows as it stands, even half finished; an empty entry falls back to the
  // formatted amount. Leaving it all on account is offered to a named customer while nothing is
  // typed and the amount is above zero. Otherwise the split button takes that place.
  const { amount, typed, canSplit } = payment
  const badge = badgeOf(payment)
  return (
    <View style={styles.row}>
      <View role="status" style={[styles.box, { backgroundColor: c.cardAlt, borderColor: c.accent }]}>
        <View style={styles.label}>
          <Muted size={12} grow>
            المبلغ المستلم
          </Muted>
          <Chip tone={badge.tone}>{badge.text}</Chip>
        </View>
        <FittedNum bold size={26}>
          {typed.value || formatMoney(amount, decimals)}
        </FittedNum>
      </View>
      {customerName && !typed.value && amount > 0 ? (
        <SideButton label="كله على الحساب" onPress={payment.leave} />
      ) : (
        <SideButton label="قسّم الدفع" disabled={!canSplit} onPress={payment.split} />
      )}
    </View>
  )
}

/**
 * The order decides: overpaidNonCash wins over the other two, and change is looked at when nothing
 * remains.
 */
function badgeOf({ settlement }: Payment): { text: string; tone: Tone } {
  if (settlement.overpaidNonCash) return { text: 'أكثر من المطلوب', tone: 'debt' }
  if (settlement.remaining > 0) return { text: 'جزء', tone: 'warn' }
  // A note of 20_000 for a bill of 12_350 leaves change of 7_650 and gets the first badge; exactly
  // 12_350 gets the second.
  return settlement.change > 0 ? { text: 'مع باقٍ', tone: 'accent' } : { text: 'بالضبط', tone: 'paid' }
}

type SideButtonProps = { label: string; disabled?: boolean; onPress: () => void }

/**
 * A disabled button is told apart twice, by its grey tone and by the same dimming that a press
 * gives.
 */
function SideButton({ label, disabled, onPress }: SideButtonProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.side,
        { borderColor: disabled ? c.rule : c.accentFg },
        (pressed || disabled) && styles.dimmed,
      ]}
    >
      <Text bold size={13} align="center" tone={disabled ? c.muted : c.accentFg}>
        {label}
      </Text>
    </Pressable>
  )
}

/**
 * The box may shrink below the width of its figure, so a long amount does not push out the side
 * button, whose width is fixed.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 6 },
  box: {
    flex: 1,
    minWidth: 0,
    paddingHorizontal: 12,
    paddingVertical: 3,
    borderWidth: 1.5,
    borderRadius: 12,
  },
  label: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  side: {
    width: 92,
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderRadius: 12,
  },
  dimmed: { opacity: 0.6 },
})
