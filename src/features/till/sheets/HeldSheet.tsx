/*
 * Lists the sales that were set aside, to be taken up again or deleted. The rows come from the
 * list passed in, and nothing is removed here: recalling and dropping only report an id to the
 * caller. Deleting takes two taps, and the list holds which row has had its first. With no held
 * sales a short explanation takes the place of the list.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { cartItems, pieceCount } from '@/core/food/cartItems'
import { WALK_IN } from '@/core/sales/invoice'
import { computeTotals } from '@/core/sales/totals'
import type { HeldSale } from '@/core/till/storedCart'
import { counted, NOUNS } from '@/core/values/counted'
import { clockOf } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { ListSheet } from './ListSheet'

type HeldListProps = {
  /** The oldest first. */
  held: readonly HeldSale[]
  decimals: number
  /** In percent. */
  taxRate: number
  onRecall: (id: string) => void
  onDrop: (id: string) => void
}

type HeldSheetProps = HeldListProps & { visible: boolean; round: number; onClose: () => void }

/** The sales that were set aside on this device. */
export function HeldSheet({ visible, round, onClose, ...list }: HeldSheetProps) {
  // A new round remounts the list, so a row left armed when the sheet was last used is not still
  // one tap from deletion.
  return (
    <ListSheet
      visible={visible}
      title="الفواتير المعلّقة"
      description="محفوظة على هذا الجهاز. الاسترجاع يعلّق ما على الشاشة مكانها، فلا يضيع شيء."
      onClose={onClose}
    >
      {list.held.length > 0 ? <HeldList key={round} {...list} /> : <NoneHeld />}
    </ListSheet>
  )
}

function NoneHeld() {
  const { c } = useTheme()
  return (
    <View style={styles.nothing}>
      <LineIcon name="pause" size={32} color={c.muted} />
      <Muted align="center">لا فواتير معلّقة. «علّق» يضع الفاتورة جانبًا لتخدم الزبون التالي.</Muted>
    </View>
  )
}

function HeldList({ held, onDrop, ...row }: HeldListProps) {
  // One id serves the whole list, so arming a row disarms the one armed before it, and at most one
  // row shows the confirming button. Undefined means that none is armed.
  const [armedId, setArmedId] = useState<string>()
  // Reports the deletion first, then disarms, so that no id of a dropped sale is kept.
  const drop = (id: string) => {
    onDrop(id)
    setArmedId(undefined)
  }
  // Copies before reversing, because reverse works in place and the list belongs to the caller.
  // Sales held as first, second are shown as second, first. The place counts in the shown order,
  // so it is the top row that goes without a dividing line.
  return [...held]
    .reverse()
    .map((sale, place) => (
      <HeldRow
        key={sale.id}
        {...row}
        sale={sale}
        divided={place > 0}
        isArmed={sale.id === armedId}
        onArm={() => setArmedId(sale.id)}
        onDrop={() => drop(sale.id)}
      />
    ))
}

type HeldRowProps = Pick<HeldListProps, 'decimals' | 'taxRate' | 'onRecall'> & {
  sale: HeldSale
  /**
   * Draws a line above the row, to part it from the one before.
   */
  divided: boolean
  /** The next tap on its delete button deletes it. */
  isArmed: boolean
  onArm: () => void
  onDrop: () => void
}

function HeldRow(props: HeldRowProps) {
  const { sale, decimals, taxRate, divided, isArmed, onRecall, onArm, onDrop } = props
  const { lines, discount, heldAt } = sale
  const { c } = useTheme()
  // The total is not read from the held sale but computed from its lines and discount with the tax
  // rate passed in, so a row follows the present rate.
  const { total } = computeTotals(cartItems(lines), discount, decimals, taxRate)
  // Recalling and deleting are neighbours in the row, not one inside the other, so a tap on the
  // bin does not recall the sale as well. The armed button stands where the bin was.
  return (
    <View
      style={[styles.row, divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft }]}
    >
      <Pressable
        role="button"
        onPress={() => onRecall(sale.id)}
        style={({ pressed }) => [styles.sale, pressed && styles.pressed]}
      >
        <Num size={13} tone={c.muted}>
          {clockOf(heldAt)}
        </Num>
        <View style={styles.words}>
          <Text bold numberOfLines={1}>
            {sale.customerName || WALK_IN}
          </Text>
          <Muted size={12} numberOfLines={1}>
            {`${counted(pieceCount(lines), NOUNS.piece)} · ${lines[0]?.name}${lines.length > 1 ? '…' : ''}`}
          </Muted>
        </View>
        <Num bold>{formatMoney(total, decimals)}</Num>
      </Pressable>
      {isArmed ? (
        <Pressable role="button" onPress={onDrop} style={[styles.delete, { backgroundColor: c.debt }]}>
          <Text bold size={13} tone={c.debtInk}>
            احذفها
          </Text>
        </Pressable>
      ) : (
        <Pressable role="button" aria-label="حذف الفاتورة المعلّقة" onPress={onArm} style={styles.delete}>
          <FlatIcon name="trash-bin-trash" size={20} color={c.muted} />
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  nothing: { alignItems: 'center', gap: 8, paddingVertical: 32 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  sale: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 60, paddingVertical: 8 },
  pressed: { opacity: 0.6 },
  words: { flex: 1 },
  delete: {
    minWidth: TOUCH_TARGET,
    minHeight: TOUCH_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 10,
    borderRadius: 10,
  },
})
