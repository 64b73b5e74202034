import { FlashList } from '@shopify/flash-list'
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { type ActivityItem, activityPeople, activityWindow, filterActivity } from '@/core/activity/feed'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { DateFormat } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { useActivity } from '@/store/views/activity'
import { Button } from '@/ui/controls/Button'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { Muted } from '@/ui/text/Muted'
import { ActivityRowView } from './ActivityRowView'
import { FilterCard } from './FilterCard'
import type { FeedChoices } from './useFeedChoices'

const MORE = 'المزيد'

/** The newest line comes in at the top, where it should be seen and not pushed out of sight. */
const STAY_AT_TOP = { disabled: true }

/** Everything that was added, changed and deleted, the newest first. */
export function Feed({ choices, dateFormat }: { choices: FeedChoices; dateFormat?: DateFormat }) {
  const { filter, days } = choices
  const { bottom } = useSafeAreaInsets()
  const feed = useActivity()
  const people = useMemo(() => activityPeople(feed ?? NO_ROWS), [feed])
  const { shown, older } = useMemo(
    () => activityWindow(filterActivity(feed ?? NO_ROWS, filter), days, now()),
    [feed, filter, days],
  )
  const onMore = older ? choices.widen : undefined
  return (
    <FlashList
      data={shown}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <ActivityRowView row={item} dateFormat={dateFormat} />}
      keyboardShouldPersistTaps="handled"
      maintainVisibleContentPosition={STAY_AT_TOP}
      contentContainerStyle={{ paddingHorizontal: 16, paddingBottom: bottom + 24 }}
      ListHeaderComponent={
        <FilterCard
          filter={filter}
          people={people}
          isOpen={choices.isCardOpen}
          onChange={choices.setFilter}
          onToggle={choices.toggleCard}
        />
      }
      ListEmptyComponent={<NothingShown feed={feed} onMore={onMore} />}
      ListFooterComponent={shown.length > 0 ? <FeedEnd onMore={onMore} /> : null}
    />
  )
}

function NothingShown({ feed, onMore }: { feed: Rows<ActivityItem>; onMore?: () => void }) {
  if (!feed) return <LoadingCard />
  if (feed.length === 0) {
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

const styles = StyleSheet.create({ end: { gap: 12, paddingTop: 4 } })
