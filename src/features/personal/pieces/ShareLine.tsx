/*
 * Draws one line of a breakdown: a tile, a name, an amount and a bar for its share. The icon's hue
 * drives both the tile and the bar, which ties the two together by colour. The ratio comes ready
 * from the caller and is not checked against `total`.
 */
import { StyleSheet, View } from 'react-native'

import type { MoneyAmount } from '@/core/values/money'
import { RowPress } from '@/ui/rows/RecordRow'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { hueColors } from './hues'
import { PfMoney } from './PfMoney'
import { PfTile, type TileIcon } from './PfTile'
import { Progress } from './Progress'

/**
 * `ratio` is a fraction, not a percentage: 0.35 fills 35% of the bar. `Progress` clamps the width
 * to between 0 and 1, and since no `over` colour is passed, 1.2 shows a full bar in the usual
 * colour.
 */
type ShareLineProps = {
  icon: TileIcon
  name: string
  total: MoneyAmount
  /**
   * Currency code in which `total` is written.
   */
  home: string
  /** Its share of the whole. */
  ratio: number
  detail?: string
  onPress?: () => void
}

/** One part of a month's money, and how large a part it is. */
export function ShareLine({ icon, name, total, home, ratio, detail, onPress }: ShareLineProps) {
  // `isDark` must reach `hueColors` here just as it does inside `PfTile`, or the bar and the icon
  // would differ in shade.
  const { c, isDark } = useTheme()
  return (
    <RowPress
      onPress={onPress}
      style={[styles.row, { borderColor: c.ruleSoft }]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      <PfTile icon={icon} />
      <View style={styles.words}>
        <View style={styles.line}>
          <Text bold size={14} numberOfLines={1} grow>
            {name}
          </Text>
          <PfMoney value={total} currency={home} size={14} />
        </View>
        <Progress ratio={ratio} tone={hueColors(icon.hue, isDark).fg} />
        {detail && <Muted size={12}>{detail}</Muted>}
      </View>
    </RowPress>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1, gap: 4 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
})
