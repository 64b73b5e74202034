/*
 * Draws one audit event as a block: who acted, what was done, the reason and the approval, with
 * the changed fields on demand. AuditRowView computes the change lines and decides whether the
 * block can be pressed at all; Summary and its helpers lay out the part that is visible either
 * way. The unfolded state belongs to each row, so several may stand open at once.
 */
import { memo, useMemo, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { AUDIT_ACTION_LABEL, type AuditAction, approvalText } from '@/core/activity/auditEvent'
import { auditLines } from '@/core/activity/auditLines'
import { roleLabelOf } from '@/core/team/membership'
import type { DateFormat } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import type { LoggedEvent } from '@/store/views/useAuditEvents'
import { Chip } from '@/ui/controls/Chip'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Avatar } from '@/ui/panels/Avatar'
import { Money } from '@/ui/text/Money'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Tone } from '@/ui/theme/tones'
import { ChangeLine } from './ChangeLine'
import { RecordLabel } from './RecordLabel'
import { When } from './When'
import { actorName } from './wording'

/**
 * Spread into the row as separate props, so its memo compares them one by one and does not depend
 * on the identity of a shared object.
 */
export type AuditLook = { seeCost: boolean; decimals: number; symbol: string; dateFormat?: DateFormat }

type AuditRowProps = AuditLook & { event: LoggedEvent }

/** Every other action is neutral, also one that only a later version knows. */
const AUDIT_ACTION_TONE = new Map<AuditAction, Tone>([
  ['delete', 'debt'],
  ['void', 'debt'],
  ['refund', 'debt'],
  ['trash', 'debt'],
  ['purge', 'debt'],
  ['override', 'warn'],
  ['price', 'warn'],
  ['drawer', 'warn'],
  ['settings', 'accent'],
  ['permissions', 'accent'],
  ['restore', 'accent'],
])

/**
 * Keyed by plain strings, so an action outside AUDIT_ACTION_LABEL can be looked up too; the chip
 * then shows the raw action. A Map also finds nothing under inherited names such as 'constructor',
 * unlike a plain object.
 */
const ACTION_LABELS = new Map<string, string>(Object.entries(AUDIT_ACTION_LABEL))

/** One audit event. A tap unfolds the fields that it changed. */
export const AuditRowView = memo(function AuditRowView(props: AuditRowProps) {
  const { event, seeCost, decimals } = props
  const { c } = useTheme()
  const [isUnfolded, setUnfolded] = useState(false)
  // The formatter closes over `decimals` and the options over `seeCost`, so both must be
  // dependencies. Without them a mounted row would keep old figures, or cost lines worked out for
  // a former permission.
  const lines = useMemo(
    () => auditLines(event, (amount) => formatMoney(amount, decimals), { seeCost }),
    [event, decimals, seeCost],
  )
  const block = [styles.block, { borderColor: c.ruleSoft }]

  // With no lines there is nothing to unfold, so the block is a plain View without press or button
  // role. This return stands below the hooks because React needs the same hook calls on each
  // render.
  if (lines.length === 0) {
    return (
      <View style={block}>
        <Summary {...props} />
      </View>
    )
  }
  return (
    <Pressable
      role="button"
      aria-expanded={isUnfolded}
      onPress={() => setUnfolded(!isUnfolded)}
      style={({ pressed }) => [block, pressed && { backgroundColor: c.cardAlt }]}
    >
      <Summary {...props} />
      <View style={[styles.line, styles.fold, { borderColor: c.ruleSoft }]}>
        <Text bold size={12.5} tone={c.inkSoft}>
          {event.before && event.after ? 'قبل ← بعد' : 'التفاصيل'}
        </Text>
        <Num size={12} tone={c.muted} grow>{`(${lines.length})`}</Num>
        <LineIcon name={isUnfolded ? 'up' : 'down'} size={16} color={c.muted} />
      </View>
      {isUnfolded && lines.map((line) => <ChangeLine key={line.label} line={line} />)}
    </Pressable>
  )
})

function Summary({ event, decimals, symbol, dateFormat }: AuditRowProps) {
  const { c } = useTheme()
  // `amount` is compared with undefined further down so that an amount of 0 is still shown,
  // whereas an empty `reason` is left out.
  const { action, amount, reason } = event
  return (
    <>
      <Head event={event} dateFormat={dateFormat} />
      <View style={styles.line}>
        <Chip tone={AUDIT_ACTION_TONE.get(action)}>{ACTION_LABELS.get(action) ?? action}</Chip>
        <RecordLabel label={event.label ?? ''} />
        {amount !== undefined && <Money value={amount} decimals={decimals} symbol={symbol} size={14} />}
      </View>
      {reason ? <Text size={13} tone={c.inkSoft}>{`«${reason}»`}</Text> : null}
      <Approval event={event} />
    </>
  )
}

/**
 * An event without `at` shows a text for a pending upload where the time would stand. The role
 * line is dropped when `roleLabelOf` gives nothing.
 */
function Head({ event, dateFormat }: Pick<AuditRowProps, 'event' | 'dateFormat'>) {
  const { c } = useTheme()
  const person = actorName(event)
  const role = roleLabelOf(event.role)
  return (
    <View style={styles.line}>
      <Avatar name={person} size={36} />
      <View style={styles.names}>
        <Text bold size={14} numberOfLines={1}>
          {person}
        </Text>
        {role && <Muted size={11}>{role}</Muted>}
      </View>
      {event.at ? (
        <When at={event.at} dateFormat={dateFormat} />
      ) : (
        <Text bold size={11} tone={c.warn}>
          قيد الرفع
        </Text>
      )}
    </View>
  )
}

/**
 * Renders nothing when `approvalText` has no text for the event. Icon and colour follow the same
 * `offline` flag, so an offline approval differs by shape as well as by colour.
 */
function Approval({ event }: Pick<AuditRowProps, 'event'>) {
  const { c } = useTheme()
  const text = approvalText(event)
  if (!text) return null
  const tone = event.approval?.offline ? c.warn : c.paid
  return (
    <View style={styles.line}>
      <FlatIcon name={event.approval?.offline ? 'cloud-cross' : 'shield-check'} size={16} color={tone} />
      <Text bold size={12} tone={tone} grow>
        {text}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { gap: 8, padding: 14, borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  names: { flex: 1 },
  fold: { paddingTop: 8, borderTopWidth: StyleSheet.hairlineWidth },
})
