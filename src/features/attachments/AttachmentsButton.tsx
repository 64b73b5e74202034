/*
 * Draws a pill in a record's row that leads to the attachments route, with the record's ref as its
 * parameter. Two hooks feed it: the capabilities decide whether it is drawn at all, and the count
 * decides its colours, its figure and its spoken label.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import { ATTACHMENT_NOUN } from '@/core/attachments/fileTypes'
import { canSeeDocument } from '@/core/attachments/references'
import type { RecordRef } from '@/core/records/attachment'
import { counted } from '@/core/values/counted'
import { useCapabilities } from '@/store/team/capabilities'
import { useAttachmentCount } from '@/store/views/attachments'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

/** In the row of a record: how many attachments it has, and the way to them. */
export function AttachmentsButton({ recordRef }: { recordRef: RecordRef }) {
  const { c } = useTheme()
  const can = useCapabilities()
  const count = useAttachmentCount(recordRef)
  // This return has to stay below the hooks, since React needs them called in the same order on
  // each render. The check gets an object that holds nothing but this record's ref.
  if (!canSeeDocument({ refs: [recordRef] }, can)) return null
  // With 3 attachments the pill shows the figure in the accent colours; with 0 it is a muted
  // paperclip without a figure, and the label offers to add one.
  const hasAny = count > 0
  return (
    <Pressable
      role="button"
      aria-label={hasAny ? `المرفقات: ${counted(count, ATTACHMENT_NOUN)}` : 'إضافة مرفق'}
      onPress={() => router.push({ pathname: '/attachments', params: { ref: recordRef } })}
      style={({ pressed }) => [styles.target, pressed && styles.pressed]}
    >
      <View style={[styles.pill, { backgroundColor: hasAny ? c.accentSoft : c.paperAlt }]}>
        <FlatIcon name="paperclip" size={14} color={hasAny ? c.accentFg : c.muted} />
        {hasAny && (
          <Num bold size={12} tone={c.accentFg}>
            {count}
          </Num>
        )}
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  target: { minWidth: TOUCH_TARGET, minHeight: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    minWidth: 30,
    minHeight: 26,
    paddingHorizontal: 8,
    borderRadius: 13,
  },
})
