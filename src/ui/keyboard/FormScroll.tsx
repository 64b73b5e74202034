import { type ReactNode, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react'
import { ScrollView, type ScrollViewProps, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { boxOf, type Measurable } from '@/ui/flow/measure'
import { revealFocused } from '@/ui/flow/walk'
import { kb, onKeyboard } from './keyboard'
import { useKeyboardOverlap } from './keyboardRoom'
import { type FormScrollController, ScrollContext } from './ScrollContext'

type FormScrollProps = ScrollViewProps & {
  /** Stands below the scrolling part, right on the keyboard. It pads itself for the safe area. */
  footer?: ReactNode
  ref?: Ref<ScrollView | null>
}

const NO_BOX = { x: 0, y: 0, w: 0, h: 0 }

/** The room made for the keyboard must be laid out before a field can scroll into it. */
const REVEAL_AFTER_MS = 120

/** The scroll area of a form: it makes room for the keyboard and keeps the focused field in view. */
export function FormScroll({ footer, ref, onScroll, contentContainerStyle, ...rest }: FormScrollProps) {
  const hasFooter = Boolean(footer)
  const { controller, isHeld, scroll, offset, footerTop } = useFormScrollController()
  const frame = useRef<View>(null)
  const footerView = useRef<View>(null)
  const overlap = useKeyboardOverlap(hasFooter ? frame : scroll, hasFooter)
  const { bottom } = useSafeAreaInsets()
  useImperativeHandle<ScrollView | null, ScrollView | null>(ref, () => scroll.current)

  const measureFooter = async () => {
    const before = footerTop.current
    footerTop.current = (await boxOf(footerView.current))?.y
    // A footer that gains a line as the user types would cover the field that he types in.
    if (before !== undefined) await revealFocused(controller)
  }
  useEffect(() => {
    if (!hasFooter) footerTop.current = undefined
  }, [hasFooter, footerTop])

  const roomBelow = !hasFooter &&
    overlap > 0 && { paddingBottom: bottomPaddingOf(contentContainerStyle) + overlap }
  const form = (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="none"
      scrollEventThrottle={16}
      automaticallyAdjustKeyboardInsets={!hasFooter}
      {...rest}
      ref={scroll}
      scrollEnabled={!isHeld && rest.scrollEnabled !== false}
      contentContainerStyle={[contentContainerStyle, roomBelow]}
      onScroll={(event) => {
        offset.current = event.nativeEvent.contentOffset.y
        onScroll?.(event)
      }}
    />
  )

  // A footer that comes and goes (`footer={isDirty && …}`) keeps its frame, or the fields would start afresh.
  if (footer === undefined) return <ScrollContext value={controller}>{form}</ScrollContext>
  const standing = hasFooter && { paddingBottom: Math.max(0, overlap - bottom) }
  return (
    <View ref={frame} collapsable={false} style={[styles.frame, standing]}>
      <ScrollContext value={controller}>{form}</ScrollContext>
      <View ref={footerView} onLayout={measureFooter}>
        {footer}
      </View>
    </View>
  )
}

function useFormScrollController() {
  // The scroll view's reference is its element too, which its type does not tell.
  const scroll = useRef<ScrollView & Measurable>(null)
  const offset = useRef(0)
  const footerTop = useRef<number>(undefined)
  const [isHeld, hold] = useState(false)

  const [controller] = useState<FormScrollController>(() => ({
    viewport: async () => (await boxOf(scroll.current)) ?? NO_BOX,
    footerTop: () => footerTop.current,
    offset: () => offset.current,
    scrollTo: (y) => scroll.current?.scrollTo({ y: Math.max(0, y), animated: true }),
    hold,
  }))

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const stop = onKeyboard(() => {
      clearTimeout(timer)
      if (kb.visible) timer = setTimeout(() => revealFocused(controller), REVEAL_AFTER_MS)
    })
    return () => {
      stop()
      clearTimeout(timer)
    }
  }, [controller])

  return { controller, isHeld, scroll, offset, footerTop }
}

function bottomPaddingOf(style: ScrollViewProps['contentContainerStyle']): number {
  const { paddingBottom, paddingVertical, padding } = StyleSheet.flatten(style) ?? {}
  const own = paddingBottom ?? paddingVertical ?? padding
  return typeof own === 'number' ? own : 0
}

const styles = StyleSheet.create({ frame: { flex: 1 } })
