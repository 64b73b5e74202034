/*
 * Draws the parts of a payment form: the choice of a method, a button for a ready amount, and a
 * chip for each tender already split off. None of them keeps state, so the chosen id, the tenders
 * and the handlers come in as props and each press goes out through a callback. MethodButtons puts
 * its children into the same wrapping row as its buttons, which lets the chips of AddedTenders
 * follow them. Both take the methods list, one to draw the buttons and the other to turn a
 * tender's method id into its label.
 */
import type { PropsWithChildren } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import type { Tender } from '@/core/till/settlement'
import { formatMoneyWithSymbol } from '@/core/values/money'
import { chosenState } from '@/ui/controls/chosenState'
import { LineIcon } from '@/ui/icons/LineIcon'
import { haptic } from '@/ui/motion/haptic'
import { FittedNum } from '@/ui/text/FittedNum'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import type { PaymentMethod } from './usePayment'

/**
 * Both value and the argument of onChange are method ids, not labels.
 */
type MethodButtonsProps = {
  methods: readonly PaymentMethod[]
  value: string
  onChange: (method: string) => void
}

/** The ways to pay, three to a row, and after them the parts that were paid before. */
export function MethodButtons({ methods, value, onChange, children }: PropsWithChildren<MethodButtonsProps>) {
  const { c } = useTheme()
  return (
    <View style={styles.methods}>
      {methods.map(({ id, label }) => {
        const isChosen = id === value
        return (
          <Pressable
            key={id}
            role="button"
            {...chosenState(isChosen)}
            onPress={() => {
              // Only a real change is felt, but onChange runs on each press, so the handler must
              // bear being given the id that is already chosen.
              if (!isChosen) haptic.toggle()
              onChange(id)
            }}
            style={[
              styles.method,
              {
                borderColor: isChosen ? c.accent : c.rule,
                backgroundColor: isChosen ? c.accentSoft : c.card,
              },
            ]}
          >
            <Text bold size={14} align="center" numberOfLines={1} tone={isChosen ? c.accentFg : c.inkSoft}>
              {label}
            </Text>
          </Pressable>
        )
      })}
      {children}
    </View>
  )
}

/**
 * The child has to be a plain string, because it also serves as the spoken label.
 */
type QuickButtonProps = { children: string; onPress: () => void }

/** An amount in whole notes. */
export function QuickButton({ children, onPress }: QuickButtonProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={children}
      onPress={onPress}
      style={({ pressed }) => [
        styles.quick,
        { borderColor: c.paid, backgroundColor: pressed ? c.paidSoft : c.card },
      ]}
    >
      <FittedNum bold size={17} tone={c.paid} align="center">
        {children}
      </FittedNum>
    </Pressable>
  )
}

/**
 * onTakeBack gets the very object from tenders. usePayment finds the part to drop by identity, so
 * handing on a copy would remove nothing.
 */
type AddedTendersProps = {
  tenders: readonly Tender[]
  methods: readonly PaymentMethod[]
  decimals: number
  symbol: string
  onTakeBack: (tender: Tender) => void
}

/** The parts of the payment that were split off, each of which can be taken back. */
export function AddedTenders({ tenders, methods, decimals, symbol, onTakeBack }: AddedTendersProps) {
  const { c } = useTheme()
  const labels = new Map(methods.map(({ id, label }) => [id, label]))
  // Gives a bare array without a View around it, so that the chips become direct items of the
  // parent's row and take its gap and wrapping.
  return tenders.map((tender, at) => {
    const { method, amount } = tender
    const paid = `${labels.get(method)} ${formatMoneyWithSymbol(amount, decimals, symbol)}`
    return (
      <Pressable
        // biome-ignore lint/suspicious/noArrayIndexKey: a method may have several parts
        key={`${method} ${at}`}
        role="button"
        aria-label={`أزل ${paid}`}
        onPress={() => onTakeBack(tender)}
        style={({ pressed }) => [styles.added, { backgroundColor: c.paidSoft }, pressed && styles.pressed]}
      >
        <Text bold size={13} tone={c.paid}>
          {paid}
        </Text>
        <LineIcon name="close" size={14} color={c.paid} />
      </Pressable>
    )
  })
}

/**
 * A basis of 30% puts three methods on a line. At a width of 400 each starts at 120, three with
 * two gaps take 372, and a fourth would need 498, so it wraps. The three then grow to about 129,
 * while a method alone on the last line stops at 130 instead of filling it.
 */
const styles = StyleSheet.create({
  methods: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  method: {
    flexBasis: '30%',
    flexGrow: 1,
    maxWidth: '32.5%',
    minHeight: TOUCH_TARGET,
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderWidth: 1.5,
    borderRadius: 12,
  },
  quick: {
    flex: 1,
    height: 50,
    justifyContent: 'center',
    paddingHorizontal: 4,
    borderWidth: 1,
    borderRadius: 12,
  },
  added: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 12,
    borderRadius: 12,
  },
  pressed: { opacity: 0.6 },
})
