/** The cuts on sale prices that run for some days: which run now, which are to come, and which are over. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Promotion } from '@/core/catalogue/promotions'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { usePromotions } from '@/store/views/prices'
import { useViewAs } from '@/store/writes/viewAs'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { RecordList } from '@/ui/rows/RecordList'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { PromotionForm } from './PromotionForm'
import { PromotionRow } from './PromotionRow'
import { usePromotionActions } from './usePromotionActions'

export function Promotions() {
  // Undefined shows the list, 'new' an empty form, and a promotion the form filled with it.
  const [edited, setEdited] = useState<Promotion | 'new'>()
  if (!edited) return <PromotionList onEdit={setEdited} />
  // The form knows a new promotion by `undefined`, so 'new' is translated here. `onDone` clears
  // the state, which brings the list back.
  return (
    <PromotionForm promotion={edited === 'new' ? undefined : edited} onDone={() => setEdited(undefined)} />
  )
}

/**
 * `onEdit` is used in three places: the add button, a press on a row, and the actions that
 * `usePromotionActions` builds for each promotion.
 */
function PromotionList({ onEdit }: { onEdit: (promotion: Promotion | 'new') => void }) {
  const { c } = useTheme()
  const promotions = usePromotions()
  const actionsOf = usePromotionActions(onEdit)
  // Whatever he filled in there would be refused.
  const add = useViewAs() === null ? () => onEdit('new') : undefined

  // Without `add` there is no button in the header, and the empty state below gets no action to
  // run either.
  const addButton = add && (
    <TourAnchor id="promotions.new">
      <IconButton label="تخفيض جديد" onPress={add}>
        <LineIcon name="plus" size={20} color={c.inkSoft} />
      </IconButton>
    </TourAnchor>
  )
  const none = (
    <EmptyState
      icon="bag"
      title="لا توجد تخفيضات بعد"
      body="أضف تخفيض الموسم أو التصفية."
      action="تخفيض جديد"
      onAction={add}
    />
  )

  // The tour is mounted only once `promotions` is there. An empty list counts as there, so the
  // tour also comes up before the first promotion has been added.
  return (
    <Screen>
      <PageHeader
        title="التخفيضات"
        subtitle="تُطبّق في نقطة البيع تلقائيًا خلال مدتها"
        back
        action={addButton}
      />
      <RecordList rows={promotions} keyOf={({ id }) => id} tourId="promotions.list" empty={none}>
        {(promotion) => (
          <View style={styles.row}>
            <PromotionRow
              promotion={promotion}
              actions={actionsOf(promotion)}
              onPress={() => onEdit(promotion)}
            />
          </View>
        )}
      </RecordList>
      {promotions && <ModuleTour id="promotions" />}
    </Screen>
  )
}

/**
 * The gap between cards is padding on the wrapper of each row, so the card itself needs no outer
 * margin.
 */
const styles = StyleSheet.create({ row: { paddingBottom: 12 } })
