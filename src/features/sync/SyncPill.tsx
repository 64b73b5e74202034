import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { syncBadge, syncPillLabel } from '@/store/views/syncSigns'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { PhaseTile, usePhaseColours } from './PhaseIcon'
import { SyncSheet } from './SyncSheet'
import { useBusinessSync } from './useBusinessSync'

/** The sync status as a round button, with the number of changes that wait or were refused. */
export function SyncPill() {
  const { c } = useTheme()
  const view = useBusinessSync()
  const { fg } = usePhaseColours(view.phase)
  const [isOpen, setOpen] = useState(false)
  if (view.hidden) return null

  const badge = syncBadge(view)
  return (
    <>
      <Pressable
        role="button"
        aria-label={syncPillLabel(view)}
        onPress={() => setOpen(true)}
        style={({ pressed }) => [styles.round, pressed && styles.pressed]}
      >
        <PhaseTile phase={view.phase} size={TOUCH_TARGET} />
        {badge && (
          <View style={[styles.badge, { backgroundColor: fg, borderColor: c.paper }]}>
            {/* The card's colour is white by day. By night the tones are light, and white could not be read. */}
            <Num bold size={10} align="center" tone={c.card}>
              {badge}
            </Num>
          </View>
        )}
      </Pressable>
      <SyncSheet visible={isOpen} onClose={() => setOpen(false)} />
    </>
  )
}

const styles = StyleSheet.create({
  badge: {
    position: 'absolute',
    top: -4,
    end: -4,
    justifyContent: 'center',
    minWidth: 20,
    minHeight: 20,
    paddingHorizontal: 3,
    borderWidth: 2,
    borderRadius: 10,
  },
  round: { borderRadius: TOUCH_TARGET / 2 },
  pressed: { opacity: 0.7 },
})
