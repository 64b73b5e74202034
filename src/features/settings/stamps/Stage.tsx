import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { useTheme } from '@/ui/theme/ThemeProvider'
import { light } from '@/ui/theme/tokens'

/** White in either theme, as the paper is on which it will be printed. */
export function Stage({ height, children }: PropsWithChildren<{ height: number }>) {
  const { c } = useTheme()
  return <View style={[styles.stage, { height, borderColor: c.rule }]}>{children}</View>
}

const styles = StyleSheet.create({
  stage: {
    padding: 16,
    borderRadius: 16,
    borderWidth: StyleSheet.hairlineWidth,
    backgroundColor: light.card,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
