/**
 * The books arriving on a new device, and for a moment that they have. Nothing in the page moves when they have
 * arrived: where the progress stood, the good news stays until the page is left, and elsewhere it floats.
 */
import { useEffect } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import { createCell, useCell } from '@/store/base/cell'
import { useSyncProgress } from '@/store/sync/progress'
import { FloatingBar } from '@/ui/page/FloatingBar'
import { usePageFocus } from '@/ui/page/pageNavigation'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { LoadProgress } from './LoadProgress'
import { PhaseIcon } from './PhaseIcon'
import { useBusinessSync } from './useBusinessSync'

/** How much of the page the progress took when it was last seen; 0 when it was not. */
const progressHeight = createCell(0)

/** In the page. */
export function FirstLoadCard() {
  const { firstLoad, hidden } = useBusinessSync()
  const height = useCell(progressHeight)
  const isInFront = usePageFocus()
  useEffect(() => {
    if (!isInFront || hidden) progressHeight.set(0)
  }, [isInFront, hidden])

  if (hidden) return null
  if (!firstLoad.active) return height > 0 ? <Loaded style={{ minHeight: height }} /> : null
  return (
    <View onLayout={({ nativeEvent }) => progressHeight.set(nativeEvent.layout.height)}>
      <LoadProgress load={firstLoad} />
    </View>
  )
}

/** Over the foot of the page. */
export function FirstLoadBar() {
  const { phase, hidden } = useBusinessSync()
  const isInPage = useCell(progressHeight) > 0
  if (hidden || phase !== 'loaded' || isInPage) return null
  return (
    <FloatingBar aboveTabs>
      <Loaded />
    </FloatingBar>
  )
}

function Loaded({ style }: { style?: StyleProp<ViewStyle> }) {
  const { c, cardShadow } = useTheme()
  // In the page it stands as soon as the books have arrived, which may be before the app's own files.
  const opensOffline = useSyncProgress().loadedAt !== undefined
  return (
    // The dark theme's tint is translucent, and this may lie over the page.
    <View style={[styles.ground, { backgroundColor: c.card, boxShadow: cardShadow }]}>
      <View role="status" style={[styles.done, { backgroundColor: c.paidSoft }, style]}>
        <PhaseIcon phase="loaded" size={28} />
        <View style={styles.words}>
          <Text bold size={14} tone={c.paid}>
            اكتمل التحميل
          </Text>
          <Text size={12.5} tone={c.paid}>
            {`دفترك كله على هذا الجهاز الآن${opensOffline ? '، ويعمل دون إنترنت' : ''}.`}
          </Text>
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  ground: { borderRadius: radius },
  done: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14, borderRadius: radius },
  words: { flex: 1 },
})
