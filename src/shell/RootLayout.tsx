/*
 * Builds the frame around the whole app: gestures, safe area, direction, theme, session and data,
 * in that nesting. Inside it, the path chooses between the public pages and the app proper, which
 * waits behind `BooksGate`.
 */
import { usePathname } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { SafeAreaProvider } from 'react-native-safe-area-context'

import { useFaces } from '@/platform/device/fonts'
import { holdSplash } from '@/platform/device/splash'
import { isWithinRoute } from '@/shell/guards/spaceRoutes'
import { BooksGate } from '@/shell/start/BooksGate'
import { DemoStart } from '@/shell/start/DemoStart'
import { HomePreload } from '@/shell/start/preloadScreens'
import { DataProvider } from '@/store/session/DataProvider'
import { AuthProvider } from '@/store/session/session'
import { ARABIC_PROPS } from '@/ui/theme/direction'
import { FACE_FILES } from '@/ui/theme/faces'
import { ThemeProvider } from '@/ui/theme/ThemeProvider'
import { PublicShell } from './PublicShell'
import { Shell } from './Shell'

const SPLASH_FADE_MS = 360

// Runs as the module loads, before the first render; `PublicShell` hides the splash once it has
// mounted.
holdSplash(SPLASH_FADE_MS)

/** The contexts of every screen. The books begin to load while the faces still do. */
export function RootLayout() {
  // Until this is true only `Pages` is left out; the providers are mounted already.
  const hasFaces = useFaces(FACE_FILES)
  return (
    <GestureHandlerRootView style={styles.fills}>
      <SafeAreaProvider>
        <View style={styles.fills} {...ARABIC_PROPS}>
          <ThemeProvider>
            <DemoStart>
              <AuthProvider>
                <HomePreload />
                <DataProvider>{hasFaces && <Pages />}</DataProvider>
              </AuthProvider>
            </DemoStart>
          </ThemeProvider>
        </View>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  )
}

/**
 * Made once outside the components, so a change of path that stays within the app gives React the
 * same element and does not by itself redraw the shell.
 */
const APP = (
  <BooksGate>
    <Shell />
  </BooksGate>
)

const PUBLIC_PAGE = <PublicShell />

/** Whoever opens a document's link came for that document, whatever else this browser holds. */
function Pages() {
  return isWithinRoute(usePathname(), '/d') ? PUBLIC_PAGE : APP
}

const styles = StyleSheet.create({ fills: { flex: 1 } })
