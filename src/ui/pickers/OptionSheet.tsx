/*
 * Shows options in a sheet, narrows them by a search and passes the choice to its owner. The typed
 * text becomes a search key, which picks the options to show; of those, only the rows in reach are
 * drawn. Where the owner takes new words, a last row offers the text itself. A tap and the
 * keyboard's submit key end in the same two functions, which call the owner and then clear the
 * search. Closing is left to the owner, so a search that ends without a choice is still there at
 * the next opening.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { Keyboard, Platform, Pressable, type ScrollViewProps, StyleSheet, View } from 'react-native'

import { perRecord } from '@/core/records/lists'
import { searchKey } from '@/core/values/arabicText'
import { chosenState } from '@/ui/controls/chosenState'
import { SearchField } from '@/ui/forms/SearchField'
import { LineIcon } from '@/ui/icons/LineIcon'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { useListHeight } from '@/ui/sheets/useListHeight'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useRowsInReach } from './useRowsInReach'
import { usePrepared } from './useSearch'

export type PickerOption<Value extends string = string> = {
  readonly value: Value
  readonly label: string
  /** A second line, which the search reads too. */
  readonly detail?: string
  /** Drawn before the label. */
  readonly leading?: ReactNode
}

type OptionSheetProps<Value extends string> = {
  visible: boolean
  title: string | undefined
  options: readonly PickerOption<Value>[]
  /**
   * Must be the very object from the options, since the rows are compared with it by identity; an
   * equal copy would get no check mark.
   */
  chosen: PickerOption<Value> | undefined
  onChoose: (option: PickerOption<Value>) => void
  /** Offers what was searched for, where no option is called that. */
  onType?: (text: string) => void
  onClose: () => void
}

/** A longer list can be searched. */
export const MOST_WITHOUT_SEARCH = 8

/** No row is lower. */
const ROW_HEIGHT = 52

/** The list that a `Picker` opens. What was searched for stays until a choice is made. */
export function OptionSheet<Value extends string>(props: OptionSheetProps<Value>) {
  const { visible, title, options, chosen, onChoose, onType, onClose } = props
  const { c } = useTheme()
  const [search, setSearch] = useState('')
  const hasSearch = options.length > MOST_WITHOUT_SEARCH
  // Goes through the same searchKey as the labels and details, so both sides are compared in one
  // form. Without a search field it is empty, and the whole list shows.
  const query = hasSearch ? searchKey(search) : ''
  // An empty query hands back the options array itself, so no new list is made. Otherwise an
  // option stays if its label or its detail contains the query.
  const shown = useMemo(
    () => (query ? options.filter((option) => keysOf(option).some((key) => key.includes(query))) : options),
    [options, query],
  )
  // Gets options only while the sheet is open and can be searched, so a closed picker asks for no
  // keys in advance.
  usePrepared(visible && hasSearch ? options : undefined, keysOf)

  const [inReach, scroll] = useRowsInReach(shown, ROW_HEIGHT)
  // Looking through the shown options is enough: one whose label key equals the query also
  // contains it, and so has passed the filter. A partial match does not prevent the offer: with
  // only "green tea" in the list, "tea" can still be added.
  const isNew = onType && query !== '' && !shown.some((option) => searchKey(option.label) === query)
  // The trimmed text as it was typed, not its search key, so the owner gets the user's own
  // spelling.
  const typed = isNew ? search.trim() : ''

  const choose = (option: PickerOption<Value>) => {
    onChoose(option)
    setSearch('')
  }

  const takeTyped = () => {
    onType?.(typed)
    setSearch('')
  }

  const submit = () => {
    // Two entries tell none, one and several apart. A single match is chosen at once, even if the
    // typed text could also be added; with no match the typed text is taken, if it is on offer.
    // With several, only the keyboard goes away, so that the user can tap one.
    const [first, second] = shown
    if (first && !second) choose(first)
    else if (typed && !first) takeTyped()
    else Keyboard.dismiss()
  }

  // The sheet stays mounted while closed, which keeps the search, but its option rows are drawn
  // only while it is visible. The line for no results gives way when the typed text can be added.
  return (
    <CardSheet hasOwnList visible={visible} label={title} onClose={onClose}>
      {Boolean(title) && (
        <Text role="heading" aria-level={2} bold size={16} style={styles.title}>
          {title}
        </Text>
      )}
      {hasSearch && (
        <View style={styles.search}>
          <SearchField
            placeholder="ابحث"
            submitBehavior="submit"
            value={search}
            onChangeText={setSearch}
            onSubmitEditing={submit}
          />
        </View>
      )}
      <OptionScroll {...scroll}>
        {shown.length === 0 && !typed && (
          <Muted role="status" size={14} align="center" style={styles.nothing}>
            لا توجد نتائج
          </Muted>
        )}
        {visible &&
          inReach.map((option, index) => (
            <OptionRow
              key={option.value}
              option={option}
              isFirst={index === 0}
              isChosen={option === chosen}
              onPress={() => choose(option)}
            />
          ))}
        {typed !== '' && (
          <OptionRow
            option={{
              value: typed,
              label: `أضف «${typed}»`,
              leading: <LineIcon name="plus" size={16} color={c.inkSoft} />,
            }}
            isFirst={shown.length === 0}
            isChosen={false}
            onPress={takeTyped}
          />
        )}
      </OptionScroll>
    </CardSheet>
  )
}

/** What the search compares, worked out once for each option: there may be thousands. */
const keysOf = perRecord(({ label, detail = '' }: PickerOption) => [label, detail].map(searchKey))

/** A browser takes every scroll for a drag, also that of a list which the search has just shortened. */
const DRAG_CLOSES_KEYBOARD =
  Platform.OS === 'web'
    ? { onTouchMove: () => Keyboard.dismiss() }
    : ({ keyboardDismissMode: 'on-drag' } as const)

/**
 * The caller's props come after the drag handling and can replace it, while the style and content
 * style come last and cannot be replaced from outside.
 */
export function OptionScroll(props: ScrollViewProps) {
  const maxHeight = useListHeight({ most: 380, least: 120, reserved: 140 })
  return (
    <SheetScrollView
      {...DRAG_CLOSES_KEYBOARD}
      {...props}
      style={[styles.list, { maxHeight }]}
      contentContainerStyle={styles.listContent}
    />
  )
}

type OptionRowProps = { option: PickerOption; isFirst: boolean; isChosen: boolean; onPress: () => void }

/**
 * The line between rows is drawn on top of a row, so the first one goes without. The row that adds
 * typed text is first only when no option is shown.
 */
export function OptionRow({
  option: { label, detail, leading },
  isFirst,
  isChosen,
  onPress,
}: OptionRowProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={detail ? `${label}، ${detail}` : label}
      {...chosenState(isChosen)}
      onPress={onPress}
      style={({ pressed }) => [styles.target, pressed && { backgroundColor: c.paperAlt }]}
    >
      <View
        style={[
          styles.row,
          !isFirst && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft },
        ]}
      >
        {leading}
        <View style={styles.words}>
          <Text bold tone={isChosen ? c.accentFg : c.ink} numberOfLines={2}>
            {label}
          </Text>
          {Boolean(detail) && (
            <Muted size={12} numberOfLines={1}>
              {detail}
            </Muted>
          )}
        </View>
        {isChosen && <LineIcon name="check" color={c.accentFg} />}
      </View>
    </Pressable>
  )
}

/**
 * The list reaches 16 beyond the sheet's content on both sides and each row pads its words back in
 * by 16, so the pressed shade runs wider than the words.
 */
const styles = StyleSheet.create({
  title: { marginBottom: 8 },
  search: { marginBottom: 8 },
  list: { marginHorizontal: -16 },
  listContent: { paddingBottom: 8 },
  nothing: { paddingVertical: 24 },
  target: { paddingHorizontal: 16, outlineOffset: -2 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: ROW_HEIGHT, paddingVertical: 6 },
  words: { flex: 1 },
})
