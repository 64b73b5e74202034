import { Redirect, usePathname } from 'expo-router'
import { Tabs } from 'expo-router/js-tabs'
import { CommonActions } from 'expo-router/react-navigation'
import { useEffect, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import { useSetupNeed } from '@/features/onboarding/setup/useSetupNeed'
import { RestsWhenAway } from '@/shell/RestsWhenAway'
import { useActingRole } from '@/store/team/capabilities'
import { useInPersonalSpace } from '@/store/views/personal'
import { useModules } from '@/store/views/settings'
import { usePageNavigation } from '@/ui/page/pageNavigation'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { FanLayer } from './FanLayer'
import { FanProvider } from './fan'
import { fanActionsOf } from './fanActions'
import { JsTabBar } from './JsTabBar'

/** The main pages of a business under the dock. A new business passes its first setup before it sees them. */
export function TabLayout() {
  const acting = useActingRole()
  const inPersonalSpace = useInPersonalSpace()
  const modules = useModules()
  const actions = useMemo(
    () => fanActionsOf(acting, inPersonalSpace, modules),
    [acting, inPersonalSpace, modules],
  )

  if (useSetupNeed() === 'due') return <Redirect href="/setup" />
  return (
    <FanProvider actions={actions}>
      <TabShell />
    </FanProvider>
  )
}

function TabShell() {
  const { c } = useTheme()
  const navigation = usePageNavigation()
  // Where a browser's step builds the tabs anew, the router writes down the page without the one that is open. Handed its
  // own state, it looks again.
  useEffect(() => navigation?.dispatch((state) => CommonActions.reset(state)), [navigation])
  return (
    <>
      <Tabs
        tabBar={() => null}
        screenOptions={{ headerShown: false, animation: 'none', sceneStyle: { backgroundColor: c.paper } }}
        screenLayout={({ children }) => <RestsWhenAway>{children}</RestsWhenAway>}
      >
        {/* The first tab is where "back" leads from the others. */}
        <Tabs.Screen name="home" />
      </Tabs>
      <View role="navigation" style={[StyleSheet.absoluteFill, styles.controls]}>
        <FanOfPage />
        <JsTabBar />
      </View>
    </>
  )
}

/** A new one for each page: a fan that is left behind has no closing motion to finish. */
function FanOfPage() {
  return <FanLayer key={usePathname()} />
}

const styles = StyleSheet.create({ controls: { pointerEvents: 'box-none' } })
