/*
 * Lists closed shifts and handed-over rep cash in panels, and for a manager also the shifts of
 * others, open ones included. Whether a row can be pressed follows from one handler: it is passed
 * down from the top, and where it is undefined the rows, the hint and the pointer to a possible
 * surplus all fall away. Pressing a closed row puts its shift into state at the top, which feeds a
 * single correction sheet for all panels. Open rows lead to a counting sheet instead, which has
 * its own state further down.
 */
import { type PropsWithChildren, type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Shift } from '@/core/money/shift'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isApprover } from '@/core/team/membership'
import { DRAWER_OPENS_LABEL, drawerOpensText, shiftVariance } from '@/core/till/drawer'
import { mayBeSurplus } from '@/core/till/standIns'
import { useActingRole, useActingUid } from '@/store/team/capabilities'
import { useHandovers, useOthersClosedShifts, useOthersShifts, useStandIns } from '@/store/views/staff'
import { Panel } from '@/ui/panels/Panel'
import { RowPress } from '@/ui/rows/RecordRow'
import { Amount } from '@/ui/text/Amount'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'
import { CorrectionSheet } from './CorrectionSheet'
import { OthersDrawerSheet } from './OthersDrawerSheet'
import { READING_TONE, shiftDay } from './shownShift'

/**
 * Applied to each panel by itself, so nine handovers fill their own panel with eight rows and push
 * no shift out of another. The rows are taken from the front of the list, so its order decides
 * which ones stay.
 */
const MOST_SHOWN = 8

/**
 * The last shifts that were closed and the cash that reps have handed over, and how each count came out. A manager sees
 * everybody's, corrects them, and closes what others have left open.
 */
export function PastShifts({ recent }: { recent: readonly Shift[] }) {
  const uid = useActingUid()
  const isManager = isApprover(useActingRole().role)
  // A manager passes no uid and so gets the handovers of everybody; anyone else gets his own.
  const handovers = useHandovers(isManager ? undefined : uid) ?? NO_ROWS
  const [corrected, setCorrected] = useState<Shift>()
  const onPress = isManager ? setCorrected : undefined
  // The list may still hold the shift that is open now, which has no result to show.
  const own = recent.filter(({ closedAt }) => closedAt)
  return (
    <>
      <ShiftPanel title="ورديات سابقة" closed={own} titleOf={shiftDay} onPress={onPress} />
      {isManager && <OthersShifts onPress={setCorrected} />}
      <ShiftPanel
        title="نقدية سلّمها المندوبون"
        hint="اضغط تسليمًا لتصحّح مبلغه إن كُتب خطأ"
        closed={handovers}
        titleOf={whoAndWhen}
        onPress={onPress}
      />
      <CorrectionSheet shift={corrected} onClose={() => setCorrected(undefined)} />
    </>
  )
}

function OthersShifts({ onPress }: { onPress: (shift: Shift) => void }) {
  const open = useOthersShifts() ?? NO_ROWS
  const closed = useOthersClosedShifts() ?? NO_ROWS
  // Holds the id and not the shift, so the sheet works on the current record and disappears by
  // itself when that record leaves the open list.
  const [countedId, setCountedId] = useState<RecordId>()
  // Gone once it is closed, here or by its cashier.
  const counted = open.find(({ id }) => id === countedId)
  return (
    <>
      <ShiftPanel
        title="ورديات الموظفين"
        open={open.map((shift) => (
          <OpenShift key={shift.id} shift={shift} onPress={() => setCountedId(shift.id)} />
        ))}
        closed={closed}
        titleOf={whoAndWhen}
        onPress={onPress}
      />
      {counted && (
        <OthersDrawerSheet key={counted.id} shift={counted} onClose={() => setCountedId(undefined)} />
      )}
    </>
  )
}

const nameOf = ({ openedByName }: Shift) => openedByName || 'بلا اسم'

const whoAndWhen = (shift: Shift) => `${nameOf(shift)} · ${shiftDay(shift)}`

type PastShiftProps = {
  titleOf: (shift: Shift) => string
  onPress: ((shift: Shift) => void) | undefined
}

const CORRECT_SHIFT = 'اضغط وردية مقفلة لتصحّح مبلغًا كُتب فيها خطأ'

type ShiftPanelProps = PastShiftProps & {
  title: string
  /** How to correct one, for whoever may. */
  hint?: string
  /** The rows of those still open. */
  open?: readonly ReactNode[]
  closed: readonly Shift[]
}

function ShiftPanel({ title, hint = CORRECT_SHIFT, open = NO_ROWS, closed, ...row }: ShiftPanelProps) {
  const shown = closed.slice(0, MOST_SHOWN)
  // Open rows count too: a panel with nothing closed still appears while somebody's drawer is
  // open.
  if (open.length + shown.length === 0) return null
  // The hint speaks of closed rows, so it needs at least one of them besides the permission to
  // correct.
  const isCorrected = row.onPress && shown.length > 0
  return (
    <Panel title={title} hint={isCorrected ? hint : undefined}>
      {open}
      <MoneyColumn amounts={shown.map(({ variance = 0 }) => Math.abs(variance))}>
        {shown.map((shift) => (
          <PastShift key={shift.id} shift={shift} {...row} />
        ))}
      </MoneyColumn>
    </Panel>
  )
}

function OpenShift({ shift, onPress }: { shift: Shift; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <ShiftRow title={nameOf(shift)} detail={`مفتوحة منذ ${shiftDay(shift)}`} onPress={onPress}>
      <Text bold size={14} tone={c.accentFg}>
        عُدّ الدرج
      </Text>
    </ShiftRow>
  )
}

function PastShift({ shift, titleOf, onPress }: PastShiftProps & { shift: Shift }) {
  const { c } = useTheme()
  // A shift that doesn't say who closed it counts as closed by its opener, and no name is added to
  // the details.
  const { drawerOpens, openedBy, closedBy = openedBy, closedByName } = shift
  // The stored difference is read as a count against an expected 0, which gives back the same
  // difference with its label. A stored -10,000 reads as a shortfall and is shown as 10,000, since
  // the sign is dropped below; a missing one reads as 0.
  const { variance, reading, label } = shiftVariance(0, shift.variance ?? 0)
  const opens = drawerOpensText(drawerOpens)
  // Parts that don't apply are false, undefined or empty here, and are filtered out before the
  // rest are joined.
  const details = [
    label,
    shift.sharedWith && 'مع نقد شخص آخر',
    closedBy !== openedBy && closedByName && `أقفلها ${closedByName}`,
    opens && `${DRAWER_OPENS_LABEL}: ${opens}`,
  ]
  return (
    <ShiftRow
      title={titleOf(shift)}
      detail={details.filter(Boolean).join(' · ')}
      pointer={onPress && reading === 'over' && !shift.repCash && <WhoseSurplus shift={shift} />}
      onPress={onPress && (() => onPress(shift))}
    >
      <Amount value={Math.abs(variance)} tone={toneColors(c, READING_TONE[reading]).fg} />
    </ShiftRow>
  )
}

/** Nobody was asked about a colleague whose sales came in after the count. The correction asks. */
function WhoseSurplus({ shift }: { shift: Shift }) {
  const { c } = useTheme()
  // Those in this list had their cash counted with this drawer already, so they can't explain what
  // is still over.
  const { variance = 0, sharedWith = NO_ROWS } = shift
  // The first colleague who fits is named, even if several would.
  const his = useStandIns(shift).find(
    (each) => !sharedWith.includes(each.uid) && mayBeSurplus(each, variance),
  )
  if (!his) return null
  return (
    <Text size={12.5} tone={c.accentFg}>
      {`قد تكون نقدًا قبضه ${his.name}. اضغط لتصحّحها.`}
    </Text>
  )
}

type ShiftRowProps = PropsWithChildren<{
  title: string
  detail: string
  pointer?: ReactNode
  /**
   * Has to be passed even when undefined, unlike the pointer, so no row loses its press unnoticed.
   */
  onPress: (() => void) | undefined
}>

function ShiftRow({ title, detail, pointer, onPress, children }: ShiftRowProps) {
  const { c } = useTheme()
  return (
    <RowPress
      onPress={onPress}
      style={[styles.row, { borderColor: c.ruleSoft }]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      <View style={styles.words}>
        <Text bold>{title}</Text>
        <Muted size={12.5}>{detail}</Muted>
        {pointer}
      </View>
      {children}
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
