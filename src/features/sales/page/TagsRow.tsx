/*
 * Shows the tags of one document, either as plain pills or as a pressable row that leads to the
 * tag sheet. The sheet works on a list of document ids, so pressing the row hands it a list with
 * this one id, and closing it puts the empty list back. The new tags are not returned here; the
 * row shows whatever its tags prop holds.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { SaleTag } from '@/core/settings/areaSettings'
import { TagPill } from '@/features/sales/tags/TagPill'
import { TagSheet } from '@/features/sales/tags/TagSheet'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

type TagsRowProps = { invoiceId: RecordId; tags: readonly SaleTag[]; mayChange: boolean }

/** A document's tags, and for those who may change them the way to the tag sheet. */
export function TagsRow({ invoiceId, tags, mayChange }: TagsRowProps) {
  const { c } = useTheme()
  // Doubles as the open state of the sheet: NO_ROWS until the row is pressed, then [invoiceId],
  // then NO_ROWS again on close.
  const [tagged, setTagged] = useState<readonly RecordId[]>(NO_ROWS)
  const hasTags = tags.length > 0
  const pills = tags.map((tag) => <TagPill key={tag.id} tag={tag} />)
  // Without the right to change tags there is no press target and no sheet, and an untagged
  // document renders nothing. This return has to stay below the hooks.
  if (!mayChange) return hasTags && <View style={styles.pills}>{pills}</View>

  return (
    <>
      <Pressable
        role="button"
        aria-label={hasTags ? `الوسوم: ${tags.map(({ name }) => name).join('، ')}. تغيير` : 'أضف وسمًا'}
        onPress={() => setTagged([invoiceId])}
        style={({ pressed }) => [
          styles.row,
          { backgroundColor: pressed ? c.cardAlt : c.card, borderColor: c.ruleSoft },
        ]}
      >
        <FlatIcon name="tag-price" size={20} color={c.muted} />
        <View style={[styles.pills, styles.grows]}>
          {hasTags ? pills : <Muted>أضف وسمًا، مثل «تم الترحيل»</Muted>}
        </View>
        <Text bold size={13.5} tone={c.accentFg}>
          {hasTags ? 'تغيير' : 'وسم'}
        </Text>
      </Pressable>
      <TagSheet invoiceIds={tagged} onClose={() => setTagged(NO_ROWS)} />
    </>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 52,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: radius,
  },
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  grows: { flex: 1 },
})
