/*
 * Draws one row of the month comparison: the name of the key, its present figure, and beneath that
 * the difference in words, coloured by its direction.
 */
import { StyleSheet, View } from 'react-native'

import { pfFigure } from '@/core/personal/moneyText'
import type { PfGrouping, PfMonthChange } from '@/core/personal/months'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import type { PersonalBooks } from '@/store/views/personal'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { keyName } from './keyNames'

type ChangeRowProps = { change: PfMonthChange; grouping: PfGrouping; books: PersonalBooks; home: string }

export function ChangeRow({ change: { key, now, change }, grouping, books, home }: ChangeRowProps) {
  const { c } = useTheme()
  // A rise takes the colour of debt and a fall that of payment, which suits spending. Zero lands
  // on the second here, but the muted tone replaces it below.
  const differs = change > 0 ? c.debt : c.paid
  return (
    <PanelRow
      title={keyName(key, grouping, books)}
      trailing={
        <View style={styles.figures}>
          <PfMoney value={now} currency={home} />
          <Text size={12} tone={change === 0 ? c.muted : differs}>
            {changeInWords(change, home)}
          </Text>
        </View>
      }
    />
  )
}

/**
 * The words carry the sign, so the figure is written without it: -250 reads as less, by 250.
 */
function changeInWords(change: number, home: string): string {
  if (change === 0) return 'كما كان'
  return `${change > 0 ? 'أكثر ب' : 'أقل ب'}${pfFigure(Math.abs(change), home)}`
}

const styles = StyleSheet.create({ figures: { alignItems: 'flex-end' } })
