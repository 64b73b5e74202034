/*
 * Draws one row of the tag sheet as a checkbox with three states. The two counts decide the state:
 * no carriers leaves the box empty, a full count fills it with a check, and anything between shows
 * a minus and reports "mixed" to assistive technology. The row keeps no state of its own, so after
 * a tap it changes only when new counts come in.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { tagColors } from '@/core/sales/saleTags'
import type { SaleTag } from '@/core/settings/areaSettings'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TagPill } from './TagPill'

type TagChoiceProps = {
  tag: SaleTag
  /** How many of the documents carry it. */
  carriers: number
  documents: number
  onPress: () => void
}

/** One tag of the tag sheet, ticked for all of its documents, for some or for none. */
export function TagChoice({ tag, carriers, documents, onPress }: TagChoiceProps) {
  const { c, isDark } = useTheme()
  const { fg } = tagColors(tag.color, isDark)
  // The test for more than zero keeps the box empty when there are no documents, where 0 === 0
  // would otherwise tick it. With 2 carriers of 3 documents this is false and isOnSome is true.
  const isOnAll = carriers > 0 && carriers === documents
  const isOnSome = carriers > 0 && !isOnAll

  return (
    <Pressable
      role="checkbox"
      aria-label={tag.name}
      aria-checked={isOnSome ? 'mixed' : isOnAll}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View
        style={[styles.box, { borderColor: carriers > 0 ? fg : c.rule }, isOnAll && { backgroundColor: fg }]}
      >
        {isOnAll && <LineIcon name="check" size={14} stroke={3.2} color={c.accentInk} />}
        {isOnSome && <LineIcon name="minus" size={14} stroke={3.2} color={fg} />}
      </View>
      <TagPill tag={tag} />
      {documents > 1 && carriers > 0 && (
        <Muted size={12} align="end" grow>{`${carriers} من ${documents}`}</Muted>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 48 },
  pressed: { opacity: 0.6 },
  box: {
    width: 22,
    height: 22,
    borderWidth: 2,
    borderRadius: 7,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
