/** A page sheet in which something is chosen by searching for it: a customer, a product, a device. */
import { Fragment, type PropsWithChildren, type ReactElement, type ReactNode } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'

import { NO_ROWS } from '@/core/records/lists'
import { LIMITS } from '@/core/sales/formChoices'
import type { FlowTextInputProps } from '@/ui/flow/FlowTextInput'
import { SearchField } from '@/ui/forms/SearchField'
import { LineIcon } from '@/ui/icons/LineIcon'
import { DISMISSED_BY } from '@/ui/keyboard/dismissedBy'
import { Card } from '@/ui/page/Card'
import { Loading } from '@/ui/page/Loading'
import { PageSheet, type PageSheetProps } from '@/ui/sheets/PageSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useRowsInReach } from './useRowsInReach'

type SearchSheetProps = PropsWithChildren<
  Pick<FlowTextInputProps, 'autoFocus' | 'autoCapitalize'> &
    Pick<PageSheetProps, 'title' | 'subtitle' | 'footer' | 'isTyped' | 'onClose'> & {
      placeholder: string
      text: string
      onChangeText: (text: string) => void
      /** The keyboard's search key. The keyboard stays up unless this closes it. */
      onSubmit: () => void
      /** At the end of the search field, such as a scanner's button. */
      end?: ReactNode
    }
>

export function SearchSheet(props: SearchSheetProps) {
  const { title, subtitle, footer, isTyped, onClose, placeholder, text, onSubmit, children } = props
  const { autoFocus = true } = props
  return (
    <PageSheet title={title} subtitle={subtitle} footer={footer} isTyped={isTyped} onClose={onClose}>
      <View style={styles.search}>
        <SearchField
          autoFocus={autoFocus}
          selectTextOnFocus
          autoCorrect={false}
          autoCapitalize={props.autoCapitalize}
          // What is not found can become the name of something new.
          maxLength={LIMITS.name}
          placeholder={placeholder}
          value={text}
          onChangeText={props.onChangeText}
          submitBehavior="submit"
          onSubmitEditing={onSubmit}
          end={props.end}
        />
      </View>
      {children}
    </PageSheet>
  )
}

type TypedChoiceProps = PropsWithChildren<{ name: string; hint: string; onPress: () => void }>

/** Offers the typed text itself, as something new. */
export function TypedChoice({ name, hint, onPress, children }: TypedChoiceProps) {
  const { c } = useTheme()
  return (
    <Card style={styles.typed}>
      <Pressable
        role="button"
        aria-label={`${name}، ${hint}`}
        onPress={onPress}
        style={({ pressed }) => [styles.typedRow, pressed && { backgroundColor: c.cardAlt }]}
      >
        <View style={[styles.plus, { backgroundColor: c.accent }]}>
          <LineIcon name="plus" color={c.accentInk} stroke={2.5} />
        </View>
        <View style={styles.grows}>
          <Text bold numberOfLines={1}>
            {name}
          </Text>
          <Muted size={12}>{hint}</Muted>
        </View>
      </Pressable>
      {children}
    </Card>
  )
}

type SearchResultsProps<Row> = {
  /** Absent while what is searched still loads. */
  rows: readonly Row[] | undefined
  heading?: string
  /** Said when there is no row. */
  empty?: string
  /** Under the last row, such as what is offered to those who found nothing. */
  last?: ReactNode
  children: (row: Row) => ReactElement
}

/** No row is lower. */
const RESULT_ROW_HEIGHT = 56

export function SearchResults<Row>({ rows, heading, empty, last, children: draw }: SearchResultsProps<Row>) {
  const { c } = useTheme()
  if (!rows) {
    return (
      <>
        <Loading />
        {last}
      </>
    )
  }
  return (
    <>
      {heading ? (
        <Text role="heading" aria-level={3} bold size={12} tone={c.inkSoft} style={styles.heading}>
          {heading}
        </Text>
      ) : null}
      {rows.length === 0 && empty ? (
        <Text size={14} align="center" tone={c.inkSoft} style={styles.empty}>
          {empty}
        </Text>
      ) : null}
      <RowsInReach rows={rows} last={last}>
        {draw}
      </RowsInReach>
    </>
  )
}

function RowsInReach<Row>({ rows = NO_ROWS, last, children: draw }: SearchResultsProps<Row>) {
  const [inReach, scroll] = useRowsInReach(rows, RESULT_ROW_HEIGHT)
  return (
    <ScrollView
      {...scroll}
      testID="results"
      style={styles.grows}
      keyboardShouldPersistTaps="always"
      keyboardDismissMode={DISMISSED_BY}
    >
      {inReach.map((row, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the next search writes into the rows that stand, and builds none.
        <Fragment key={place}>{draw(row)}</Fragment>
      ))}
      {last && inReach.length === rows.length ? <View style={styles.last}>{last}</View> : null}
    </ScrollView>
  )
}

type ResultRowProps = PropsWithChildren<{
  label: string
  /** Given where several rows may be chosen: the row is then a checkbox. */
  checked?: boolean
  disabled?: boolean
  onPress: () => void
}>

export function ResultRow({ label, checked, disabled, onPress, children }: ResultRowProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role={checked === undefined ? 'button' : 'checkbox'}
      aria-label={label}
      aria-checked={checked}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.result,
        { borderColor: c.ruleSoft },
        pressed && { backgroundColor: c.paperAlt },
        checked && { backgroundColor: c.accentSoft },
        disabled && styles.dimmed,
      ]}
    >
      {children}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  result: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: RESULT_ROW_HEIGHT,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  last: { marginTop: 10 },
  search: { marginHorizontal: 16, marginVertical: 10 },
  typed: { padding: 0, marginHorizontal: 16, marginBottom: 10, overflow: 'hidden' },
  typedRow: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
  },
  plus: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  grows: { flex: 1 },
  dimmed: { opacity: 0.5 },
  heading: { paddingHorizontal: 16, paddingVertical: 4 },
  empty: { padding: 32 },
})
