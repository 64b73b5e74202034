/*
 * Lays the paper background and the main landmark under a page, and wraps its content in the
 * scopes that its foot bars and fields share.
 */
import type { PropsWithChildren } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import { FlowScope } from '@/ui/flow/FlowScope'
import { ScreenKeyboard } from '@/ui/keyboard/ScreenKeyboard'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { FootScope } from './foot'

type ScreenProps = PropsWithChildren<{ style?: StyleProp<ViewStyle> }>

/** The root of every page. Its fields form one walk of the "next" key. */
export function Screen({ children, style }: ScreenProps) {
  const { c } = useTheme()
  // `style` comes last, so a page can override the background. Only what is drawn inside
  // `FootScope` shares this page's foot height.
  return (
    <View role="main" style={[styles.screen, { backgroundColor: c.paper }, style]}>
      <FootScope>
        <FlowScope>
          <ScreenKeyboard />
          {children}
        </FlowScope>
      </FootScope>
    </View>
  )
}

const styles = StyleSheet.create({ screen: { flex: 1 } })
