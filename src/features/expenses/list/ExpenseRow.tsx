/*
 * Shows one expense as a card: a pressable row with title, facts and amount, and below it a bar
 * with its nature, attachments, voucher and deletion. The row keeps no state; it derives
 * everything from the expense and the settings, and passes each action up to the list. What
 * changes the expense depends on writes, while the attachments and voucher buttons are shown to
 * readers as well.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { EXPENSE_NATURE_LABEL, expenseNature } from '@/core/money/chart'
import { paidByLabel } from '@/core/money/paymentMethods'
import { docRef } from '@/core/records/attachment'
import { formatMoney } from '@/core/values/money'
import { AttachmentsButton } from '@/features/attachments/AttachmentsButton'
import { useSettings } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { chosenState } from '@/ui/controls/chosenState'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { RecordRow } from '@/ui/rows/RecordRow'
import { Day } from '@/ui/text/Day'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { type ExpenseRowActions, expenseActions, expenseTitle, openPayoutVoucher } from './expenseActions'

/**
 * The actions type brings the expense, its names and the callbacks, so that one object can serve
 * the row, its actions and the nature pill.
 */
type ExpenseRowProps = ExpenseRowActions & {
  decimals: number
  /** It records a run of a recurring expense. */
  recurring: boolean
}

/**
 * Everything except decimals and recurring stays together in row, which is handed whole to
 * expenseActions and NaturePill. A new action added to ExpenseRowActions reaches both without a
 * change here.
 */
export function ExpenseRow({ decimals, recurring, ...row }: ExpenseRowProps) {
  const { c } = useTheme()
  const settings = useSettings()
  const { expense, supplier, category, writes, onOpen, onRemove } = row
  const title = expenseTitle(expense)
  // Missing facts are dropped before joining, so an expense without a category reads as payment
  // and supplier with a single dot between them.
  const facts = [paidByLabel(expense, settings), category, supplier].filter(Boolean)
  // Without writes the row has no onPress and the bar has no delete button. The automatic mark is
  // shown only beside the recurring one, so autoPosted alone shows nothing.
  return (
    <Card role="group" aria-label={title} style={styles.card}>
      <RecordRow
        id={expense.id}
        record={expenseActions(row)}
        background={c.card}
        onPress={writes ? onOpen : undefined}
        accessibilityLabel={`${title}، تعديل`}
        style={styles.row}
      >
        <View style={styles.words}>
          <View style={styles.title}>
            <Text bold numberOfLines={1} style={styles.shrinks}>
              {title}
            </Text>
            {recurring && <Chip tone="accent">دوري</Chip>}
            {recurring && expense.autoPosted && <Chip>تلقائي</Chip>}
          </View>
          <Muted size={12}>
            <Day of={expense.date} size={12} tone={c.muted} />
            {` · ${facts.join(' · ')}`}
          </Muted>
        </View>
        <Num bold size={17} tone={c.debt}>
          {formatMoney(expense.amount, decimals)}
        </Num>
      </RecordRow>
      <View style={styles.bar}>
        <NaturePill {...row} />
        <View style={styles.words} />
        <AttachmentsButton recordRef={docRef('expense', expense.id)} />
        <IconButton label="إيصال صرف" onPress={() => openPayoutVoucher(expense.id)}>
          <FlatIcon name="bill-list" size={18} color={c.inkSoft} />
        </IconButton>
        {writes && (
          <IconButton label="حذف المصروف" onPress={onRemove}>
            <FlatIcon name="trash-bin-trash" size={18} color={c.inkSoft} />
          </IconButton>
        )}
      </View>
    </Card>
  )
}

/** A tap turns a cost into goods for sale and back. A payment on a supplier's account is neither. */
function NaturePill({ expense, writes, onToggleStock }: ExpenseRowActions) {
  const { c } = useTheme()
  // Worked out from the expense on each render rather than kept here, so the pill turns only when
  // the changed expense comes back from the list.
  const nature = expenseNature(expense)
  const isGoods = nature === 'goods'
  // Built once and used in both cases below, so the pill looks the same whether or not it can be
  // tapped.
  const pill = (
    <View style={[styles.pill, { backgroundColor: isGoods ? c.accentSoft : c.paperAlt }]}>
      <Text bold size={12} tone={isGoods ? c.accentFg : c.inkSoft}>
        {EXPENSE_NATURE_LABEL[nature]}
      </Text>
    </View>
  )
  // A reader, or a payment that settles a supplier's account, gets a plain view. It has the same
  // minimum size as the pressable one, so the bar keeps its layout.
  if (!writes || nature === 'settles-supplier') return <View style={styles.pillTarget}>{pill}</View>
  // Goods count as the chosen state, and the press only reports the wish to toggle; the list's
  // onToggleStock does the change.
  return (
    <Pressable
      role="button"
      {...chosenState(isGoods)}
      onPress={onToggleStock}
      style={({ pressed }) => [styles.pillTarget, pressed && styles.pressed]}
    >
      {pill}
    </Pressable>
  )
}

/**
 * The pill itself is smaller than a finger needs, so pillTarget around it sets the minimum touch
 * size. In the title, shrinks lets a long text give way to the chips beside it.
 */
const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 14, paddingTop: 12 },
  words: { flex: 1 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrinks: { flexShrink: 1 },
  bar: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 14, paddingVertical: 4 },
  pillTarget: { minWidth: TOUCH_TARGET, minHeight: TOUCH_TARGET, justifyContent: 'center' },
  pill: { borderRadius: 14, paddingHorizontal: 12, paddingVertical: 4 },
  pressed: { opacity: 0.6 },
})
