import { StyleSheet, View } from 'react-native'

import type { Shift } from '@/core/money/shift'
import { DRAWER_OPENS_LABEL, drawerOpensText, shiftVariance } from '@/core/till/drawer'
import { Panel } from '@/ui/panels/Panel'
import { Amount } from '@/ui/text/Amount'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'
import { openingDay, READING_TONE } from './shownShift'

const MOST_SHOWN = 8

/** The last shifts that were closed, and how each count came out. */
export function PastShifts({ recent }: { recent: readonly Shift[] }) {
  const past = recent.filter(({ closedAt }) => closedAt).slice(0, MOST_SHOWN)
  if (past.length === 0) return null
  return (
    <Panel title="ورديات سابقة">
      <MoneyColumn amounts={past.map(({ variance = 0 }) => Math.abs(variance))}>
        {past.map((shift) => (
          <PastShift key={shift.id} shift={shift} />
        ))}
      </MoneyColumn>
    </Panel>
  )
}

function PastShift({ shift }: { shift: Shift }) {
  const { c } = useTheme()
  const { variance, reading, label } = shiftVariance(0, shift.variance ?? 0)
  const opens = drawerOpensText(shift.drawerOpens)
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <View style={styles.words}>
        <Text bold>{openingDay(shift)}</Text>
        <Muted size={12.5}>{opens ? `${label} · ${DRAWER_OPENS_LABEL}: ${opens}` : label}</Muted>
      </View>
      <Amount value={Math.abs(variance)} tone={toneColors(c, READING_TONE[reading]).fg} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1 },
})
