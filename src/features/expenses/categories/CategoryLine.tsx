/*
 * Draws one expense category as a row: a link to the expenses filtered by it, chips for its state,
 * and a menu. The menu's writes go through `act`, together with the message for that change, while
 * renaming is handed to the parent by `onEdit`. Whether the category can be deleted depends on the
 * parent, which says if it is in use.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import { archiveCategory, deleteCategory } from '@/books/expenses/categories'
import type { Category } from '@/core/expenses/category'
import { costKindLabel, costKindOf } from '@/core/projects/costKinds'
import { useHasModule } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { MoreMenu } from '@/ui/rows/menu'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Act } from './ExpenseCategories'

/**
 * `isUsed` decides whether deletion is offered, so the parent has to work it out before drawing
 * the row.
 */
type CategoryLineProps = { category: Category; isUsed: boolean; act: Act; onEdit: () => void }

/** A tap shows its expenses. */
export function CategoryLine({ category, isUsed, act, onEdit }: CategoryLineProps) {
  const { c } = useTheme()
  const hasProjects = useHasModule('projects')
  const { id, name, archived } = category
  // Null without the projects module, which also keeps the chip away. The kind 'other' gets no
  // chip either, as it is the ordinary case.
  const costKind = hasProjects ? costKindOf(category) : null

  // One entry of the two is shown, according to the present state, so the same place in the menu
  // hides a category and brings it back.
  const hide: MenuChoice = archived
    ? {
        key: 'show',
        label: 'إظهار',
        icon: 'eye',
        onPress: () => act(() => archiveCategory(id, false), 'ظهر النوع'),
      }
    : {
        key: 'hide',
        label: 'إخفاء',
        icon: 'eye-closed',
        onPress: () => act(() => archiveCategory(id, true), 'أُخفي النوع'),
      }
  // Put in the menu only while no expense uses the category; a used one can still be hidden, which
  // leaves its record in place.
  const deletion: MenuChoice = {
    key: 'delete',
    label: 'حذف',
    icon: 'trash-bin-trash',
    danger: true,
    onPress: () => act(() => deleteCategory(id), 'حُذف النوع'),
  }

  return (
    <View style={styles.line}>
      <Pressable
        role="link"
        aria-label={name}
        onPress={() => router.push({ pathname: '/expenses', params: { category: id } })}
        style={({ pressed }) => [styles.name, pressed && { backgroundColor: c.cardAlt }]}
      >
        <Text bold numberOfLines={1} tone={archived ? c.muted : c.ink} style={styles.shrinks}>
          {name}
        </Text>
        {archived && <Chip>مخفي</Chip>}
        {costKind && costKind !== 'other' && <Chip tone="accent">{costKindLabel(costKind)}</Chip>}
      </Pressable>
      <MoreMenu
        label={`خيارات ${name}`}
        items={[
          { key: 'rename', label: 'تغيير الاسم', icon: 'pen-new-square', onPress: onEdit },
          hide,
          ...(isUsed ? [] : [deletion]),
        ]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingEnd: 12 },
  name: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 54,
    paddingStart: 16,
  },
  shrinks: { flexShrink: 1 },
})
