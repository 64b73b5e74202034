/** The menu: the dishes by category with what is set for them, and the groups of options that they share. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useWords } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { LineIcon } from '@/ui/icons/LineIcon'
import { ModuleGate } from '@/ui/page/ModuleGate'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Dishes } from './Dishes'
import { OptionGroups } from './OptionGroups'

/**
 * The values also make up the type Tab. `as const` keeps them as literals; without it Tab would be
 * any string.
 */
const TABS = [
  { value: 'items', label: 'الأصناف' },
  { value: 'groups', label: 'الإضافات والاختيارات' },
] as const

type Tab = (typeof TABS)[number]['value']

/**
 * What the plus button is called and opens on each tab. `satisfies` makes the compiler ask for an
 * entry here when a tab is added.
 */
const NEW = {
  items: { label: 'صنف جديد', open: () => router.push('/product') },
  groups: { label: 'مجموعة جديدة', open: () => router.push('/menu/group') },
} as const satisfies Record<Tab, object>

const SWITCHED_OFF = {
  icon: 'notebook',
  title: 'المنيو غير مفعّل',
  body: 'فعّل «المنيو والإضافات» من «نوع النشاط» في الإعدادات.',
} as const

/**
 * The title follows the word that the business uses for its items. Menu is a component of its own,
 * so its hooks and state start only when the gate renders it.
 */
export function MenuPage() {
  const title = useWords().items === 'المنيو' ? 'المنيو والإضافات' : 'الأحجام والإضافات'
  return (
    <ModuleGate module="menu" title={title} off={SWITCHED_OFF}>
      <Menu title={title} />
    </ModuleGate>
  )
}

/**
 * Holds the chosen tab and the search, and gives both lists the same way to add that the header
 * has.
 */
function Menu({ title }: { title: string }) {
  const { c } = useTheme()
  const [tab, setTab] = useState<Tab>('items')
  // Kept here and not in Dishes, which is unmounted while the groups are shown. The search is
  // therefore still there on coming back to the dishes.
  const [query, setQuery] = useState('')
  // Whatever he filled in there would be refused.
  const mayAdd = useViewAs() === null

  const { label, open } = NEW[tab]
  // One value governs every way to add: when it is undefined the header has no button, and neither
  // list is given a handler.
  const add = mayAdd ? open : undefined
  return (
    <Screen>
      <PageHeader
        back
        title={title}
        subtitle="الأحجام والإضافات و«بدون»، وما نفد اليوم"
        action={
          add && (
            <TourAnchor id="menu.new">
              <IconButton label={label} onPress={add}>
                <LineIcon name="plus" size={20} color={c.inkSoft} />
              </IconButton>
            </TourAnchor>
          )
        }
      />
      <TourAnchor id="menu.tabs" style={styles.tabs}>
        <Segmented options={TABS} value={tab} onChange={setTab} />
      </TourAnchor>
      <View style={styles.content}>
        {tab === 'items' ? (
          <Dishes query={query} onSearch={setQuery} onAdd={add} />
        ) : (
          <OptionGroups onAdd={add} />
        )}
      </View>
      <ModuleTour id="menu" />
    </Screen>
  )
}

/**
 * The content takes the height that the header and the tabs leave.
 */
const styles = StyleSheet.create({
  tabs: { paddingHorizontal: 16, paddingBottom: 12 },
  content: { flex: 1 },
})
