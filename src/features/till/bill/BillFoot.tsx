/** What stands under the lines of the bill: its totals, and what can be done with it as a whole. */
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { pieceCount } from '@/core/food/cartItems'
import type { DocumentTotals } from '@/core/sales/totals'
import type { TillCart } from '@/core/till/cart'
import { counted, NOUNS } from '@/core/values/counted'
import { formatMoney } from '@/core/values/money'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Money } from '@/ui/text/Money'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type BillTotalsProps = {
  /**
   * Read only for the number of pieces and the kind of discount; the amounts come from `totals`.
   * Both must describe the same state of the bill, or the count and the sums will disagree.
   */
  cart: TillCart
  totals: DocumentTotals
  decimals: number
  symbol: string
  /** In percent. */
  taxRate: number
}

/**
 * Adds nothing up itself. The rows run from the subtotal through discount and tax to the total,
 * and the two in the middle are left out when their amount is zero.
 */
export function BillTotals({ cart, totals, decimals, symbol, taxRate }: BillTotalsProps) {
  const { c } = useTheme()
  const { subtotal, discountAmount, taxAmount, total } = totals
  // `value` is shown only for a discount in percent, where 10 gives a label ending in `10%`. Any
  // other discount is told by its amount alone. The minus sign is put in front as text, so
  // `discountAmount` is expected to be positive.
  const { mode, value } = cart.discount
  return (
    <View style={styles.totals}>
      <Row
        label={`المجموع · ${counted(pieceCount(cart.lines), NOUNS.piece)}`}
        figure={formatMoney(subtotal, decimals)}
      />
      {discountAmount !== 0 && (
        <Row
          label={mode === 'percent' ? `الخصم ${value}%` : 'الخصم'}
          figure={`- ${formatMoney(discountAmount, decimals)}`}
          tone={c.paid}
        />
      )}
      {taxAmount !== 0 && <Row label={`الضريبة ${taxRate}%`} figure={formatMoney(taxAmount, decimals)} />}
      <View style={styles.line}>
        <Text bold size={16} grow>
          الإجمالي
        </Text>
        <Money value={total} decimals={decimals} symbol={symbol} size={24} />
      </View>
    </View>
  )
}

/**
 * Takes the figure as finished text, because the discount needs a minus before it. Without a tone
 * the label is muted, while the figure is left to the default of `Num`.
 */
function Row({ label, figure, tone }: { label: string; figure: string; tone?: string }) {
  const { c } = useTheme()
  return (
    <View style={styles.line}>
      <Muted grow tone={tone ?? c.muted}>
        {label}
      </Muted>
      <Num size={14} tone={tone}>
        {figure}
      </Num>
    </View>
  )
}

/**
 * The caller decides what is possible. The bill allows holding when it has lines, a discount when
 * the seller may also give one, and clearing even for a customer without goods.
 */
type BillActionsProps = {
  canHold: boolean
  canDiscount: boolean
  canClear: boolean
  onHold: () => void
  onDiscount: () => void
  onClear: () => void
}

/**
 * The three buttons are drawn in any case and only disabled when they do not apply, so they keep
 * their places as the bill fills and empties.
 */
export function BillActions(props: BillActionsProps) {
  const { canHold, canDiscount, canClear, onHold, onDiscount, onClear } = props
  const { c } = useTheme()
  return (
    <View style={styles.actions}>
      <Action
        label="علّق"
        icon={<LineIcon name="pause" color={c.inkSoft} />}
        disabled={!canHold}
        onPress={onHold}
      />
      <Action
        label="خصم"
        icon={<LineIcon name="percent" color={c.inkSoft} />}
        disabled={!canDiscount}
        onPress={onDiscount}
      />
      <Action
        label="إلغاء"
        icon={<FlatIcon name="trash-bin-trash" size={18} color={c.debt} />}
        tone={c.debt}
        disabled={!canClear}
        onPress={onClear}
      />
    </View>
  )
}

/**
 * `tone` colours the label only. The icon arrives with its colour already set, so a caller who
 * changes one must change the other, as the button that clears the bill does.
 */
type ActionProps = { label: string; icon: ReactNode; tone?: string; disabled: boolean; onPress: () => void }

/**
 * `disabled` is used twice: `Pressable` stops the press and tells assistive technology, and the
 * style dims the button. The dimming stands last in the list, so its opacity would win over that
 * of a press.
 */
function Action({ label, icon, tone, disabled, onPress }: ActionProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.action,
        { backgroundColor: c.paperAlt },
        pressed && styles.pressed,
        disabled && styles.dimmed,
      ]}
    >
      {icon}
      <Text bold size={14} tone={tone ?? c.inkSoft}>
        {label}
      </Text>
    </Pressable>
  )
}

/**
 * `flex: 1` on each action gives the three an equal share of the width. The lines align on the
 * baseline because the total is set larger than its label.
 */
const styles = StyleSheet.create({
  totals: { gap: 2 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 8 },
  actions: { flexDirection: 'row', gap: 8 },
  action: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: TOUCH_TARGET,
    borderRadius: 12,
  },
  pressed: { opacity: 0.7 },
  dimmed: { opacity: 0.4 },
})
