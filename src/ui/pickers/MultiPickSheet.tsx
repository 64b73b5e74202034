/*
 * Lets any number of options be ticked and hands them to onSave in one go. Ticks are kept here as
 * a set of values, apart from the options, which may change while the sheet is open. What is saved
 * is worked out at each render from the ticks and the current options, and the search only narrows
 * the rows on show. The sheet closes after a successful save; a failed one leaves it open with its
 * ticks and a note.
 */
import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'

import { NO_ROWS, toggled } from '@/core/records/lists'
import { arabicIncludes } from '@/core/values/arabicText'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { SearchField } from '@/ui/forms/SearchField'
import { TickRow } from '@/ui/forms/TickRow'
import { useSubmit } from '@/ui/forms/useSubmit'
import { DISMISSED_BY } from '@/ui/keyboard/dismissedBy'
import { refusalText } from '@/ui/notices/refusals'
import { Group } from '@/ui/settings/Group'
import { PageSheet } from '@/ui/sheets/PageSheet'
import { Muted } from '@/ui/text/Muted'
import { MOST_WITHOUT_SEARCH, type PickerOption } from './OptionSheet'
import { useRowsInReach } from './useRowsInReach'

type MultiPickSheetProps = {
  title: string
  hint?: string
  options: readonly PickerOption[]
  /**
   * Read once, when the sheet is mounted; later changes to it do not touch the ticks.
   */
  initial?: readonly string[]
  /** Said in place of the list when there is nothing to pick. */
  empty: string
  /** The button's words for so many ticks. With it, nothing is saved before one is ticked. */
  confirm?: (count: number) => string
  /** Gets what is ticked and still among the options, in the order of the ticks. */
  onSave: (values: string[]) => Promise<unknown>
  onClose: () => void
}

/** No row is lower. */
const ROW_HEIGHT = 52

/** A list to tick any number of things in. It closes when they are saved. */
export function MultiPickSheet(props: MultiPickSheetProps) {
  const { title, hint, options, initial = NO_ROWS, empty, confirm, onSave, onClose } = props
  // Another phone may change what is stored while the sheet is open.
  const [opened] = useState(initial)
  // A set keeps the order in which values were added, which gives onSave its order.
  const [ticked, setTicked] = useState<ReadonlySet<string>>(() => new Set(opened))
  const [search, setSearch] = useState('')
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر الحفظ. تأكد من الاتصال ثم حاول مجددًا.'),
  )

  const hasSearch = options.length > MOST_WITHOUT_SEARCH
  // Without the search field the query is empty. Otherwise, if the options shrank from 9 to 8, an
  // old search would go on hiding rows with no field left to clear it.
  const query = hasSearch ? search.trim() : ''
  const shown = options.filter(({ label, detail = '' }) =>
    [label, detail].some((text) => arabicIncludes(text, query)),
  )
  const [inReach, scroll] = useRowsInReach(shown, ROW_HEIGHT)

  // Built from all options, not from the rows on show, so a tick that the search hides is still
  // saved. With a, b and c ticked and b gone from the options, a and c are saved and counted.
  const offered = new Set(options.map(({ value }) => value))
  const picked = [...ticked].filter((value) => offered.has(value))
  // The sizes alone are not enough: a and b at opening against a and c now are two each, and only
  // the missing b tells them apart.
  const isChanged = ticked.size !== opened.length || opened.some((value) => !ticked.has(value))
  // Without confirm an empty choice may be saved, which is how all ticks are taken back.
  const canSave = confirm ? picked.length > 0 : options.length > 0

  // If onSave rejects, onClose is not reached, and useSubmit supplies the error shown above the
  // button.
  const save = async () => {
    await onSave(picked)
    onClose()
  }

  const footer = (
    <>
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={!canSave} onPress={() => submit(save)}>
        {confirm?.(picked.length) ?? 'احفظ'}
      </Button>
    </>
  )

  return (
    <PageSheet title={title} busy={isBusy} footer={footer} isTyped={isChanged} onClose={onClose}>
      {hasSearch && (
        <View style={styles.search}>
          <SearchField placeholder="ابحث" value={search} onChangeText={setSearch} />
        </View>
      )}
      <ScrollView
        {...scroll}
        style={styles.list}
        contentContainerStyle={styles.content}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode={DISMISSED_BY}
      >
        {hint ? <Muted>{hint}</Muted> : null}
        {shown.length === 0 ? (
          <Muted role="status" size={14} align="center" style={styles.nothing}>
            {options.length === 0 ? empty : 'لا توجد نتائج'}
          </Muted>
        ) : (
          <Group>
            {inReach.map(({ value, label, detail }, index) => (
              <TickRow
                key={value}
                label={label}
                detail={detail}
                checked={ticked.has(value)}
                divided={index > 0}
                onPress={() => setTicked((before) => toggled(before, value))}
              />
            ))}
          </Group>
        )}
      </ScrollView>
    </PageSheet>
  )
}

const styles = StyleSheet.create({
  search: { marginHorizontal: 16, marginTop: 10 },
  list: { flex: 1 },
  content: { padding: 16, gap: 14 },
  nothing: { paddingVertical: 24 },
})
