/*
 * Draws one payroll entry as a row: its kind and memo, then the day and the means of payment, and
 * at the end the net sum. Where something was deducted, the second line also says how much and out
 * of what amount. Deletion is offered in the row's menu, as its trailing action and as a visible
 * button, and all three end in the same `onDelete`. The row deletes nothing itself; the page
 * passes a callback that asks first.
 */
import { StyleSheet, View } from 'react-native'

import { paidByLabel } from '@/core/money/paymentMethods'
import { PAYROLL_KIND_LABEL, type PayrollEntry } from '@/core/staff/payroll'
import { formatMoney } from '@/core/values/money'
import { useSettings } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { RecordRow } from '@/ui/rows/RecordRow'
import { deleteAction } from '@/ui/rows/rowActions'
import { Day } from '@/ui/text/Day'
import { useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** One salary or advance of the employee's history. */
export function PayrollRow({ entry, onDelete }: { entry: PayrollEntry; onDelete: () => void }) {
  const { c } = useTheme()
  const settings = useSettings()
  // `net` is what the row and its spoken label show, and `amount` is the sum before deduction.
  // With an amount of 1000 and 200 deducted, the small line reads 200 out of 1000; with 0 deducted
  // that part is left out.
  const { id, kind, memo, date, amount, deducted, net, methodId, bankAccountId } = entry
  // The net sum is written through the money column's own writer, while the figures inside the
  // sentence and the spoken label use plain `formatMoney`. Both take the same decimals.
  const write = useMoneyFigure(settings.decimals)
  const label = PAYROLL_KIND_LABEL[kind]
  // One list serves the menu and the trailing action, so the two cannot come to offer different
  // things.
  const deletion = [deleteAction(onDelete)]
  // Sets an amount inside the muted line as a figure, in that line's own size and tone.
  const figure = (written: string) => (
    <Num size={12} tone={c.muted}>
      {written}
    </Num>
  )
  return (
    <View role="group" aria-label={`${label} ${formatMoney(net, settings.decimals)}`}>
      <RecordRow
        id={id}
        record={{ title: label, menu: deletion, trailing: deletion }}
        style={[styles.row, { borderColor: c.ruleSoft }]}
      >
        <View style={styles.words}>
          <View style={styles.title}>
            <Chip tone={kind === 'salary' ? 'accent' : 'warn'}>{label}</Chip>
            {memo ? (
              <Text bold size={14} numberOfLines={1} style={styles.shrinks}>
                {memo}
              </Text>
            ) : null}
          </View>
          <Muted size={12}>
            <Day of={date} size={12} tone={c.muted} />
            {` · ${paidByLabel({ method: methodId, bankAccountId }, settings)}`}
            {deducted > 0 && (
              <>
                {' · خُصم '}
                {figure(formatMoney(deducted, settings.decimals))}
                {' من '}
                {figure(formatMoney(amount, settings.decimals))}
              </>
            )}
          </Muted>
        </View>
        <Num bold tone={c.debt}>
          {write(net)}
        </Num>
        <IconButton label="حذف" onPress={onDelete}>
          <FlatIcon name="trash-bin-trash" size={18} color={c.inkSoft} />
        </IconButton>
      </RecordRow>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1, gap: 2 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrinks: { flexShrink: 1 },
})
