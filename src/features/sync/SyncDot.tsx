import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { syncBrief } from '@/store/views/syncSigns'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { SyncSheet } from './SyncSheet'
import { useBusinessSync } from './useBusinessSync'

const COLOURS = { ok: 'paid', wait: 'warn', bad: 'debt', busy: 'accentFg', none: 'muted' } as const

/** The sync status as a dot and one word. It is a button, so it stands beside other pressables, never in one. */
export function SyncDot() {
  const { c } = useTheme()
  const view = useBusinessSync()
  const [isOpen, setOpen] = useState(false)
  if (view.hidden) return null

  const { tone, word } = syncBrief(view)
  const colour = c[COLOURS[tone]]
  return (
    <>
      <Pressable
        role="button"
        aria-label={`المزامنة: ${word}. عرض التفاصيل`}
        onPress={() => setOpen(true)}
        style={({ pressed }) => [styles.target, pressed && styles.pressed]}
      >
        <View style={[styles.dot, { backgroundColor: colour }]} />
        <Text bold size={11.5} tone={colour}>
          {word}
        </Text>
      </Pressable>
      <SyncSheet visible={isOpen} onClose={() => setOpen(false)} />
    </>
  )
}

/** The target reaches this far above and below its line without taking room for it. */
const REACH = 12

const styles = StyleSheet.create({
  target: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 6,
    minWidth: TOUCH_TARGET,
    minHeight: TOUCH_TARGET,
    marginVertical: -REACH,
  },
  dot: { width: 8, height: 8, borderRadius: 4 },
  pressed: { opacity: 0.6 },
})
