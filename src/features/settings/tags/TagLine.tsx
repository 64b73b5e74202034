/*
 * Shows one tag with the number of documents it stands on, and offers editing and deletion. The
 * text area and the bin are separate buttons side by side, so a tap on the bin does not open the
 * editor. Deletion first asks, and the tag's disappearance is left to the list that the parent
 * passes down.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { deleteSaleTag } from '@/books/sales/marks'
import type { SaleTag } from '@/core/settings/areaSettings'
import { counted, NOUNS } from '@/core/values/counted'
import { TagPill } from '@/features/sales/tags/TagPill'
import { showAlert } from '@/platform/device/alerts'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

type TagLineProps = {
  tag: SaleTag
  /** On how many documents it stands. */
  uses: number
  onEdit: () => void
}

export function TagLine({ tag, uses, onEdit }: TagLineProps) {
  const { c } = useTheme()
  return (
    <View style={styles.line}>
      <Pressable
        role="button"
        accessibilityHint="غيّر الاسم أو اللون"
        onPress={onEdit}
        style={({ pressed }) => [styles.tag, pressed && styles.pressed]}
      >
        <TagPill tag={tag} />
        <Muted size={11}>{uses > 0 ? `على ${counted(uses, NOUNS.document)}` : 'لم يُستعمل بعد'}</Muted>
      </Pressable>
      <IconButton label={`حذف ${tag.name}`} onPress={() => askToDelete(tag, uses)}>
        <FlatIcon name="trash-bin-trash" size={20} color={c.debt} />
      </IconButton>
    </View>
  )
}

/**
 * Nothing is deleted until the second button is pressed. The count is the one shown when the bin
 * was tapped: with 3 uses the message names three documents, with 0 it says the tag was not used.
 */
function askToDelete({ id, name }: SaleTag, uses: number): void {
  // The refusal is caught here because the alert's button does not wait for the promise.
  const remove = () => deleteSaleTag(id).catch((error) => alertRefusal(error, 'تعذّر الحذف'))
  showAlert({
    title: `حذف وسم «${name}»؟`,
    message:
      uses > 0
        ? `يُرفع عن ${counted(uses, NOUNS.document)}. المستندات نفسها لا تتغيّر.`
        : 'لم يُستعمل على أي مستند.',
    buttons: [
      { text: 'رجوع', style: 'cancel' },
      { text: 'احذف', style: 'destructive', onPress: remove },
    ],
  })
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 14 },
  tag: { flex: 1, alignItems: 'flex-start', gap: 2, paddingVertical: 12 },
  pressed: { opacity: 0.6 },
})
