/*
 * Draws a day as a small tinted tile, in the debt tone when it is late and in the accent tone
 * otherwise.
 */
import { StyleSheet, View } from 'react-native'

import { type IsoDay, monthName } from '@/core/values/days'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'

/** A leaf of a calendar: the month over the day. */
export function DateBadge({ iso, late }: { iso: IsoDay; late?: boolean }) {
  const { bg, fg } = toneColors(useTheme().c, late ? 'debt' : 'accent')
  // '2024-03-07' gives 2024, 3 and 7, so the day shows without its zero. A part that is missing or
  // no number leaves its line blank, and without a year the month is blank too.
  const [year, month, day] = iso.split('-').map(Number)
  return (
    <View style={[styles.tile, { backgroundColor: bg }]}>
      <Text bold size={10} numberOfLines={1} tone={fg}>
        {year && month ? monthName(month) : ''}
      </Text>
      <Num bold size={18} tone={fg}>
        {day || ''}
      </Num>
    </View>
  )
}

const styles = StyleSheet.create({
  tile: { minWidth: 44, minHeight: 46, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
})
