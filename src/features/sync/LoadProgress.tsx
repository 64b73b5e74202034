/*
 * Draws the progress of a first load: a percentage, a bar, and the groups of data with a mark for
 * each one that is done. Everything comes from the load it is given, so it can stand in a card of
 * its own or among other sync details.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import type { LoadGroup } from '@/store/sync/loadGroups'
import { loadPercent } from '@/store/views/syncSigns'
import type { FirstLoadView } from '@/store/views/syncView'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

const TITLE = 'جارٍ تحميل بياناتك'

/** A bar with nothing in it would not look like one that is filling. */
const LEAST_PERCENT = 4

/**
 * Shared by the tick and the empty ring, so a label does not shift when its group is finished.
 */
const MARK = 14

export function LoadProgress({ load, style }: { load: FirstLoadView; style?: StyleProp<ViewStyle> }) {
  const { c } = useTheme()
  // The text and the accessible value give the true figure; only the drawn width has a floor. At 1
  // the reader is told 1% while the bar fills 4%, and from 4 upwards both agree.
  const percent = loadPercent(load)
  return (
    <Card style={[styles.card, style]}>
      <View style={styles.line}>
        <Text bold grow size={14}>
          {TITLE}
        </Text>
        <Num bold size={14} tone={c.accentFg}>{`${percent}%`}</Num>
      </View>
      <View
        role="progressbar"
        aria-label={TITLE}
        aria-valuenow={percent}
        style={[styles.bar, { backgroundColor: c.accentSoft }]}
      >
        <View
          style={[styles.bar, { width: `${Math.max(LEAST_PERCENT, percent)}%`, backgroundColor: c.accent }]}
        />
      </View>
      <View style={styles.groups}>
        {load.groups.map((group) => (
          <GroupLine key={group.label} {...group} />
        ))}
      </View>
    </Card>
  )
}

/**
 * An unfinished group shows a plain ring and muted words, a finished one a tick and full ink. The
 * label is also the list key, so two groups of one load must not share it.
 */
function GroupLine({ label, done }: LoadGroup) {
  const { c } = useTheme()
  return (
    <View style={[styles.line, styles.column]}>
      {done ? (
        <LineIcon name="check" size={MARK} stroke={3} color={c.paid} />
      ) : (
        <View style={[styles.ring, { borderColor: c.rule }]} />
      )}
      <Text grow size={12} tone={done ? c.ink : c.muted}>
        {label}
      </Text>
    </View>
  )
}

/**
 * Two columns of 50% fill a line exactly. That is why the groups have only a rowGap: any gap
 * between columns would wrap the second one onto a line of its own.
 */
const styles = StyleSheet.create({
  card: { gap: 10 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  bar: { height: 6, borderRadius: 3 },
  groups: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 2 },
  column: { width: '50%' },
  ring: { width: MARK, height: MARK, borderWidth: 1.5, borderRadius: MARK / 2 },
})
