import { StatusBar } from 'expo-status-bar'
import { useEffect } from 'react'

import { hideSplash } from '@/platform/device/splash'
import { FlowTouchRoot } from '@/ui/flow/FlowTouchRoot'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { RootStack } from './RootStack'

/** The pages alone, for those that are open to everybody: no guard, no worker, and nothing of an account. */
export function PublicShell() {
  const { c, isDark } = useTheme()
  useEffect(hideSplash, [])
  return (
    <>
      <StatusBar style={isDark ? 'light' : 'dark'} />
      <FlowTouchRoot style={{ backgroundColor: c.paper }}>
        <RootStack />
      </FlowTouchRoot>
    </>
  )
}
