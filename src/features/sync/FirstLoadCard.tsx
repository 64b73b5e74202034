/*
 * Chooses between a progress card, a short notice of completion and nothing at all, from the state
 * of the business's sync. It holds no timer or state of its own: the notice goes when the phase
 * moves on from 'loaded'.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { LoadProgress } from './LoadProgress'
import { PhaseIcon } from './PhaseIcon'
import { useBusinessSync } from './useBusinessSync'

/** Shows the books arriving on a new device, and for a moment that they have. Otherwise it takes no room. */
export function FirstLoadCard({ style }: { style?: StyleProp<ViewStyle> }) {
  const { c } = useTheme()
  const { phase, firstLoad, hidden } = useBusinessSync()
  // The order of these checks matters: hidden wins over everything, and a load still under way
  // wins over the phase, so the notice of completion cannot stand beside a running bar.
  if (hidden) return null
  if (firstLoad.active) return <LoadProgress load={firstLoad} style={style} />
  if (phase !== 'loaded') return null

  return (
    <View role="status" style={[styles.done, { backgroundColor: c.paidSoft }, style]}>
      <PhaseIcon phase={phase} size={28} />
      <View style={styles.words}>
        <Text bold size={14} tone={c.paid}>
          اكتمل التحميل
        </Text>
        <Text size={12.5} tone={c.paid}>
          دفترك كله على هذا الجهاز الآن، ويعمل دون إنترنت.
        </Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  done: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14, borderRadius: radius },
  words: { flex: 1 },
})
