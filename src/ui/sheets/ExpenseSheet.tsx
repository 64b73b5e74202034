import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import type { BottomSheetProps } from './BottomSheet'
import { CardSheet } from './CardSheet'
import { SheetScrollView } from './SheetScrollView'
import { useListHeight } from './useListHeight'

type ExpenseSheetProps = Pick<BottomSheetProps, 'visible' | 'busy' | 'onClose' | 'onClosed' | 'children'> & {
  title: string
  description?: ReactNode
}

/** The bottom sheet for a short form of any kind. */
export function ExpenseSheet({ title, description, children, ...sheet }: ExpenseSheetProps) {
  const maxHeight = useListHeight({ most: 560, least: 160, reserved: 56 })
  return (
    <CardSheet {...sheet} hasOwnList label={title}>
      <SheetScrollView style={[styles.scroll, { maxHeight }]} contentContainerStyle={styles.content}>
        <Text role="heading" aria-level={2} bold size={16}>
          {title}
        </Text>
        {typeof description === 'string' ? description !== '' && <Muted>{description}</Muted> : description}
        <View style={styles.form}>{children}</View>
      </SheetScrollView>
    </CardSheet>
  )
}

export const sheetStyles = StyleSheet.create({ buttons: { flexDirection: 'row', gap: 8 } })

const styles = StyleSheet.create({
  // It reaches the card's edges, or it would cut off the focus rings and shadows of what it holds.
  scroll: { marginHorizontal: -16 },
  content: { paddingHorizontal: 16, paddingBottom: 12 },
  form: { gap: 14, marginTop: 12 },
})
