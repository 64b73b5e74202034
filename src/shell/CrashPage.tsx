import { type ErrorBoundaryProps, router } from 'expo-router'
import { useEffect, useLayoutEffect } from 'react'
import { Platform, StyleSheet, View } from 'react-native'

import { startAnew } from '@/platform/device/keeping'
import { hideSplash } from '@/platform/device/splash'
import { keepThroughCrash } from '@/store/writes/drafts'
import { ARABIC_PROPS } from '@/ui/theme/direction'
import { ThemeProvider } from '@/ui/theme/ThemeProvider'
import { DeadEnd } from './DeadEnd'

const BROKEN = {
  title: 'حدث خطأ غير متوقع',
  body: 'كل ما حفظته باقٍ في دفترك. أعد فتح التطبيق وأكمل عملك.',
}

/** The script of a screen, which a browser fetches when it first opens. */
const NOT_ARRIVED = {
  title: 'لم تصل هذه الصفحة إلى جهازك',
  body: 'كل ما حفظته باقٍ في دفترك. تأكد من الإنترنت، ثم أعد فتح التطبيق.',
}

/** Takes the place of the whole frame when something in it has thrown, so it brings its own theme and direction. */
export function CrashPage({ error, retry }: ErrorBoundaryProps) {
  useEffect(hideSplash, [])
  // Before the effects of the forms end whose place it takes.
  useLayoutEffect(keepThroughCrash, [])
  // A browser remembers that a screen's script did not arrive, and its address would lead to the same fault again.
  const startAgain = async () => {
    if (Platform.OS === 'web') {
      if (await startAnew()) return
      router.replace('/')
    }
    retry()
  }
  return (
    <View style={styles.fills} {...ARABIC_PROPS}>
      <ThemeProvider>
        <DeadEnd
          picture="setting"
          {...(error.name === 'AsyncRequireError' ? NOT_ARRIVED : BROKEN)}
          action="أعد فتح التطبيق"
          onAction={startAgain}
        />
      </ThemeProvider>
    </View>
  )
}

const styles = StyleSheet.create({ fills: { flex: 1 } })
