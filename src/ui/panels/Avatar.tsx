import { StyleSheet, View } from 'react-native'

import { initialOf } from '@/core/values/arabicText'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Tone, toneColors } from '@/ui/theme/tones'

/** The first letter of a name in a tinted circle. */
export function Avatar({ name, tone, size = 40 }: { name: string; tone?: Tone; size?: number }) {
  const { bg, fg } = toneColors(useTheme().c, tone)
  const circle = { width: size, height: size, borderRadius: size / 2, backgroundColor: bg }
  return (
    <View aria-hidden style={[styles.centred, circle]}>
      <Text bold size={Math.round(size * 0.42)} align="center" tone={fg} allowFontScaling={false}>
        {initialOf(name)}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({ centred: { alignItems: 'center', justifyContent: 'center' } })
