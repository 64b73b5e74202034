import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Shift } from '@/core/money/shift'
import { NO_ROWS } from '@/core/records/lists'
import { isApprover } from '@/core/team/membership'
import { DRAWER_OPENS_LABEL, drawerOpensText, shiftVariance } from '@/core/till/drawer'
import { useActingRole } from '@/store/team/capabilities'
import { useOthersClosedShifts } from '@/store/views/staff'
import { Panel } from '@/ui/panels/Panel'
import { RowPress } from '@/ui/rows/RecordRow'
import { Amount } from '@/ui/text/Amount'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'
import { CorrectionSheet } from './CorrectionSheet'
import { openingDay, READING_TONE } from './shownShift'

const MOST_SHOWN = 8

/** The last shifts that were closed, and how each count came out. A manager sees everybody's, and corrects them. */
export function PastShifts({ recent }: { recent: readonly Shift[] }) {
  const isManager = isApprover(useActingRole().role)
  const others = useOthersClosedShifts() ?? NO_ROWS
  const [corrected, setCorrected] = useState<Shift>()
  const onPress = isManager ? setCorrected : undefined
  const own = recent.filter(({ closedAt }) => closedAt)
  return (
    <>
      <ClosedShifts title="ورديات سابقة" shifts={own} titleOf={openingDay} onPress={onPress} />
      {isManager && (
        <ClosedShifts title="ورديات الموظفين" shifts={others} titleOf={whoAndWhen} onPress={onPress} />
      )}
      <CorrectionSheet shift={corrected} onClose={() => setCorrected(undefined)} />
    </>
  )
}

const whoAndWhen = (shift: Shift) => `${shift.openedByName || 'بلا اسم'} · ${openingDay(shift)}`

type PastShiftProps = {
  titleOf: (shift: Shift) => string
  onPress: ((shift: Shift) => void) | undefined
}

function ClosedShifts({
  title,
  shifts,
  ...row
}: PastShiftProps & { title: string; shifts: readonly Shift[] }) {
  const shown = shifts.slice(0, MOST_SHOWN)
  if (shown.length === 0) return null
  return (
    <Panel title={title} hint={row.onPress && 'اضغط وردية لتصحّح مبلغًا كُتب فيها خطأ'}>
      <MoneyColumn amounts={shown.map(({ variance = 0 }) => Math.abs(variance))}>
        {shown.map((shift) => (
          <PastShift key={shift.id} shift={shift} {...row} />
        ))}
      </MoneyColumn>
    </Panel>
  )
}

function PastShift({ shift, titleOf, onPress }: PastShiftProps & { shift: Shift }) {
  const { c } = useTheme()
  const { variance, reading, label } = shiftVariance(0, shift.variance ?? 0)
  const opens = drawerOpensText(shift.drawerOpens)
  return (
    <RowPress
      onPress={onPress && !shift.repCash ? () => onPress(shift) : undefined}
      style={[styles.row, { borderColor: c.ruleSoft }]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      <View style={styles.words}>
        <Text bold>{titleOf(shift)}</Text>
        <Muted size={12.5}>{opens ? `${label} · ${DRAWER_OPENS_LABEL}: ${opens}` : label}</Muted>
      </View>
      <Amount value={Math.abs(variance)} tone={toneColors(c, READING_TONE[reading]).fg} />
    </RowPress>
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
