import { Redirect, Stack } from 'expo-router'
import { Fragment, type PropsWithChildren, useState } from 'react'
import { Platform } from 'react-native'

import { type Page, pageAt } from '@/core/pages'
import { gateFor } from '@/core/team/routeGates'
import { useDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { useCapabilities } from '@/store/team/capabilities'
import { Loading } from '@/ui/page/Loading'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { RestsWhenAway } from './RestsWhenAway'

/** The page of a route, which the stack names by its file: "settings/index". */
function pageOf(route: string): Page | undefined {
  return pageAt(`/${route.replace(/(^|\/)index$/, '')}`)
}

/** Of the group "(tabs)". Their own list comes with their script. */
const TABS = new Set(['home', 'invoices', 'customers', 'account'])

const isOpenWhenSignedOut = (route: string) => route === '+not-found' || pageOf(route)?.signedOut

/**
 * The tab whose address a browser was opened on. Until the script of the tabs has arrived, the router knows of no page
 * among them: it would write the first by name, the account, into the address bar, and loading again would lead there.
 */
function openedTab(): object | undefined {
  if (Platform.OS !== 'web') return undefined
  const screen = location.pathname.slice(1)
  return TABS.has(screen)
    ? { screen, params: Object.fromEntries(new URLSearchParams(location.search)) }
    : undefined
}

export function RootStack() {
  const { c } = useTheme()
  const [opened] = useState(openedTab)
  return (
    <Stack
      screenOptions={({ route }) => ({
        headerShown: false,
        contentStyle: { backgroundColor: c.paper },
        ...pageOf(route.name)?.stack,
      })}
      screenLayout={({ route, children }) => (
        <RestsWhenAway>
          {isOpenWhenSignedOut(route.name) ? (
            children
          ) : (
            <SignedIn>
              <Permitted path={`/${route.name}`}>{children}</Permitted>
            </SignedIn>
          )}
        </RestsWhenAway>
      )}
    >
      {/* The first is where the router begins that knows no better. */}
      <Stack.Screen name="index" />
      <Stack.Screen name="(tabs)" initialParams={opened} />
    </Stack>
  )
}

/**
 * Without a user no books ever arrive, so a page that a link has opened would load for ever. When a demo begins or ends,
 * every page begins anew: what was typed for one of the books must not be saved into the other.
 */
function SignedIn({ children }: PropsWithChildren) {
  const { status } = useSession()
  const isDemo = useDemo()
  if (status === 'loading') return <Loading />
  if (status === 'anon') return <Redirect href="/signin" />
  return <Fragment key={isDemo ? 'demo' : 'books'}>{children}</Fragment>
}

/**
 * The guard lays its refusal over a page that is closed to the user. Figures drawn beneath it could still be read. But a page that
 * was open to him stays as it is: he may have typed something there, and get his right back.
 */
function Permitted({ path, children }: PropsWithChildren<{ path: string }>) {
  const isOpen = !gateFor(path, useCapabilities())
  const [wasOpen, setWasOpen] = useState(isOpen)
  if (isOpen && !wasOpen) setWasOpen(true)
  return wasOpen ? children : <Loading />
}
