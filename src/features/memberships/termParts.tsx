/** How one term of a member is told wherever he is listed. */
import { StyleSheet, View } from 'react-native'

import {
  type MemberSubView,
  SUB_STATE_LABEL,
  SUB_STATE_TONE,
  subLine,
} from '@/core/memberships/subscriptionState'
import { Chip } from '@/ui/controls/Chip'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import type { Tone } from '@/ui/theme/tones'

const CHIP_TONES = { paid: 'paid', due: 'warn', debt: 'debt', muted: 'neutral' } as const satisfies Record<
  (typeof SUB_STATE_TONE)[keyof typeof SUB_STATE_TONE],
  Tone
>

export function SubStateChip({ view: { state } }: { view: MemberSubView }) {
  return <Chip tone={CHIP_TONES[SUB_STATE_TONE[state]]}>{SUB_STATE_LABEL[state]}</Chip>
}

export function SubSummary({ view }: { view: MemberSubView }) {
  return (
    <View style={styles.summary}>
      <Text bold numberOfLines={1}>
        {view.sub.planName}
      </Text>
      <Muted size={12.5} numberOfLines={1}>
        {subLine(view)}
      </Muted>
    </View>
  )
}

/** The same in one line, for the second line of a row. */
export function summaryLine(view: MemberSubView): string {
  return `${view.sub.planName} · ${subLine(view)}`
}

const styles = StyleSheet.create({ summary: { flexGrow: 1, flexShrink: 1 } })
