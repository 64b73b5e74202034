import { Platform, StyleSheet, View, type ViewProps } from 'react-native'

import { noteTouch } from './lastTouch'
import type { Measurable } from './measure'

/** Stands around the whole stack of pages and remembers what was touched last. */
export function FlowTouchRoot({ style, onTouchStart, onPointerDown, ...rest }: ViewProps) {
  return (
    <View
      {...rest}
      style={[styles.root, style]}
      onTouchStart={(event) => {
        note(event.target)
        onTouchStart?.(event)
      }}
      onPointerDown={(event) => {
        // A mouse starts no touch, and the strokes of an icon are measured by the view around them.
        if (Platform.OS === 'web' && event.target instanceof Element)
          note(event.target.closest('div, button'))
        onPointerDown?.(event)
      }}
    />
  )
}

function note(target: unknown): void {
  if (isMeasurable(target)) noteTouch(target)
}

function isMeasurable(target: unknown): target is Measurable {
  return typeof target === 'object' && target !== null && 'measureInWindow' in target
}

const styles = StyleSheet.create({ root: { flex: 1 } })
