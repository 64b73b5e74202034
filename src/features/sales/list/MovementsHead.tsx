/*
 * Draws the head of the movements list from the state that `useMovements` hands down: title and
 * count, summary card, search, type row and tag picker. It keeps no filter state of its own. Each
 * control sends only the field it changes to `changeFilters`, which merges it into the chosen
 * filters; the shorter list, its count and its figures then come back through `movements`.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { NOUNS } from '@/core/values/counted'
import { CollectionClashList } from '@/features/sales/clashes/collectionClashes'
import { NumberClashList } from '@/features/sales/clashes/numberClashes'
import { useViewAs } from '@/store/writes/viewAs'
import { HeaderPill } from '@/ui/controls/HeaderPill'
import { Segmented } from '@/ui/controls/Segmented'
import { SearchField } from '@/ui/forms/SearchField'
import { PageHeader } from '@/ui/page/PageHeader'
import { TourAnchor } from '@/ui/page/tourSlots'
import { SummaryCard, type SummaryCardProps } from '@/ui/panels/SummaryCard'
import { Picker } from '@/ui/pickers/Picker'
import type { SelectionState } from '@/ui/rows/useSelection'
import { Count } from '@/ui/text/Count'
import { type MovementFigures, TYPE_FILTERS } from './movementList'
import type { MovementsState } from './useMovements'

/**
 * Exported because `MovementsTab` gives the same title to the page that an engineer sees in place
 * of this list.
 */
export const MOVEMENTS_TITLE = 'الحركات'

/** Without a selection, nothing can be selected. */
type MovementsHeadProps = { movements: MovementsState; selection: SelectionState | undefined }

/** All that stands above the first day of the list, and scrolls away with it. */
export function MovementsHead({ movements, selection }: MovementsHeadProps) {
  // `ids` holds what the filters left, so the count under the title follows the search. While
  // loading it is empty too, which is why the subtitle shows "…" then and not a count of zero.
  const { ids, isLoading, figures, filters, tagOptions, changeFilters } = movements
  const isViewing = useViewAs() !== null

  // The selection pill has two states: it enters selection, or clears it once active. `tagOptions`
  // is undefined while the business has no tags, and the type row then ends the head.
  return (
    <>
      <PageHeader
        title={MOVEMENTS_TITLE}
        subtitle={isLoading ? '…' : <Count n={ids.length} of={NOUNS.document} size={14} />}
        action={
          <>
            <HeaderPill label="المستندات" icon="documents" onPress={() => router.push('/documents')} />
            {selection && (
              <HeaderPill
                label={selection.active ? 'تم' : 'تحديد'}
                accessibilityLabel={selection.active ? 'إنهاء التحديد' : 'تحديد حركات'}
                onPress={selection.active ? selection.clear : selection.enter}
              />
            )}
          </>
        }
      />
      <View style={styles.blocks}>
        {!isViewing && <NumberClashList />}
        {!isViewing && <CollectionClashList />}
        <TourAnchor id="invoices.stats">
          <SummaryCard {...summaryOf(figures)} />
        </TourAnchor>
        <TourAnchor id="invoices.search">
          <SearchField
            placeholder="ابحث بالاسم أو رقم المستند"
            value={filters.search}
            onChangeText={(search) => changeFilters({ search })}
          />
        </TourAnchor>
      </View>
      <Segmented options={TYPE_FILTERS} value={filters.type} onChange={(type) => changeFilters({ type })} />
      {tagOptions && (
        <View style={[styles.blocks, styles.last]}>
          <Picker
            title="الوسم"
            flow={false}
            options={tagOptions}
            value={filters.tag}
            onChange={(tag) => changeFilters({ tag })}
          />
        </View>
      )}
    </>
  )
}

/**
 * The caption carries the direction, so the amount is shown without a sign: -2,000 over a mixed
 * list becomes 2,000 still to be given back. A list of returns alone arrives with a positive
 * figure, 2,000 for instance, and so needs `areReturns` to get that same caption.
 */
function summaryOf({ invoiced, collected, uncollected, areReturns }: MovementFigures): SummaryCardProps {
  const isOwedBack = areReturns || uncollected < 0
  return {
    caption: isOwedBack ? 'باقٍ للزبائن من هذه الحركات' : 'غير محصّل من هذه الحركات',
    amount: Math.abs(uncollected),
    figures: [
      { label: areReturns ? 'رجع' : 'فُوتر', amount: invoiced },
      { label: areReturns ? 'سُوّي' : 'حُصّل', amount: collected },
    ],
  }
}

const styles = StyleSheet.create({
  blocks: { gap: 12, paddingHorizontal: 16 },
  last: { paddingBottom: 12 },
})
