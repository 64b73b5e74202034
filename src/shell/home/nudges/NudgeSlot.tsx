/*
 * Shows one of the given nudges, with a pager under it once there are two or more. The slot
 * remembers two keys: the card on show and the alarm it last reacted to. Both are corrected while
 * rendering, so the list may change freely between renders, and the pager merely selects the next
 * key.
 */
import { Fragment, type ReactNode, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

/**
 * The key identifies a nudge across renders, so it has to be stable and unique within the list.
 */
export type Nudge = {
  readonly key: string
  readonly card: ReactNode
  /** It does not wait behind the card on show when it turns up. */
  readonly isAlarm?: boolean
}

/** Shows one card at a time. It stays on show while it applies, whatever comes or goes before it but an alarm. */
export function NudgeSlot({ nudges }: { nudges: readonly Nudge[] }) {
  const [selectedKey, select] = useState<string>()
  const [raisedKey, raise] = useState<string>()
  const alarmKey = nudges.find(({ isAlarm }) => isAlarm)?.key
  // Clearing this once the alarm is gone lets the same alarm come forward again if it returns.
  if (alarmKey !== raisedKey) raise(alarmKey)
  // An alarm wins only in the render where it is new. After that the selection decides, so the
  // user can page past it.
  const wantedKey = alarmKey === raisedKey ? selectedKey : (alarmKey ?? selectedKey)
  // With "type" selected and only "update" and "due" left, nothing matches and "update" is shown.
  const shown = nudges.find(({ key }) => key === wantedKey) ?? nudges[0]
  if (shown?.key !== selectedKey) select(shown?.key)
  if (!shown) return null

  const position = nudges.indexOf(shown)
  // The remainder wraps round: from position 1 of 2, (1 + 1) % 2 gives 0.
  const next = nudges[(position + 1) % nudges.length]
  return (
    <View>
      <Fragment key={shown.key}>{shown.card}</Fragment>
      {nudges.length > 1 && <Pager nudges={nudges} position={position} onNext={() => select(next?.key)} />}
    </View>
  )
}

type PagerProps = { nudges: readonly Nudge[]; position: number; onNext: () => void }

function Pager({ nudges, position, onNext }: PagerProps) {
  const { c } = useTheme()
  return (
    <View style={styles.pager}>
      <View aria-hidden style={styles.line}>
        {nudges.map(({ key }, index) => (
          <View
            key={key}
            style={[
              styles.dot,
              index === position ? { width: 14, backgroundColor: c.accent } : { backgroundColor: c.rule },
            ]}
          />
        ))}
      </View>
      <Pressable
        role="button"
        aria-label={`التالي، ${position + 1} من ${nudges.length}`}
        onPress={onNext}
        style={({ pressed }) => [styles.line, styles.next, pressed && styles.pressed]}
      >
        <Text bold size={13} tone={c.accentFg}>
          التالي
        </Text>
        <LineIcon name="forward" size={13} stroke={3} color={c.accentFg} />
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  pager: { flexDirection: 'row', justifyContent: 'space-between', paddingStart: 8, marginBottom: -12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  dot: { width: 6, height: 6, borderRadius: 3 },
  next: { minHeight: TOUCH_TARGET, paddingHorizontal: 8 },
  pressed: { opacity: 0.6 },
})
