import { type NativeStackNavigationOptions, Redirect, Stack } from 'expo-router'
import type { PropsWithChildren } from 'react'

import { useSession } from '@/store/session/session'
import { Loading } from '@/ui/page/Loading'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { RestsWhenAway } from './RestsWhenAway'

const FADES = { animation: 'fade' } as const

/** By route name. Every other page is pushed the platform's usual way. */
const PRESENTATIONS = new Map<string, NativeStackNavigationOptions>([
  ['new', { presentation: 'modal' }],
  ['welcome', FADES],
  ['setup', { ...FADES, gestureEnabled: false }],
  ['business-type', FADES],
  ['signin', FADES],
])

const OPEN_WHEN_SIGNED_OUT = new Set([
  'index',
  'welcome',
  'business-type',
  'signin',
  'join',
  'support',
  '+not-found',
])

export function RootStack() {
  const { c } = useTheme()
  return (
    <Stack
      screenOptions={({ route }) => ({
        headerShown: false,
        contentStyle: { backgroundColor: c.paper },
        ...PRESENTATIONS.get(route.name),
      })}
      screenLayout={({ route, children }) => (
        <RestsWhenAway>
          {OPEN_WHEN_SIGNED_OUT.has(route.name) ? children : <SignedIn>{children}</SignedIn>}
        </RestsWhenAway>
      )}
    />
  )
}

/** Without a user no books ever arrive, so a page that a link has opened would load for ever. */
function SignedIn({ children }: PropsWithChildren) {
  const { status } = useSession()
  if (status === 'loading') return <Loading />
  return status === 'anon' ? <Redirect href="/signin" /> : children
}
