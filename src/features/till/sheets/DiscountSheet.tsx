/*
 * Sets, changes or removes the discount on a whole bill. The sheet hands everything but its
 * visibility to a form, which starts from the current discount and then holds the mode and the
 * typed text itself. From these two each render derives a capped value, and from that the preview
 * of what is taken off. Both buttons send a discount down the same path to onApply, whose answer
 * decides whether the sheet closes.
 */
import { type PropsWithChildren, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type Discount, NO_DISCOUNT } from '@/core/sales/invoice'
import { discountFor } from '@/core/sales/totals'
import { formatMoney, type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Keypad } from '@/ui/keypad/Keypad'
import { useKeypadValue } from '@/ui/keypad/useKeypadValue'
import { ExpenseSheet, sheetStyles } from '@/ui/sheets/ExpenseSheet'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Display } from './Display'

type DiscountFormProps = {
  /** The discount that the bill has now. */
  current: Discount
  subtotal: MoneyAmount
  decimals: number
  symbol: string
  /** Answers false when a manager was asked for his consent and did not give it: the sheet then stays. */
  onApply: (discount: Discount) => Promise<boolean>
  onClose: () => void
}

type DiscountSheetProps = PropsWithChildren<DiscountFormProps & { visible: boolean; round: number }>

/** A discount on the whole bill. */
export function DiscountSheet({ visible, round, children, ...form }: DiscountSheetProps) {
  // The round is the form's key: a new number mounts a fresh form, which drops what was typed and
  // starts again from the current discount.
  return (
    <ExpenseSheet visible={visible} onClose={form.onClose} title="خصم على الفاتورة">
      <DiscountForm key={round} {...form} />
      {children}
    </ExpenseSheet>
  )
}

/**
 * Turns a stored discount back into keypad text. Zero becomes empty text, for which the display
 * shows its own 0.
 */
function typedOf({ mode, value }: Discount, decimals: number): string {
  if (!value) return ''
  return mode === 'percent' ? String(value) : toDecimalString(value, decimals)
}

function DiscountForm({ current, subtotal, decimals, symbol, onApply, onClose }: DiscountFormProps) {
  const { c } = useTheme()
  // Changing the mode leaves the typed text alone, so the same digits are read anew: 5 turns from
  // an amount into 5 percent.
  const [mode, setMode] = useState(current.mode)
  const typed = useKeypadValue(typedOf(current, decimals))
  const { isBusy, run } = useOneAtATime()

  const isPercent = mode === 'percent'
  // Caps the discount at 100 percent or at the whole subtotal, so it cannot exceed the bill. With
  // three decimals and a subtotal of 10,000, typing 15 means 15,000 and is cut to 10,000; typing
  // 150 percent is cut to 100. The display goes on showing the digits as typed.
  const value = isPercent
    ? Math.min(parseQty(typed.value), 100)
    : Math.min(parseMoney(typed.value, decimals), subtotal)
  const taken = discountFor(subtotal, { mode, value }, decimals)

  const apply = (discount: Discount) =>
    run(async () => {
      // Without consent the form stays mounted with its text, so the cashier can lower the figure
      // and try again.
      if (await onApply(discount)) onClose()
    })

  return (
    <>
      <Segmented
        options={[
          { value: 'amount', label: `مبلغ (${symbol})` },
          { value: 'percent', label: 'نسبة %' },
        ]}
        value={mode}
        onChange={setMode}
      />
      <Display value={typed.value || '0'} suffix={isPercent ? '%' : undefined} />
      <Text size={13} tone={c.inkSoft}>
        {`يُخصم ${formatMoney(taken, decimals)} ${symbol} من ${formatMoney(subtotal, decimals)}`}
      </Text>
      <Keypad onPress={typed.press} />
      <View style={sheetStyles.buttons}>
        <Button
          variant="secondary"
          disabled={isBusy}
          onPress={() => apply(NO_DISCOUNT)}
          style={styles.button}
        >
          بدون خصم
        </Button>
        <Button
          busy={isBusy}
          icon={<LineIcon name="check" color={c.accentInk} />}
          onPress={() => apply({ mode, value })}
          style={styles.button}
        >
          طبّق
        </Button>
      </View>
    </>
  )
}

const styles = StyleSheet.create({ button: { flex: 1, minHeight: 52 } })
