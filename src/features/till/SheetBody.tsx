import type { PropsWithChildren, ReactNode, Ref } from 'react'
import { type ScrollView, type ScrollViewProps, StyleSheet, useWindowDimensions, View } from 'react-native'

import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { useListHeight } from '@/ui/sheets/useListHeight'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type SheetBodyProps = PropsWithChildren<{
  title: string
  hint?: string
  /** Stands beside the title. */
  aside?: ReactNode
  /** Stands over what scrolls. */
  search?: ReactNode
  foot?: ReactNode
  /** Its foot is tall, and needs some of the room. */
  isShort?: boolean
  /** What head and foot take while the keyboard is up. */
  reserved?: number
  /** The scrolling part, and when its place changes. */
  ref?: Ref<ScrollView | null>
  onLayout?: ScrollViewProps['onLayout']
}>

const SHARE_OF_WINDOW = 0.58
const SHORT_SHARE = 0.36

/** What a tall sheet of the till holds: the choices scroll, and its head and foot stand still. */
export function SheetBody(props: SheetBodyProps) {
  const { title, hint, aside, search, foot, isShort, reserved = 140, ref, onLayout, children } = props
  const { c } = useTheme()
  const { height } = useWindowDimensions()
  const maxHeight = useListHeight({
    most: (isShort ? SHORT_SHARE : SHARE_OF_WINDOW) * height,
    least: 120,
    reserved,
  })
  return (
    <>
      <View style={styles.head}>
        <View style={styles.titleLine}>
          <Text role="heading" aria-level={2} bold size={17} numberOfLines={2} grow>
            {title}
          </Text>
          {aside}
        </View>
        {hint && <Muted>{hint}</Muted>}
        {search && <View style={styles.search}>{search}</View>}
      </View>
      <SheetScrollView
        ref={ref}
        onLayout={onLayout}
        style={[styles.list, { maxHeight }]}
        contentContainerStyle={styles.content}
      >
        {children}
      </SheetScrollView>
      {foot && <View style={[styles.foot, { borderColor: c.ruleSoft }]}>{foot}</View>}
    </>
  )
}

const styles = StyleSheet.create({
  head: { marginBottom: 10 },
  titleLine: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
  search: { marginTop: 8 },
  // It reaches the card's edges, or it would cut off the focus rings of what it holds.
  list: { marginHorizontal: -16 },
  content: { gap: 16, paddingHorizontal: 16, paddingBottom: 12 },
  foot: {
    gap: 8,
    marginHorizontal: -16,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
})
