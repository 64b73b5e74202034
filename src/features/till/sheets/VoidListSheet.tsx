/*
 * Shows today's sales so that one can be picked for voiding. The entries arrive ready to show, and
 * the sheet keeps no state: a tap passes the id of the sale to onPick, and what happens next is
 * decided there. Sales that are already done stay in the list but cannot be picked.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { WALK_IN } from '@/core/sales/invoice'
import type { MoneyAmount } from '@/core/values/money'
import { Money } from '@/ui/text/Money'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ListSheet } from './ListSheet'

/** One of today's sales. */
export type VoidListEntry = {
  readonly id: RecordId
  /** When it was made, as its row says it. */
  readonly at: string
  readonly number: string
  /**
   * Where this is missing or empty, the row shows WALK_IN.
   */
  readonly customerName?: string
  readonly total: MoneyAmount
  /** It was voided, or all of it was brought back. */
  readonly done: boolean
}

type VoidListSheetProps = {
  visible: boolean
  /**
   * Shown in the order given, without sorting. An empty list shows a sentence instead of rows.
   */
  sales: readonly VoidListEntry[]
  decimals: number
  symbol: string
  /**
   * Gets the id alone. The sheet does not close itself after a pick, so the caller must hide it or
   * put the next step in its place.
   */
  onPick: (id: RecordId) => void
  onClose: () => void
}

/** Chooses which of the cashier's sales to void. */
export function VoidListSheet({ visible, sales, decimals, symbol, onPick, onClose }: VoidListSheetProps) {
  const { c } = useTheme()
  // A done sale keeps its row, so the cashier can see why it is not on offer. The row is disabled,
  // which keeps its id from reaching onPick, and the dimming and the note only make that visible.
  return (
    <ListSheet
      visible={visible}
      listHeight={440}
      title="إلغاء بيع"
      description="ترجع الأصناف إلى المخزون ويُردّ ما دُفع بنفس طريقة الدفع. البيع الأصلي يبقى في الدفتر كما هو."
      onClose={onClose}
    >
      {sales.length === 0 && (
        <Muted align="center" style={styles.nothing}>
          لا مبيعات لك اليوم يمكن إلغاؤها.
        </Muted>
      )}
      {sales.map(({ id, at, number, customerName, total, done }, place) => (
        <Pressable
          key={id}
          role="button"
          disabled={done}
          onPress={() => onPick(id)}
          style={({ pressed }) => [
            styles.row,
            place > 0 && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft },
            pressed && { backgroundColor: c.paperAlt },
            done && styles.dimmed,
          ]}
        >
          <Num size={13} tone={c.muted}>
            {at}
          </Num>
          <View style={styles.words}>
            <Text numberOfLines={1}>
              <Num bold>{number}</Num>
              {` · ${customerName || WALK_IN}`}
            </Text>
            {done && <Muted size={12}>أُلغي أو أُرجع بالكامل</Muted>}
          </View>
          <Money value={total} decimals={decimals} symbol={symbol} />
        </Pressable>
      ))}
    </ListSheet>
  )
}

const styles = StyleSheet.create({
  nothing: { paddingVertical: 24 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56, paddingVertical: 8 },
  words: { flex: 1 },
  dimmed: { opacity: 0.5 },
})
