/*
 * Draws one day of a site diary as a card: a heading, a muted line of short facts, then labelled
 * blocks for the work, materials, notes, labour and expenses. The day itself comes in as a prop,
 * while the photo count, the date format and the money format are read from the store. Parts with
 * nothing to tell drop out, so a day known only by its labour or expenses still gets a card, with
 * a line saying that no diary was written.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { type DiaryDay, materialsLine, siteDiaryId } from '@/core/projects/site/siteDiary'
import { docRef } from '@/core/records/attachment'
import type { RecordId } from '@/core/records/record'
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { useAttachmentCount } from '@/store/views/attachments'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

/**
 * Arabic forms of the noun by position: one, two, the plural for a few, and the singular that
 * follows larger numbers.
 */
const PHOTO: NounForms = ['صورة واحدة', 'صورتين', 'صور', 'صورة']

type DayCardProps = {
  day: DiaryDay
  projectId: RecordId
  isToday: boolean
  /** Absent for whoever may only read. */
  onWrite?: () => void
}

/** What is known of one day on the site. */
export function DayCard({ day, projectId, isToday, onWrite }: DayCardProps) {
  const dateFormat = useSetting('dateFormat')
  const written = useMoneyText()
  const { date, entry, labour, labourTotal, expenses, spent } = day
  // Photos hang on the id made of day and project, not on the entry, so a day without an entry can
  // still show a count.
  const photos = useAttachmentCount(docRef('diary', siteDiaryId(date, projectId)))
  // No entry gives undefined, zero workers gives 0 and no photos gives false. The filter drops
  // them all, so join leaves no stray dot: 2 workers, no weather and 3 photos make two parts.
  const facts = [
    entry?.workers && counted(entry.workers, NOUNS.worker),
    entry?.weather,
    photos > 0 && counted(photos, PHOTO),
  ].filter(Boolean)
  return (
    <View style={styles.place}>
      <Card style={styles.card}>
        <View style={styles.head}>
          <Text role="heading" aria-level={2} bold size={16} grow>
            {isToday ? 'اليوم' : formatDay(date, dateFormat)}
          </Text>
          {onWrite && <WriteLink label={entry ? 'عدّل' : 'اكتب'} onPress={onWrite} />}
        </View>
        {facts.length > 0 && <Muted>{facts.join(' · ')}</Muted>}
        <Block label="الأعمال المنجزة" text={entry?.workDone} />
        <Block label="المواد" text={materialsLine(entry?.materials)} />
        <Block label="ملاحظات ومعوقات" text={entry?.notes} />
        {labour.length > 0 && (
          <Block
            label="اليومية"
            text={`${labour.map(({ name }) => name).join('، ')} · ${written(labourTotal)}`}
          />
        )}
        {expenses > 0 && (
          <Block label="المصروفات" text={`${counted(expenses, NOUNS.expense)} · ${written(spent)}`} />
        )}
        {!entry && <Muted size={12.5}>لم تُكتب يومية لهذا اليوم.</Muted>}
      </Card>
    </View>
  )
}

function WriteLink({ label, onPress }: { label: string; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label="عدّل يومية هذا اليوم"
      onPress={onPress}
      style={({ pressed }) => [styles.link, pressed && styles.pressed]}
    >
      <Text bold size={14} tone={c.accentFg}>
        {label}
      </Text>
    </Pressable>
  )
}

function Block({ label, text }: { label: string; text: string | undefined }) {
  // Undefined and the empty string are treated alike, which lets the card pass optional fields
  // without testing them first.
  if (!text) return null
  return (
    <View>
      <Muted size={12}>{label}</Muted>
      <Text size={14}>{text}</Text>
    </View>
  )
}

/**
 * The negative margins on the link let its full touch target reach beyond the head row, which
 * would otherwise grow to that height.
 */
const styles = StyleSheet.create({
  place: { paddingBottom: 10 },
  card: { gap: 8 },
  head: { flexDirection: 'row', alignItems: 'center' },
  link: {
    minWidth: TOUCH_TARGET,
    height: TOUCH_TARGET,
    marginVertical: -10,
    marginEnd: -8,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.6 },
})
