/*
 * Lists journal entries newest first, with a date row wherever the day changes. rowsOf flattens
 * the entries and dates into one array of mixed rows, and RecordList draws each by its kind, so
 * that the caller's head and foot scroll in the same list. An entry is drawn by SidesTable, with
 * its memo as the heading.
 */
import { type ReactElement, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Journal, JournalEntry } from '@/core/accounting/journal/journalEntry'
import { formatDayShort, type IsoDay } from '@/core/values/days'
import { type DayWindow, isInWindow } from '@/core/values/periods'
import { EmptyState } from '@/ui/page/EmptyState'
import { RecordList } from '@/ui/rows/RecordList'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { SidesTable } from './SidesTable'

type JournalListProps = { journal: Journal; window: DayWindow; head: ReactElement; foot: ReactElement }

/**
 * The footer's sentence spells out this number by itself, so the two have to be changed together.
 */
const MOST_SHOWN = 200

type Row = IsoDay | JournalEntry

/**
 * A day is a plain string and an entry an object, which is all that tells the rows apart.
 */
const isDay = (row: Row): row is IsoDay => typeof row === 'string'

/** The newest entries of a window, each day's under its date. */
export function JournalList({ journal, window: { from, to }, head, foot }: JournalListProps) {
  // The memo depends on the two days and not on the window object, so a new object with the same
  // days does not rebuild the rows.
  const rows = useMemo(() => rowsOf(journal, { from, to }), [journal, from, to])
  return (
    <RecordList
      rows={rows}
      keyOf={(row) => (isDay(row) ? row : row.id)}
      kindOf={(row) => (isDay(row) ? 'day' : 'entry')}
      head={head}
      foot={
        <View style={styles.foot}>
          {journal.length > MOST_SHOWN && (
            <Muted size={12} align="center">
              يُعرض آخر 200 قيد.
            </Muted>
          )}
          {foot}
        </View>
      }
      empty={
        <EmptyState icon="calculator" title="لا قيود في هذه الفترة" body="القيود تُشتق من مستنداتك تلقائيًا." />
      }
    >
      {(row) =>
        isDay(row) ? (
          <Muted bold style={styles.day}>
            {formatDayShort(row)}
          </Muted>
        ) : (
          <View style={styles.entry}>
            <Entry entry={row} />
          </View>
        )
      }
    </RecordList>
  )
}

function rowsOf(journal: Journal, window: DayWindow): Row[] {
  // Taking from the end gives the newest entries only if the journal runs from oldest to newest.
  // The cut comes after the window filter, so entries outside it use up none of the places.
  const shown = journal
    .filter(({ date }) => isInWindow(date, window))
    .slice(-MOST_SHOWN)
    .reverse()
  // Entries dated the 5th, 5th and 4th become day, entry, entry, day, entry. The first entry has
  // none before it, so it gets its date too. Dates serve as list keys, so entries of one day must
  // stand together.
  return shown.flatMap((entry, place) =>
    entry.date === shown[place - 1]?.date ? [entry] : [entry.date, entry],
  )
}

/**
 * Lines are keyed by their place, because one entry may touch the same account twice.
 */
function Entry({ entry: { memo, lines } }: { entry: JournalEntry }) {
  return (
    <SidesTable
      isEntry
      heading={
        <Text bold size={14} numberOfLines={2}>
          {memo}
        </Text>
      }
      rows={lines.map(({ accountName, debit, credit }, place) => ({
        key: String(place),
        label: accountName,
        debit,
        credit,
      }))}
    />
  )
}

const styles = StyleSheet.create({
  day: { paddingBottom: 6 },
  entry: { paddingBottom: 12 },
  foot: { gap: 12, paddingHorizontal: 16 },
})
