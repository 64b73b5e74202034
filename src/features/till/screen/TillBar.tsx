/** On a phone, under the thumb: the line that was added last, what the sale comes to, and the payment. */
import { Pressable, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { lineAmount, pieceCount } from '@/core/food/cartItems'
import type { CartLine } from '@/core/till/cart'
import { counted, NOUNS } from '@/core/values/counted'
import { formatMoney } from '@/core/values/money'
import { PayButton } from '@/features/till/bill/PayButton'
import { QtyAtPrice } from '@/features/till/bill/QtyAtPrice'
import { usePosCart } from '@/store/till/carts'
import { useSetting } from '@/store/views/settings'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useStandsAtFoot } from '@/ui/page/foot'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { LastSaleCard, useLastSale } from './LastSaleCard'
import { pay, payLabelOf } from './orders'
import { change, standingNotice, useTill, useTillState } from './till'
import { useCartTotals } from './totals'

/**
 * The customer, the latest line and the cart button all lead to the same place: openBill sets
 * showsBill in the till state, and TillScreen answers by opening the bill over the products.
 * Paying starts from here without opening it, but only when there are lines and the total is above
 * zero.
 */
export function TillBar() {
  const { till, approvals } = useTill()
  const { c } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const [cart] = usePosCart()
  const { lines } = cart
  const { total } = useCartTotals()
  const decimals = useSetting('decimals')
  const flash = useTillState((state) => state.flash)
  const last = useLastSale()
  // The flashed line may stand anywhere on the bill, so it goes before the last one. With lines A
  // and B and a flash on A, A is shown; once the flash is gone, or its line was removed, B is. An
  // empty bill gives undefined, and the row is left out.
  const latest = lines.find(({ key }) => key === flash?.key) ?? lines.at(-1)
  // The notice is replaced in the same change that opens the bill, by whatever standingNotice
  // gives for this till.
  const openBill = () => change(till, { showsBill: true, notice: standingNotice(till) })

  // useStandsAtFoot is a hook although it is called among the props, so no early return may be put
  // above this one. The safe area at the foot is added to the bar's own padding of 10, which keeps
  // the buttons clear of it.
  return (
    <View
      onLayout={useStandsAtFoot()}
      style={[styles.bar, { backgroundColor: c.card, borderColor: c.rule, paddingBottom: bottom + 10 }]}
    >
      {last && <LastSaleCard last={last} />}
      {cart.customerName && <CustomerLine name={cart.customerName} onPress={openBill} />}
      {latest && (
        <LatestLine line={latest} isNew={latest.key === flash?.key} decimals={decimals} onPress={openBill} />
      )}
      <View style={styles.buttons}>
        <BillButton pieces={pieceCount(lines)} onPress={openBill} />
        <PayButton
          label={payLabelOf(cart)}
          total={formatMoney(total, decimals)}
          disabled={lines.length === 0 || total <= 0}
          onPress={() => void pay(till, approvals)}
          style={styles.pay}
        />
      </View>
    </View>
  )
}

/** Whose credit would pay, and who would owe the rest. */
function CustomerLine({ name, onPress }: { name: string; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={`الفاتورة، الزبون ${name}`}
      onPress={onPress}
      style={styles.customer}
    >
      <FlatIcon name="user-rounded" size={18} color={c.accentFg} />
      <Text bold grow tone={c.accentFg} numberOfLines={1}>
        {name}
      </Text>
    </Pressable>
  )
}

/**
 * isNew holds only while the till's flash names this line. It changes nothing but the background,
 * which then takes the colour of paid amounts.
 */
type LatestLineProps = { line: CartLine; isNew: boolean; decimals: number; onPress: () => void }

/** So that the cashier sees what a scan has added without opening the bill. */
function LatestLine({ line, isNew, decimals, onPress }: LatestLineProps) {
  const { c } = useTheme()
  const { name } = line
  // The label names the bill before the goods, because a press opens the whole bill and not this
  // line.
  return (
    <Pressable
      role="button"
      aria-label={`الفاتورة، آخرها ${name}`}
      onPress={onPress}
      style={[styles.latest, { backgroundColor: isNew ? c.paidSoft : c.cardAlt }]}
    >
      <Text bold grow numberOfLines={1}>
        {name}
      </Text>
      <QtyAtPrice line={line} decimals={decimals} size={13} />
      <Num bold>{formatMoney(lineAmount(line, decimals), decimals)}</Num>
    </Pressable>
  )
}

/**
 * Takes the count of pieces, which need not be the number of lines. It is drawn for an empty bill
 * too, since held sales are reached from there.
 */
function BillButton({ pieces, onPress }: { pieces: number; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={`الفاتورة، ${counted(pieces, NOUNS.piece)}`}
      onPress={onPress}
      style={({ pressed }) => [
        styles.open,
        { backgroundColor: c.paperAlt, borderColor: c.rule },
        pressed && styles.pressed,
      ]}
    >
      <FlatIcon name="cart-large-2" size={24} color={c.ink} />
      <Num bold size={17}>
        {pieces}
      </Num>
      <LineIcon name="up" size={14} color={c.muted} />
    </Pressable>
  )
}

/**
 * The cart button sets no height: items of a row stretch by default, so it becomes as tall as the
 * payment button beside it. That one takes all the width the cart button leaves.
 */
const styles = StyleSheet.create({
  bar: { gap: 8, paddingHorizontal: 12, paddingTop: 8, borderTopWidth: StyleSheet.hairlineWidth },
  latest: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 12,
    borderRadius: 12,
  },
  customer: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 12,
  },
  buttons: { flexDirection: 'row', gap: 8 },
  open: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    borderRadius: 16,
    borderWidth: StyleSheet.hairlineWidth,
  },
  pay: { flex: 1 },
  pressed: { opacity: 0.7 },
})
