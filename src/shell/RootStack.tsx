import { Redirect, Stack } from 'expo-router'
import type { PropsWithChildren } from 'react'

import { type Page, pageAt } from '@/core/pages'
import { useSession } from '@/store/session/session'
import { Loading } from '@/ui/page/Loading'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { RestsWhenAway } from './RestsWhenAway'

/** The page of a route, which the stack names by its file: "settings/index". */
function pageOf(route: string): Page | undefined {
  return pageAt(`/${route.replace(/(^|\/)index$/, '')}`)
}

const isOpenWhenSignedOut = (route: string) => route === '+not-found' || pageOf(route)?.signedOut

export function RootStack() {
  const { c } = useTheme()
  return (
    <Stack
      screenOptions={({ route }) => ({
        headerShown: false,
        contentStyle: { backgroundColor: c.paper },
        ...pageOf(route.name)?.stack,
      })}
      screenLayout={({ route, children }) => (
        <RestsWhenAway>
          {isOpenWhenSignedOut(route.name) ? children : <SignedIn>{children}</SignedIn>}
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
