import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { useStandsAtFoot } from '@/ui/page/foot'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The foot of a page's or a sheet's form, under the thumb however long the form grows. It holds what saves the form. */
export function FormBar({ children }: PropsWithChildren) {
  const { c } = useTheme()
  const { bottom } = useSafeAreaInsets()
  return (
    <View
      onLayout={useStandsAtFoot()}
      style={[styles.bar, { backgroundColor: c.card, borderColor: c.rule, paddingBottom: bottom + 10 }]}
    >
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { gap: 8, paddingHorizontal: 16, paddingTop: 10, borderTopWidth: StyleSheet.hairlineWidth },
})
