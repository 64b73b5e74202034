import { type PropsWithChildren, type ReactNode, useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useReducedMotion } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { FormBar } from '@/ui/forms/FormBar'
import { SaveBegins } from '@/ui/forms/saveInside'
import { TypedText } from '@/ui/forms/typedText'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useSheetKeyboardOverlap } from '@/ui/keyboard/keyboardRoom'
import { usePageFocus } from '@/ui/page/pageNavigation'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { SheetWindow } from './SheetWindow'
import { sheetOnScreen } from './sheetPresence'
import { type CloseTerms, useCloseQuestion } from './useCloseQuestion'

export type PageSheetProps = PropsWithChildren<
  CloseTerms & {
    title: string
    subtitle?: string
    /** Stands before the close button. */
    action?: ReactNode
    /** Stays in view under the content, however long that is: what saves or confirms. */
    footer?: ReactNode
    visible?: boolean
    /** `visible` was turned off and the sheet has left the screen. */
    onClosed?: () => void
    /** Written in place of the cross. */
    closeWord?: string
  }
>

/** Who keeps clear of the keyboard, and of the phone's lower edge. */
type Clearance = {
  /** False for content that makes room for the keyboard by itself, as a `FormScroll` does. */
  avoidsKeyboard?: boolean
  /** The content has a foot of its own, and reaches down to the edge. */
  reachesEdge?: boolean
}

/**
 * A sheet that slides over the whole page: a title, a close button, and the rest of the room for its content.
 * It makes way for a page opened from it, and is drawn afresh when its own page returns.
 */
export function PageSheet(props: PageSheetProps & Clearance) {
  const { visible = true, onClosed } = props
  const slides = !useReducedMotion()
  const pageFocused = usePageFocus()
  const { fields, begins, isBusy, close } = useCloseQuestion(visible, props)
  return (
    <SheetWindow
      visible={sheetOnScreen(visible, pageFocused)}
      slides={slides}
      label={props.title}
      onRequestClose={close}
      onClosed={visible ? undefined : onClosed}
    >
      <TypedText value={fields}>
        <SaveBegins value={begins}>
          <Page {...props} busy={isBusy} onClose={close} />
        </SaveBegins>
      </TypedText>
    </SheetWindow>
  )
}

function Page(props: PageSheetProps & Clearance) {
  const { title, subtitle, action, footer, onClose, closeWord, busy, children } = props
  const { avoidsKeyboard = true, reachesEdge } = props
  const { c } = useTheme()
  const insets = useSafeAreaInsets()
  const root = useRef<View>(null)
  const overlap = useSheetKeyboardOverlap(root)
  const covered = avoidsKeyboard ? overlap : 0
  // A footer keeps clear of the lower edge by itself, and the keyboard covers that part of it.
  const clearOfKeyboard = footer
    ? Math.max(0, covered - insets.bottom)
    : Math.max(insets.bottom, covered) + 16
  const paddingBottom = reachesEdge ? 0 : clearOfKeyboard

  return (
    <View
      ref={root}
      style={[styles.page, { backgroundColor: c.paper, paddingTop: insets.top, paddingBottom }]}
    >
      <View style={styles.header}>
        <View style={styles.titles}>
          <Text role="heading" aria-level={2} bold size={20} numberOfLines={1}>
            {title}
          </Text>
          {subtitle ? <Muted numberOfLines={1}>{subtitle}</Muted> : null}
        </View>
        {action}
        <Pressable
          role="button"
          aria-label="إغلاق"
          disabled={busy}
          onPress={onClose}
          style={({ pressed }) => [styles.close, (pressed || busy) && styles.dimmed]}
        >
          {closeWord ? (
            <Text bold size={14} tone={c.accentFg}>
              {closeWord}
            </Text>
          ) : (
            <LineIcon name="close" size={24} color={c.muted} />
          )}
        </Pressable>
      </View>
      <View style={styles.content}>{children}</View>
      {footer && <FormBar>{footer}</FormBar>}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  titles: { flex: 1 },
  content: { flex: 1 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 16, paddingTop: 12 },
  close: {
    minWidth: TOUCH_TARGET,
    height: TOUCH_TARGET,
    marginEnd: -10,
    paddingHorizontal: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dimmed: { opacity: 0.5 },
})
