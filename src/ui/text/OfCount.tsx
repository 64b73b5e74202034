import { StyleSheet, View } from 'react-native'

import { useTheme } from '@/ui/theme/ThemeProvider'
import { Muted } from './Muted'
import { Num } from './Num'

const SIZE = 18

type OfCountProps = { done: number; of: number; tone?: string }

/** How many are done, of how many. */
export function OfCount({ done, of, tone }: OfCountProps) {
  const { c } = useTheme()
  return (
    <View style={styles.line}>
      <Num bold size={SIZE} tone={tone}>
        {done}
      </Num>
      <Muted size={12}>من</Muted>
      <Num bold size={SIZE} tone={c.inkSoft}>
        {of}
      </Num>
    </View>
  )
}

/** As tall as a plain figure of this size, so that it stands on one line with those beside it. */
const HEIGHT = 1.25 * SIZE

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 4, height: HEIGHT },
})
