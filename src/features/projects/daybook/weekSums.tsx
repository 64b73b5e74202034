/** The lines between the rows of a week: what they come to, and what is left from the weeks before. */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Amount } from '@/ui/text/Amount'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** `open` is the part that is still to be settled, and `openWord` what is said of it. */
export function WeekSum({
  total,
  open,
  openWord,
}: {
  total: MoneyAmount
  open: MoneyAmount
  openWord: string
}) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  return (
    <Line>
      <Text bold grow>
        مجموع الأسبوع
      </Text>
      {open > 0 && (
        <Text bold size={13} tone={c.debt}>
          {`${openWord} ${formatMoney(open, decimals)}`}
        </Text>
      )}
      <Amount value={total} size={17} />
    </Line>
  )
}

export function EarlierHeading({ children }: { children: string }) {
  const { c } = useTheme()
  return (
    <Line>
      <Text role="heading" aria-level={3} bold tone={c.debt}>
        {children}
      </Text>
    </Line>
  )
}

function Line({ children }: PropsWithChildren) {
  const { c } = useTheme()
  return <View style={[styles.line, { borderColor: c.ruleSoft }]}>{children}</View>
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: 12,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
})
