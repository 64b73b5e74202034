/*
 * Sums up a number in one tinted card: a dot and title, the phone if there is one, and a line of
 * detail. Title, detail and tone come together from `waOwnStatusLine`, so wording and colour
 * cannot disagree here. A disconnected number gets one more line, saying that no other number
 * sends in its place.
 */
import { StyleSheet, View } from 'react-native'

import type { WaOwnNumber } from '@/core/messaging/ownNumber/ownNumber'
import { formatWaPhone, waOwnStatusLine } from '@/core/messaging/ownNumber/words'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { toneColors } from '@/ui/theme/tones'
import { StateDot } from './StateDot'

/** How the number is doing. */
export function StatusCard({ number }: { number: WaOwnNumber }) {
  const { c } = useTheme()
  const { title, detail, tone } = waOwnStatusLine(number)
  const phone = formatWaPhone(number.phone)
  // These two tones share the muted dot. Any other tone is used as a key into the theme's colours,
  // so it must exist there.
  const isCalm = tone === 'neutral' || tone === 'muted'
  return (
    <View style={[styles.card, { backgroundColor: toneColors(c, tone).bg }]}>
      <View style={styles.title}>
        <StateDot colour={isCalm ? c.muted : c[tone]} />
        <Text bold grow>
          {title}
        </Text>
      </View>
      {phone !== '' && (
        <Num bold size={17}>
          {phone}
        </Num>
      )}
      <Text size={13} tone={c.inkSoft}>
        {detail}
      </Text>
      {number.status === 'disconnected' && (
        <Text size={13} tone={c.inkSoft}>
          لا يُرسل شيء من رقم آخر.
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 6, padding: 16, borderRadius: radius },
  title: { flexDirection: 'row', alignItems: 'center', gap: 8 },
})
