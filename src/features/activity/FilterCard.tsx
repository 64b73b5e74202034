/*
 * Shows the current filter as one line that folds out into three pickers. It is fully controlled:
 * the filter and the open state come in as props, and changes go out through the callbacks. The
 * summary is derived from that same filter, so it holds while the card is folded too.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { ACTION_LABEL } from '@/core/activity/feed'
import { ACTIVITY_KINDS } from '@/core/activity/kinds'
import { TextLink } from '@/ui/forms/TextLink'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import type { PickerOption } from '@/ui/pickers/OptionSheet'
import { Picker } from '@/ui/pickers/Picker'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ANY, type FeedFilter, filterSummary, isFeedFiltered, NO_FILTER, type Person } from './wording'

type FilterCardProps = {
  filter: FeedFilter
  /**
   * Serves twice: as the choices of a picker, and to turn the uid in `filter.by` into a name for
   * the summary.
   */
  people: readonly Person[]
  isOpen: boolean
  /**
   * Receives a complete filter. Each picker copies the current one and replaces a single field, so
   * the other two choices survive.
   */
  onChange: (filter: FeedFilter) => void
  onToggle: () => void
}

/**
 * The actions are written out to fix their order, so one added to the union does not show up here
 * by itself.
 */
const ACTIONS: readonly PickerOption<FeedFilter['action']>[] = [
  { value: '', label: ANY.action },
  ...(['create', 'edit', 'delete'] as const).map((value) => ({ value, label: ACTION_LABEL[value] })),
]

const KINDS: readonly PickerOption[] = [{ value: '', label: ANY.coll }, ...ACTIVITY_KINDS]

export function FilterCard({ filter, people, isOpen, onChange, onToggle }: FilterCardProps) {
  const { c } = useTheme()
  // With action 'edit' and the rest empty, this joins the label of 'edit', `ANY.by` and
  // `ANY.coll`. A uid that is not among `people` gives a general word.
  const summary = filterSummary(filter, people)
  // The uid is the value and the name only the label, so two people of the same name remain
  // separate choices.
  const persons = [
    { value: '', label: ANY.by },
    ...people.map(({ uid, name }) => ({ value: uid, label: name })),
  ]
  return (
    <Card style={styles.card}>
      <Pressable
        role="button"
        aria-label={`تصفية: ${summary}`}
        aria-expanded={isOpen}
        onPress={onToggle}
        style={styles.head}
      >
        <Text bold>تصفية</Text>
        <Text size={12.5} numberOfLines={1} tone={isFeedFiltered(filter) ? c.accentFg : c.muted} grow>
          {summary}
        </Text>
        <LineIcon name={isOpen ? 'up' : 'down'} color={c.muted} />
      </Pressable>
      {isOpen && (
        <View style={styles.pickers}>
          <Picker
            label="الحركة"
            flow={false}
            options={ACTIONS}
            value={filter.action}
            onChange={(action) => onChange({ ...filter, action })}
          />
          <Picker
            label="من"
            flow={false}
            placeholder={ANY.by}
            options={persons}
            value={filter.by}
            onChange={(by) => onChange({ ...filter, by })}
          />
          <Picker
            label="النوع"
            flow={false}
            placeholder={ANY.coll}
            options={KINDS}
            value={filter.coll}
            onChange={(coll) => onChange({ ...filter, coll })}
          />
          {isFeedFiltered(filter) && <TextLink label="مسح التصفية" onPress={() => onChange(NO_FILTER)} />}
        </View>
      )}
    </Card>
  )
}

/**
 * The card has no padding of its own, so the pressable head reaches its edges; `head` and
 * `pickers` each bring their own 14 at the sides.
 */
const styles = StyleSheet.create({
  card: { marginBottom: 12, padding: 0 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 52, paddingHorizontal: 14 },
  pickers: { gap: 12, paddingHorizontal: 14, paddingBottom: 14 },
})
