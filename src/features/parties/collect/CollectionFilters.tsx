/*
 * Draws the pickers that narrow the collector's list: the lens beside the customer group and,
 * where the `salesReps` module is on, the rep beside the route. The filter itself is held by the
 * parent; a picker hands up only the field it changed. All but the lens go through `Narrowing`,
 * which sets an empty-valued choice for everything before the real options.
 */
import { StyleSheet, View } from 'react-native'

import { COLLECTION_LENSES, type CollectionFilter } from '@/core/wholesale/collections'
import { useReps } from '@/features/wholesale/useReps'
import { useHasModule, useWords } from '@/store/views/settings'
import { useRoutes } from '@/store/views/wholesale'
import { TourAnchor } from '@/ui/page/tourSlots'
import type { PickerOption } from '@/ui/pickers/OptionSheet'
import { Picker } from '@/ui/pickers/Picker'

/**
 * `onChange` gets the changed field alone, such as `{ group: 'A' }`, so the receiver must merge it
 * into the filter; putting it in the filter's place would drop the other choices.
 */
type FiltersProps = { filter: CollectionFilter; onChange: (fields: CollectionFilter) => void }

/**
 * The lenses are fixed, so their options are built once, when the module loads.
 */
const LENSES = COLLECTION_LENSES.map(({ id, label }) => ({ value: id, label }))

export function CollectionFilters({
  groups,
  filter,
  onChange,
}: FiltersProps & { groups: readonly string[] }) {
  const { customers } = useWords()
  const hasReps = useHasModule('salesReps')
  return (
    <>
      <View style={styles.pair}>
        <TourAnchor id="collections.lens" style={styles.half}>
          <Picker
            flow={false}
            title="من تعرض؟"
            value={filter.lens}
            options={LENSES}
            onChange={(lens) => onChange({ lens })}
          />
        </TourAnchor>
        <Narrowing
          title={`فئة ${customers}`}
          all="كل الفئات"
          options={groups.map((group) => ({ value: group, label: group }))}
          value={filter.group}
          onChange={(group) => onChange({ group })}
        />
      </View>
      {hasReps && <RepAndRoute filter={filter} onChange={onChange} />}
    </>
  )
}

/**
 * A picker with neither options nor a value draws nothing, and the other one then takes the full
 * width, as each half grows with `flex: 1`.
 */
function RepAndRoute({ filter, onChange }: FiltersProps) {
  const reps = useReps()
  const routes = useRoutes() ?? []
  if (reps.length + routes.length === 0) return null
  return (
    <View style={styles.pair}>
      <Narrowing
        title="المندوب"
        all="كل المندوبين"
        options={reps.map(({ uid, name }) => ({ value: uid, label: name }))}
        value={filter.repUid}
        onChange={(repUid) => onChange({ repUid })}
      />
      <Narrowing
        title="الخط"
        all="كل الخطوط"
        options={routes.map(({ id, name }) => ({ value: id, label: name }))}
        value={filter.routeId}
        onChange={(routeId) => onChange({ routeId })}
      />
    </View>
  )
}

type NarrowingProps = {
  title: string
  /** The label of the choice that narrows nothing. */
  all: string
  /**
   * The real choices only; the one that narrows nothing is put before them when the picker is
   * drawn.
   */
  options: readonly PickerOption[]
  value: string | undefined
  onChange: (value: string) => void
}

/** It stays while it narrows, even when its last option has gone, or the list could never be widened again. */
function Narrowing({ all, options, value = '', ...picker }: NarrowingProps) {
  // A missing value has become `''` by now, which is also the value of the first option. So a
  // filter never touched and one set back to everything look the same here, and both let the
  // picker go when there are no options.
  if (options.length === 0 && value === '') return null
  return (
    <View style={styles.half}>
      <Picker {...picker} flow={false} value={value} options={[{ value: '', label: all }, ...options]} />
    </View>
  )
}

const styles = StyleSheet.create({ pair: { flexDirection: 'row', gap: 8 }, half: { flex: 1 } })
