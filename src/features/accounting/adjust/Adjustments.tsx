/** The entries that are made by hand, for what no document says. */
import { useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { deleteManualEntry } from '@/books/accounting/manualEntries'
import { type ManualEntry, type ManualEntryLine, manualEntryLabel } from '@/core/accounting/manualEntry'
import { formatDayShort } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { useManualEntries } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { EmptyState } from '@/ui/page/EmptyState'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { type ListHandle, RecordList } from '@/ui/rows/RecordList'
import { confirmDelete } from '@/ui/rows/rowActions'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { EntryCard } from './EntryCard'
import { useEntryForm } from './useEntryForm'

const TITLE = 'قيود التسوية'

/**
 * The list is a component of its own so that its hooks run only when `Gated` renders it.
 */
export function Adjustments() {
  return (
    <Gated can="seeReports" title={TITLE}>
      <Entries />
    </Gated>
  )
}

/**
 * One `useEntryForm` serves both the card above the list and the rows below it. Pressing a row
 * puts its entry into that same card, so there is one draft at a time, whether it is a new entry
 * or a stored one.
 */
function Entries() {
  const entries = useManualEntries()
  const form = useEntryForm()
  // The form is the head of the list and scrolls away with it. Editing a row far down therefore
  // needs a way back to the top, or the filled form would be out of sight.
  const list = useRef<ListHandle>(null)

  // Nothing is deleted until the question is confirmed. The form is given the id as well, since
  // the deleted entry may be the very one it is holding for editing.
  const remove = (entry: ManualEntry) =>
    confirmDelete(
      `حذف القيد ${manualEntryLabel(entry)}؟`,
      `«${entry.memo}» يختفي من الدفاتر ولا يمكن التراجع.`,
      () => deleteManualEntry(entry.id),
      () => form.forget(entry.id),
    )

  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="لما لا يقوله مستند: تصحيح، أو حركة بين حسابين" back />
      <RecordList
        ref={list}
        hasFields
        rows={entries}
        keyOf={({ id }) => id}
        head={
          <View style={styles.head}>
            <EntryCard {...form} />
          </View>
        }
        empty={<EmptyState icon="notebook" title="لا قيود تسوية بعد" body="كل قيد ترحّله يظهر هنا." />}
      >
        {(entry) => (
          <EntryRow
            entry={entry}
            onEdit={() => form.edit(entry, () => list.current?.scrollToTop())}
            onDelete={() => remove(entry)}
          />
        )}
      </RecordList>
    </Screen>
  )
}

type EntryRowProps = { entry: ManualEntry; onEdit: () => void; onDelete: () => void }

/**
 * Names the accounts that have an amount above zero on one side, in the order of the lines. For
 * cash 50 debit against sales 30 and tax 20 credit, 'debit' gives cash, and 'credit' gives sales
 * and tax. A line with zero on both sides is named in neither, and an account used twice on a side
 * is named twice.
 */
const accountsOn = (side: 'debit' | 'credit', lines: readonly ManualEntryLine[]) =>
  lines
    .filter((line) => line[side] > 0)
    .map(({ accountName }) => accountName)
    .join('، ')

/**
 * The words and the delete button are neighbours, not nested, so a press on the bin does not also
 * open the entry for editing.
 */
function EntryRow({ entry, onEdit, onDelete }: EntryRowProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  // The amount shown is the sum of the debits alone. In a balanced entry the credits come to the
  // same figure, and adding both sides would show it doubled: debits of 30 and 20 against a credit
  // of 50 read as 50.
  const { date, memo, lines } = entry
  return (
    <Card style={styles.row}>
      <Pressable
        role="button"
        aria-label={`تعديل القيد ${manualEntryLabel(entry)}`}
        onPress={onEdit}
        style={({ pressed }) => [styles.words, pressed && styles.pressed]}
      >
        <View style={styles.title}>
          <Text bold size={12} tone={c.accentFg} style={[styles.tag, { backgroundColor: c.accentSoft }]}>
            {manualEntryLabel(entry)}
          </Text>
          <Text bold grow numberOfLines={1}>
            {memo}
          </Text>
        </View>
        <Muted size={12}>
          {`${formatDayShort(date)} · ${accountsOn('debit', lines)} ← ${accountsOn('credit', lines)}`}
        </Muted>
        <Num bold>
          {formatMoney(
            sumOf(lines, ({ debit }) => debit),
            decimals,
          )}
        </Num>
      </Pressable>
      <IconButton label="حذف القيد" onPress={onDelete}>
        <FlatIcon name="trash-bin-trash" size={18} color={c.debt} />
      </IconButton>
    </Card>
  )
}

/**
 * `words` takes all the width the delete button leaves, which keeps the button in place beside a
 * long memo; the memo itself is cut to one line.
 */
const styles = StyleSheet.create({
  head: { paddingHorizontal: 16, paddingBottom: 16 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 12, marginBottom: 10 },
  words: { flex: 1, gap: 2 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  tag: { paddingHorizontal: 8, borderRadius: 8 },
  pressed: { opacity: 0.6 },
})
