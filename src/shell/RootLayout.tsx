import { Slot } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { useFaces } from '@/platform/device/fonts'
import { ARABIC_PROPS } from '@/ui/theme/direction'
import { FACE_FILES } from '@/ui/theme/faces'
import { ThemeProvider } from '@/ui/theme/ThemeProvider'

/** The frame around every screen. */
export function RootLayout() {
  const hasFaces = useFaces(FACE_FILES)
  return (
    <View style={styles.root} {...ARABIC_PROPS}>
      <ThemeProvider>{hasFaces && <Slot />}</ThemeProvider>
    </View>
  )
}

const styles = StyleSheet.create({ root: { flex: 1 } })
