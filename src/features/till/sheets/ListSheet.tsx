import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { CardSheet } from '@/ui/sheets/CardSheet'
import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

type ListSheetProps = PropsWithChildren<{
  visible: boolean
  title: string
  description?: string
  /** The greatest height of the rows, which then scroll under the title. */
  listHeight?: number
  onClose: () => void
}>

/** A bottom sheet from whose rows one is chosen. */
export function ListSheet(props: ListSheetProps) {
  const { visible, title, description, listHeight = 420, onClose, children } = props
  return (
    <CardSheet hasOwnList visible={visible} label={title} onClose={onClose}>
      <View style={styles.head}>
        <Text role="heading" aria-level={2} bold size={16}>
          {title}
        </Text>
        {description && <Muted>{description}</Muted>}
      </View>
      <SheetScrollView
        style={[styles.list, { maxHeight: listHeight }]}
        contentContainerStyle={styles.content}
      >
        {children}
      </SheetScrollView>
    </CardSheet>
  )
}

const styles = StyleSheet.create({
  head: { marginBottom: 10 },
  // It reaches the card's edges, or it would cut off the focus rings of its rows.
  list: { marginHorizontal: -16 },
  content: { paddingHorizontal: 16, paddingBottom: 12 },
})
