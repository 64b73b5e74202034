/*
 * Lays a row's content over two action panels and slides it sideways to uncover them. `useSwipe`
 * supplies the gesture, the shared values that move row and panels, and the `phase` that decides
 * what is mounted. While a side is open, a transparent button covers the content, so a tap there
 * closes the row and does not reach the record. In a browser, an effect also keeps the click after
 * a drag from the content.
 */
import { type PropsWithChildren, type RefObject, useEffect, useRef } from 'react'
import { Platform, Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'

import { NO_ROWS } from '@/core/records/lists'
import { DIR } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { RowAction } from './rowRecord'
import { SwipePanel } from './SwipePanel'
import { useSwipe } from './useSwipe'

type SwipeableRowProps = PropsWithChildren<{
  /** The record that it shows. Another one closes it. */
  id: string
  leading?: readonly RowAction[]
  trailing?: readonly RowAction[]
  /** Opaque: the actions lie beneath it. */
  background?: string
  style?: StyleProp<ViewStyle>
}>

/** A row that slides sideways to uncover its actions. */
export function SwipeableRow({
  id,
  leading = NO_ROWS,
  trailing = NO_ROWS,
  background,
  style,
  children,
}: SwipeableRowProps) {
  const { c } = useTheme()
  const container = useRef<View>(null)
  // The container's ref goes to the swipe as well as to the click guard, so it must stay on the
  // outer view that holds both panels and content.
  const { pan, lead, isArmed, hasDragged, phase, close } = useSwipe(id, { leading, trailing }, container)
  useNoClickAfterDrag(container, hasDragged)
  // `lead` counts from the leading side, while `translateX` counts in screen direction. `DIR`
  // converts between them.
  const slid = useAnimatedStyle(() => ({ transform: [{ translateX: lead.get() * DIR }] }))
  const panel = { lead, isArmed, onClose: close }

  // The panels are not mounted while the phase is `untouched`, which spares a long list their
  // buttons. They come before the content, so that it is painted over them.
  return (
    <View ref={container} style={[styles.clips, style]}>
      {phase !== 'untouched' && (
        <>
          <SwipePanel side="leading" actions={leading} isOpen={phase === 'leading'} {...panel} />
          <SwipePanel side="trailing" actions={trailing} isOpen={phase === 'trailing'} {...panel} />
        </>
      )}
      <GestureDetector gesture={pan} touchAction="pan-y">
        <Animated.View style={[{ backgroundColor: background ?? c.card }, slid]}>
          {children}
          {(phase === 'leading' || phase === 'trailing') && (
            <Pressable
              role="button"
              aria-label="إغلاق الإجراءات"
              onPress={close}
              style={StyleSheet.absoluteFill}
            />
          )}
        </Animated.View>
      </GestureDetector>
    </View>
  )
}

/** A mouse that drags the row ends with a click on it, which must not open the record. */
function useNoClickAfterDrag(container: RefObject<View | null>, hasDragged: SharedValue<boolean>): void {
  useEffect(() => {
    if (Platform.OS !== 'web') return
    const element = container.current as unknown as HTMLElement
    // A new press forgets the last drag. Otherwise the flag would still be set and swallow the
    // next honest click.
    const forget = () => hasDragged.set(false)
    const swallow = (click: MouseEvent) => {
      // A click made from the keyboard has a `detail` of 0 and is let through, even after a drag.
      if (hasDragged.get() && click.detail > 0) click.stopPropagation()
    }
    const listening = new AbortController()
    // Both listen in the capture phase, so they run before the handlers of anything inside the
    // row.
    element.addEventListener('pointerdown', forget, { capture: true, signal: listening.signal })
    element.addEventListener('click', swallow, { capture: true, signal: listening.signal })
    return () => listening.abort()
  }, [container, hasDragged])
}

const styles = StyleSheet.create({ clips: { overflow: 'hidden' } })
