import { type PropsWithChildren, useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useReducedMotion } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { LineIcon } from '@/ui/icons/LineIcon'
import { useSheetKeyboardOverlap } from '@/ui/keyboard/keyboardRoom'
import { usePageFocus } from '@/ui/page/pageNavigation'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { SheetWindow } from './SheetWindow'
import { sheetOnScreen } from './sheetPresence'

export type PageSheetProps = PropsWithChildren<{
  title: string
  /** The user asks to close it. Answer by no longer drawing it, or by turning `visible` off. */
  onClose: () => void
  visible?: boolean
  /** `visible` was turned off and the sheet has left the screen. */
  onClosed?: () => void
  /** While something is being saved or sent it cannot be closed. */
  busy?: boolean
  /** False for content that makes room for the keyboard by itself, as a `FormScroll` does. */
  avoidsKeyboard?: boolean
}>

/**
 * A sheet that slides over the whole page: a title, a close button, and the rest of the room for its content.
 * It makes way for a page opened from it, and is drawn afresh when its own page returns.
 */
export function PageSheet({ visible = true, onClose, onClosed, ...page }: PageSheetProps) {
  const slides = !useReducedMotion()
  const pageFocused = usePageFocus()
  const close = () => {
    if (!page.busy) onClose()
  }
  return (
    <SheetWindow
      visible={sheetOnScreen(visible, pageFocused)}
      slides={slides}
      label={page.title}
      onRequestClose={close}
      onClosed={visible ? undefined : onClosed}
    >
      <Page {...page} onClose={close} />
    </SheetWindow>
  )
}

function Page({ title, onClose, busy, avoidsKeyboard = true, children }: PageSheetProps) {
  const { c } = useTheme()
  const insets = useSafeAreaInsets()
  const root = useRef<View>(null)
  const overlap = useSheetKeyboardOverlap(root)
  const paddingBottom = Math.max(insets.bottom, avoidsKeyboard ? overlap : 0) + 16

  return (
    <View
      ref={root}
      style={[styles.page, { backgroundColor: c.paper, paddingTop: insets.top, paddingBottom }]}
    >
      <View style={styles.header}>
        <Text role="heading" aria-level={2} bold size={20} numberOfLines={1} grow>
          {title}
        </Text>
        <Pressable
          role="button"
          aria-label="إغلاق"
          disabled={busy}
          onPress={onClose}
          style={({ pressed }) => [styles.close, (pressed || busy) && styles.dimmed]}
        >
          <LineIcon name="close" size={24} color={c.muted} />
        </Pressable>
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 16, paddingTop: 12 },
  close: {
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    marginEnd: -10,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dimmed: { opacity: 0.5 },
})
