/*
 * Draws the fixed lower part of the payment sheet: a refusal, a warning, the customer with his
 * credit, the print switch, the change and the button that ends the sale. It holds no state of its
 * own; what it shows comes in through props, and presses go back through onCustomer, onPrints and
 * onFinish. One settlement drives both the customer button and the change box, so the two agree on
 * whether something is still owed.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { WALK_IN } from '@/core/sales/invoice'
import type { TillSettlement } from '@/core/till/settlement'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { Button } from '@/ui/controls/Button'
import { SwitchMark } from '@/ui/controls/SwitchMark'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { haptic } from '@/ui/motion/haptic'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type ChangeBoxProps = { settlement: TillSettlement; decimals: number; symbol: string }

/**
 * The settlement, decimals and symbol are passed on to the change box as they came. A warning only
 * informs: nothing here ties the finish button to it, while isBusy is handed to that button.
 */
type PayFootProps = ChangeBoxProps & {
  /** Why the sale was not saved. */
  error: string | undefined
  /** What he has with the business. */
  credit: MoneyAmount
  /** What of it pays for this. */
  fromCredit: MoneyAmount
  /** What speaks against leaving the rest on his account, or against the way he pays. */
  warning: string
  /**
   * Undefined or empty means that nobody is chosen. The button then reads as a walk-in sale, or
   * asks for a customer once something is owed.
   */
  customerName: string | undefined
  onCustomer: () => void
  prints: boolean
  onPrints: (prints: boolean) => void
  isBusy: boolean
  onFinish: () => void
}

/** Stands under the thumb: what the customer gets back, and the end of the sale. */
export function PayFoot(props: PayFootProps) {
  const { settlement, decimals, symbol, error, warning, customerName, onCustomer, prints, onPrints } = props
  const { c } = useTheme()
  // Credit has already been taken off the remainder: a bill of 12_350 with 5_000 from credit and
  // nothing handed over leaves 7_350 here.
  const isOwed = settlement.remaining > 0
  // A name settles the tone first, so the button warns of a debt only while there is no one to
  // carry it.
  const customerTone = (customerName && c.accentFg) || (isOwed ? c.warn : c.inkSoft)
  // Beside his name: a line of its own would move the keys under the thumb that types.
  const [word, amount] = props.fromCredit > 0 ? ['من رصيده', props.fromCredit] : ['رصيده', props.credit]
  // Shows the part being spent if there is one, otherwise all that he has: 20_000 of credit on a
  // bill of 12_350 shows 12.35, but shows 20 when cash covers the bill. Without credit this is
  // false and not 0, because React Native cannot render a bare number outside a Text.
  const credit = amount > 0 && `${word} ${formatMoney(amount, decimals)}`
  // The switch moves when the caller passes the new value back in prints; nothing is remembered
  // here.
  const flip = () => {
    haptic.toggle()
    onPrints(!prints)
  }
  return (
    <View style={[styles.foot, { borderColor: c.rule }]}>
      <RefusalNote text={error} />
      {warning !== '' && (
        <Text role="status" bold size={13} tone={c.warn}>
          {warning}
        </Text>
      )}
      <View style={styles.row}>
        <Pressable
          role="button"
          aria-label={
            customerName ? `الزبون ${[customerName, credit].filter(Boolean).join('، ')}` : 'اختر زبونًا'
          }
          onPress={onCustomer}
          style={({ pressed }) => [
            styles.customer,
            { backgroundColor: c.paperAlt },
            pressed && styles.pressed,
          ]}
        >
          <FlatIcon name="user-rounded" size={18} color={customerTone} />
          <Text bold size={13} numberOfLines={1} tone={customerTone} grow>
            {customerName || (isOwed ? 'اختر زبونًا' : WALK_IN)}
          </Text>
          {credit && (
            <Text bold size={13} tone={c.paid}>
              {credit}
            </Text>
          )}
        </Pressable>
        <Pressable
          role="switch"
          aria-label="اطبع الإيصال"
          aria-checked={prints}
          onPress={flip}
          style={styles.print}
        >
          <LineIcon name="printer" size={20} color={c.inkSoft} />
          <SwitchMark on={prints} />
        </Pressable>
      </View>
      <View style={styles.row}>
        <ChangeBox settlement={settlement} decimals={decimals} symbol={symbol} />
        <Button
          busy={props.isBusy}
          icon={<LineIcon name="check" size={22} stroke={2.6} color={c.accentInk} />}
          onPress={props.onFinish}
          style={styles.finish}
        >
          أتمّ البيع
        </Button>
      </View>
    </View>
  )
}

/**
 * One box serves both cases, and a remainder goes before change. For 12_350, a payment of 6_000
 * shows 6_350 as owed, and one of 20_000 shows 7_650 as change. An exact payment shows a muted
 * zero.
 */
function ChangeBox({ settlement: { change, remaining }, decimals, symbol }: ChangeBoxProps) {
  const { c } = useTheme()
  const owes = remaining > 0
  const tone = (owes && c.warn) || (change > 0 && c.paid) || c.muted
  return (
    <View role="status" style={styles.change}>
      <Muted size={12} numberOfLines={1}>
        {`${owes ? 'يبقى على الحساب' : 'الباقي للزبون'} (${symbol})`}
      </Muted>
      <FittedNum bold size={24} tone={tone}>
        {formatMoney(owes ? remaining : change, decimals)}
      </FittedNum>
    </View>
  )
}

/**
 * The foot's negative margin undoes the sheet's padding of 12, so its top line runs from edge to
 * edge, and its own padding brings the content back in line.
 */
const styles = StyleSheet.create({
  foot: {
    gap: 6,
    marginHorizontal: -12,
    paddingHorizontal: 12,
    paddingTop: 6,
    paddingBottom: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  customer: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 12,
    borderRadius: 12,
  },
  print: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: TOUCH_TARGET },
  pressed: { opacity: 0.6 },
  change: { flex: 2, minWidth: 0 },
  finish: { flex: 3, minHeight: 58, borderRadius: 16 },
})
