/*
 * Renders one feed item as a card and prepares what pressing it needs. `recordOf` asks
 * `activityLink` for a page; if there is one, it builds the link, menu and preview that RowPress
 * receives, and otherwise RowPress gets undefined. Card and preview take their actor and kind
 * names from the same wording helpers, so they agree.
 */
import { router } from 'expo-router'
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'

import { ACTION_LABEL, type ActivityAction, type ActivityItem } from '@/core/activity/feed'
import { clockOf, type DateFormat, isoDay } from '@/core/values/days'
import { Chip } from '@/ui/controls/Chip'
import { Avatar } from '@/ui/panels/Avatar'
import { preview } from '@/ui/rows/RecordPreview'
import { RowPress } from '@/ui/rows/RecordRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import type { Tone } from '@/ui/theme/tones'
import { activityLink } from './activityLink'
import { RecordLabel } from './RecordLabel'
import { When } from './When'
import { actorName, kindLabel } from './wording'

type ActivityRowProps = { row: ActivityItem; dateFormat?: DateFormat }

/**
 * Keyed by the whole ActivityAction union, so a new action does not compile until it is given a
 * tone.
 */
const ACTION_TONE: Readonly<Record<ActivityAction, Tone>> = {
  create: 'accent',
  edit: 'neutral',
  delete: 'debt',
}

/**
 * Undefined for a deletion, and for an item whose target collection has no route in
 * `activityLink`. An edited invoice yields a record that leads to its page; the same invoice
 * deleted yields none, and its card still shows.
 */
function recordOf(row: ActivityItem): RowRecord | undefined {
  const href = activityLink(row)
  if (!href) return undefined
  return {
    title: row.label,
    href,
    menu: [{ key: 'open', label: 'فتح', icon: 'document-text', onPress: () => router.push(href) }],
    ...preview({
      icon: 'history',
      tone: 'accent',
      kicker: `${ACTION_LABEL[row.action]} · ${kindLabel(row.coll)}`,
      title: row.label,
      subtitle: row.detail,
      date: isoDay(new Date(row.at)),
      status: { text: `${actorName(row)} · ${clockOf(row.at)}` },
    }),
  }
}

/** One line of the feed. */
export const ActivityRowView = memo(function ActivityRowView({ row, dateFormat }: ActivityRowProps) {
  const { c, cardShadow } = useTheme()
  // Worked out once, because the spoken label and the last line both use it. Where `cleanText`
  // gives no name, a general word stands in here, while Avatar gets `byName` as it is, or an empty
  // text.
  const person = actorName(row)
  return (
    <RowPress
      record={recordOf(row)}
      accessibilityLabel={`${row.label}، ${ACTION_LABEL[row.action]}، ${person}`}
      style={[styles.card, { backgroundColor: c.card, borderColor: c.ruleSoft, boxShadow: cardShadow }]}
      pressedStyle={styles.pressed}
    >
      <Avatar name={row.byName ?? ''} size={36} />
      <View style={styles.lines}>
        <View style={styles.what}>
          <Chip tone={ACTION_TONE[row.action]}>{ACTION_LABEL[row.action]}</Chip>
          <RecordLabel label={row.label} />
        </View>
        {row.detail ? <Muted size={12}>{row.detail}</Muted> : null}
        <Muted size={11}>
          {person} · <When at={row.at} dateFormat={dateFormat} /> · {kindLabel(row.coll)}
        </Muted>
      </View>
    </RowPress>
  )
})

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    gap: 12,
    marginBottom: 8,
    padding: 12,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: radius,
  },
  pressed: { opacity: 0.75 },
  lines: { flex: 1, gap: 2 },
  what: { flexDirection: 'row', alignItems: 'center', gap: 8 },
})
