/*
 * Shows the tags for editing, with a card for adding new ones below, or a notice to those who may
 * not manage settings. The list is read from the settings once and handed to both parts. Each row
 * is either a line to read or an editor, depending on a single id held by the list. A changed tag
 * is saved by writing the whole list back with that tag replaced.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveSaleTags } from '@/books/sales/marks'
import type { RecordId } from '@/core/records/record'
import { saleTagsOf } from '@/core/sales/saleTags'
import type { SaleTag } from '@/core/settings/areaSettings'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { useTagUses } from '@/store/views/saleTags'
import { useSetting } from '@/store/views/settings'
import { alertRefusal } from '@/ui/notices/refusals'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { StatePage } from '@/ui/page/StatePage'
import { Group } from '@/ui/settings/Group'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { NewTagCard } from './NewTagCard'
import { TagEditor } from './TagEditor'
import { TagLine } from './TagLine'

const TITLE = 'الوسوم'

const LOCKED = {
  icon: 'lock',
  title: 'الوسوم يضيفها صاحب النشاط',
  body: 'تستطيع وضع الوسوم الموجودة على الفواتير ورفعها عنها، ويضيف صاحب النشاط وسمًا جديدًا من هنا.',
} as const

/** Where the business's tags are made, changed and deleted. They are put on documents elsewhere. */
export function SaleTagsScreen() {
  const { roleKnown } = useActingRole()
  const { manageSettings } = useCapabilities()
  const tags = saleTagsOf({ saleTags: useSetting('saleTags') })
  // The notice waits until the role is known. Without that check an owner could see the locked
  // page for a moment while the role loads.
  if (roleKnown && !manageSettings) return <StatePage title={TITLE} empty={LOCKED} />
  return (
    <SettingsPage title={TITLE} subtitle="علامات تضعها على الفواتير، مثل «تم الترحيل»">
      <View style={styles.page}>
        <TagList tags={tags} />
        <NewTagCard tags={tags} />
      </View>
    </SettingsPage>
  )
}

function TagList({ tags }: { tags: readonly SaleTag[] }) {
  const { c } = useTheme()
  const uses = useTagUses()
  // One id and not a flag for each row, so opening a second editor closes the first, along with
  // any name typed there but not saved.
  const [editedId, setEditedId] = useState<RecordId>()
  // The hooks stand above this return because React needs them called in the same order at each
  // render.
  if (!uses) return <LoadingCard />

  // Tags are matched by id, so a new name still finds its place and the order stays. With tags 1,
  // 2, 3 and a changed 2, the list written is 1, changed 2, 3.
  const replace = (changed: SaleTag) =>
    saveSaleTags(tags.map((tag) => (tag.id === changed.id ? changed : tag))).catch(alertRefusal)

  return (
    <Group>
      {tags.length === 0 && <Muted style={styles.none}>لا وسوم بعد. أضف أول وسم أدناه.</Muted>}
      {tags.map((tag, index) => (
        <View key={tag.id} style={index > 0 && [styles.divided, { borderColor: c.ruleSoft }]}>
          {tag.id === editedId ? (
            <TagEditor tag={tag} onChange={replace} onClose={() => setEditedId(undefined)} />
          ) : (
            <TagLine tag={tag} uses={uses.get(tag.id) ?? 0} onEdit={() => setEditedId(tag.id)} />
          )}
        </View>
      ))}
    </Group>
  )
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  none: { padding: 16 },
  divided: { borderTopWidth: StyleSheet.hairlineWidth },
})
