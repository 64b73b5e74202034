/*
 * Draws one employee in the staff list: his name, with a chip once he has left, then his title,
 * salary and last pay day in small text, and the advance he still owes at the end. His standing is
 * worked out by the list and comes in ready, and the record goes on to RecordRow as it is.
 */
import { StyleSheet, View } from 'react-native'

import type { Employee } from '@/core/staff/employee'
import { formatMoney } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { LineIcon } from '@/ui/icons/LineIcon'
import { RecordRow } from '@/ui/rows/RecordRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { Day } from '@/ui/text/Day'
import { useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { EmployeeStanding } from './useEmployeeActions'

type EmployeeRowProps = { employee: Employee; standing: EmployeeStanding; record: RowRecord }

/**
 * The advance is shown as no less than zero: a standing of -5 is written as 0 in the muted tone,
 * and the bold warning needs more than zero. The list gives the same floored figure as its
 * amountOf, so the two have to change together.
 */
export function EmployeeRow({ employee, standing: { advance, lastPaid }, record }: EmployeeRowProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const write = useMoneyFigure(decimals)
  const { id, name, title, salary, active } = employee
  // Numbers inside the muted sentence go through Num, which is given the size and colour of the
  // words around it.
  const figure = (written: string) => (
    <Num size={12.5} tone={c.muted}>
      {written}
    </Num>
  )
  return (
    <RecordRow
      id={id}
      record={record}
      accessibilityLabel={name}
      style={[styles.row, { borderColor: c.ruleSoft }]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      <View style={styles.words}>
        <View style={styles.name}>
          <Text bold numberOfLines={1} style={styles.shrinks}>
            {name}
          </Text>
          {!active && <Chip tone="warn">غادر</Chip>}
        </View>
        <Muted size={12.5}>
          {title ? `${title} · ` : ''}
          {'الراتب '}
          {figure(formatMoney(salary, decimals))}
          {lastPaid ? ' · آخر راتب ' : ''}
          {lastPaid && <Day of={lastPaid} size={12.5} tone={c.muted} />}
        </Muted>
      </View>
      <View style={styles.owed}>
        <Muted size={11}>سلفة متبقية</Muted>
        <Num bold={advance > 0} tone={advance > 0 ? c.warn : c.muted}>
          {write(Math.max(0, advance))}
        </Num>
      </View>
      <LineIcon name="forward" size={16} color={c.muted} />
    </RecordRow>
  )
}

/**
 * A long name gives way and is cut to one line, because shrinks lets it become narrower than its
 * text and leaves room for the chip beside it.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1 },
  name: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrinks: { flexShrink: 1 },
  owed: { alignItems: 'flex-end' },
})
