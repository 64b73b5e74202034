import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { NOUNS } from '@/core/values/counted'
import { NumberClashList } from '@/features/sales/clashes/numberClashes'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { Segmented } from '@/ui/controls/Segmented'
import { SearchField } from '@/ui/forms/SearchField'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { PageHeader } from '@/ui/page/PageHeader'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Picker } from '@/ui/pickers/Picker'
import type { SelectionState } from '@/ui/rows/useSelection'
import { Count } from '@/ui/text/Count'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { TYPE_FILTERS } from './movementList'
import { OutstandingCard } from './OutstandingCard'
import type { MovementsState } from './useMovements'

export const MOVEMENTS_TITLE = 'الحركات'

type MovementsHeadProps = { movements: MovementsState; selection: SelectionState }

/** All that stands above the first day of the list, and scrolls away with it. */
export function MovementsHead({ movements, selection }: MovementsHeadProps) {
  const { ids, isLoading, figures, filters, tagOptions, changeFilters } = movements
  const { c } = useTheme()
  const can = useCapabilities()
  const isViewing = useViewAs() !== null
  const maySelect = (can.deleteDocuments || can.sell) && !isViewing

  return (
    <>
      <PageHeader
        title={MOVEMENTS_TITLE}
        subtitle={isLoading ? '…' : <Count n={ids.length} of={NOUNS.document} size={14} />}
        action={
          <>
            <Pill
              label="المستندات"
              icon={<FlatIcon name="documents" size={16} color={c.accentFg} />}
              onPress={() => router.push('/documents')}
            />
            {maySelect && (
              <Pill
                label={selection.active ? 'تم' : 'تحديد'}
                spoken={selection.active ? 'إنهاء التحديد' : 'تحديد حركات'}
                onPress={selection.active ? selection.clear : selection.enter}
              />
            )}
          </>
        }
      />
      <View style={styles.blocks}>
        {!isViewing && <NumberClashList />}
        <TourAnchor id="invoices.stats">
          <OutstandingCard figures={figures} />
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

type PillProps = { label: string; spoken?: string; icon?: ReactNode; onPress: () => void }

function Pill({ label, spoken = label, icon, onPress }: PillProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={spoken}
      onPress={onPress}
      style={({ pressed }) => [styles.target, pressed && styles.pressed]}
    >
      <View style={[styles.pill, { backgroundColor: c.accentSoft }]}>
        {icon}
        <Text bold size={13} tone={c.accentFg}>
          {label}
        </Text>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  blocks: { gap: 12, paddingHorizontal: 16 },
  last: { paddingBottom: 12 },
  target: { minHeight: TOUCH_TARGET, justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minWidth: 60,
    minHeight: 34,
    paddingHorizontal: 12,
    borderRadius: 17,
  },
})
