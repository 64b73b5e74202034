/*
 * Draws the trash as one card for each group of deleted items. The items pass through a filter for
 * the acting user, then through the grouping, and the list takes the groups. Restoring and purging
 * come from one hook: its busy state disables the cards, and its lines tell above the list how the
 * last action went.
 */
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import { trashDays } from '@/books/frame/writeTrash'
import { useTrash } from '@/books/trash/useTrash'
import { isShownTo } from '@/core/trash/restoreChecks'
import { trashGroups } from '@/core/trash/trashItem'
import { counted, NOUNS } from '@/core/values/counted'
import { useActingUid, useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { Card } from '@/ui/page/Card'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { RecordList } from '@/ui/rows/RecordList'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { TrashGroupCard } from './TrashGroupCard'
import { useTrashActions } from './useTrashActions'

/**
 * The cut is made at the end, and the count of what went comes first in the lines, so the count is
 * kept. Of nine lines, the first six are shown.
 */
const MOST_RESULT_LINES = 6

/** What was deleted from the books and can still come back. */
export function TrashScreen() {
  const items = useTrash()
  const can = useCapabilities()
  const uid = useActingUid()
  // The filter has to come before the grouping, so that a group is built only from items this user
  // may see. Until there are items the result stays empty-handed too, and the list is left out
  // altogether, so that a trash still being read is not called empty.
  const groups = useMemo(
    () => items && trashGroups(items.filter((item) => isShownTo(item, can, uid))),
    [items, can, uid],
  )
  const { isBusy, lines, restore, askToPurge } = useTrashActions()
  // Viewing as another member disables the cards in the same way as a running action does.
  const isViewing = useViewAs() !== null
  // One text serves the header and the empty state, so both name the same number of days.
  const days = counted(trashDays(), NOUNS.day)

  return (
    <Screen>
      <PageHeader title="سلة المحذوفات" subtitle={`ما حُذف يبقى هنا ${days}، ثم يُحذف نهائيًا`} back />
      {isViewing && (
        <Muted style={styles.block}>
          أنت تعرض التطبيق كأحد الأعضاء: الاستعادة والحذف متوقفان في هذا الوضع.
        </Muted>
      )}
      {/* Outside the list, so that it is seen however far that was scrolled. */}
      <View role="status" aria-live="polite">
        {lines.length > 0 && (
          <View style={styles.block}>
            <Card>
              <Text size={13}>{lines.slice(0, MOST_RESULT_LINES).join('\n')}</Text>
            </Card>
          </View>
        )}
      </View>
      {groups && (
        <RecordList
          rows={groups}
          keyOf={({ groupId }) => groupId}
          empty={<EmptyState icon="trash-can" title="السلة فارغة" body={`ما تحذفه يبقى هنا ${days}.`} />}
        >
          {(group) => (
            <View style={styles.group}>
              <TrashGroupCard
                group={group}
                disabled={isBusy || isViewing}
                onRestore={restore}
                onPurge={askToPurge}
              />
            </View>
          )}
        </RecordList>
      )}
    </Screen>
  )
}

const styles = StyleSheet.create({
  block: { paddingHorizontal: 16, paddingBottom: 12 },
  group: { paddingBottom: 12 },
})
