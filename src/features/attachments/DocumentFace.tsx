/*
 * Draws a document as a square whose side the caller gives. A thumbnail fills it when there is
 * one; otherwise an icon and a chip with the extension stand in. Both are hidden from screen
 * readers, so the caller has to supply the name.
 */
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'

import { extLabel } from '@/core/attachments/fileTypes'
import type { Attachment } from '@/core/records/attachment'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** A document as a square: the photo, or the kind of file. Whoever draws it says its name. */
export function DocumentFace({ document, size }: { document: Attachment; size: number }) {
  const { c } = useTheme()
  // Both branches use the same square, so a tile keeps its size when a thumbnail arrives.
  const square = { width: size, height: size }
  if (document.thumb) {
    return (
      <Image
        source={{ uri: document.thumb }}
        contentFit="cover"
        accessibilityLabel=""
        aria-hidden
        style={square}
      />
    )
  }
  // The icon follows the square, 28 for a side of 88, while the chip's text stays at 10.
  return (
    <View aria-hidden style={[styles.face, square, { backgroundColor: c.cardAlt }]}>
      <FlatIcon name="document-text" size={Math.round(size * 0.32)} color={c.muted} />
      <View style={[styles.chip, { backgroundColor: c.paperAlt }]}>
        <Text bold size={10} tone={c.inkSoft}>
          {extLabel(document)}
        </Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  face: { alignItems: 'center', justifyContent: 'center', gap: 2 },
  chip: { paddingHorizontal: 6, borderRadius: 6 },
})
