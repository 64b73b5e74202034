/*
 * Lists the groups of options, each with a line on its rule and its use, and opens the pressed one
 * by id. The menu is read beside the groups because groupHint counts the dishes that are linked to
 * each group.
 */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import type { ModifierGroup } from '@/core/catalogue/menu'
import { useMenu, useModifierGroups } from '@/store/views/lists'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { groupHint } from './menuList'

const open = ({ id }: ModifierGroup) => router.push({ pathname: '/menu/group', params: { id } })

export function OptionGroups({ onAdd }: { onAdd: (() => void) | undefined }) {
  const { bottom } = useSafeAreaInsets()
  const menu = useMenu()
  const groups = useModifierGroups()
  // Loading is tested before emptiness, so that nobody is told there are no groups while they are
  // still on their way.
  if (!menu || !groups) return <LoadingCard style={styles.loading} />
  if (groups.length === 0)
    return (
      <EmptyState
        icon="notebook"
        title="لا مجموعات بعد"
        body="اختيارات مع الطبق، مثل الإضافات أو «بدون بصل»."
        action="أضف مجموعة"
        onAction={onAdd}
      />
    )
  // The inset of the device is added to the page's own space, so the last row can be scrolled
  // clear of the bottom edge: an inset of 34 gives 58.
  return (
    <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}>
      <Section>المجموعات</Section>
      <Group>
        {groups.map((group, at) => (
          <Row
            key={group.id}
            divided={at > 0}
            label={group.name}
            hint={groupHint(group, menu)}
            onPress={() => open(group)}
          />
        ))}
        {onAdd && <Row divided icon="document-add" label="مجموعة جديدة" onPress={onAdd} />}
      </Group>
    </FormScroll>
  )
}

const styles = StyleSheet.create({
  loading: { marginHorizontal: 16 },
  page: { paddingHorizontal: 16 },
})
