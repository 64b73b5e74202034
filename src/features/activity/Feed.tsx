/*
 * Turns the activity list into rows: the filter narrows it, then `activityWindow` cuts it to the
 * chosen number of days. Feed holds no choices itself; the filter card and the button for more
 * call back into `choices`, and the new values run through the same memo.
 */
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import { activityPeople, activityWindow, filterActivity } from '@/core/activity/feed'
import { NO_ROWS } from '@/core/records/lists'
import type { DateFormat } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { useActivity } from '@/store/views/activity'
import { Button } from '@/ui/controls/Button'
import { EmptyState } from '@/ui/page/EmptyState'
import { RecordList } from '@/ui/rows/RecordList'
import { Muted } from '@/ui/text/Muted'
import { ActivityRowView } from './ActivityRowView'
import { FilterCard } from './FilterCard'
import type { FeedChoices } from './useFeedChoices'

const MORE = 'المزيد'

/** Everything that was added, changed and deleted, the newest first. */
export function Feed({ choices, dateFormat }: { choices: FeedChoices; dateFormat?: DateFormat }) {
  const { filter, days } = choices
  const feed = useActivity()
  // Taken from the whole feed and not from the filtered rows, so choosing one person leaves the
  // others on offer.
  const people = useMemo(() => activityPeople(feed ?? NO_ROWS), [feed])
  // Filtering first means `older` is worked out from matching items alone. `now()` is read only
  // when a dependency changes, so the passing of time does not by itself move the window.
  const { shown, older } = useMemo(
    () => activityWindow(filterActivity(feed ?? NO_ROWS, filter), days, now()),
    [feed, filter, days],
  )
  // Undefined once nothing older is left, which removes the button from FeedEnd and gives
  // EmptyState no handler.
  const onMore = older ? choices.widen : undefined
  // `feed && shown` stays undefined until the feed exists, which keeps loading distinct from an
  // empty result. `isNew` likewise needs a loaded feed of length 0.
  return (
    <RecordList
      rows={feed && shown}
      keyOf={({ id }) => id}
      head={
        <View style={styles.inset}>
          <FilterCard
            filter={filter}
            people={people}
            isOpen={choices.isCardOpen}
            onChange={choices.setFilter}
            onToggle={choices.toggleCard}
          />
        </View>
      }
      empty={<NothingShown isNew={feed?.length === 0} onMore={onMore} />}
      foot={shown.length > 0 ? <FeedEnd onMore={onMore} /> : null}
    >
      {(row) => <ActivityRowView row={row} dateFormat={dateFormat} />}
    </RecordList>
  )
}

function NothingShown({ isNew, onMore }: { isNew: boolean; onMore?: () => void }) {
  if (isNew) {
    return <EmptyState icon="clock" title="لا نشاط بعد" body="كل تغيير في الدفتر يظهر هنا باسم من فعله." />
  }
  const body = onMore ? 'لا شيء بهذه الشروط في آخر تسعين يومًا.' : 'لا شيء بهذه الشروط.'
  return <EmptyState icon="clock" title="لا شيء هنا" body={body} action={MORE} onAction={onMore} />
}

function FeedEnd({ onMore }: { onMore?: () => void }) {
  return (
    <View style={styles.end}>
      {onMore && (
        <Button variant="secondary" onPress={onMore}>
          {MORE}
        </Button>
      )}
      <Muted size={12} align="center">
        يُحفظ السجل لسنة واحدة.
      </Muted>
    </View>
  )
}

const styles = StyleSheet.create({
  inset: { paddingHorizontal: 16 },
  end: { gap: 12, paddingHorizontal: 16, paddingTop: 4 },
})
