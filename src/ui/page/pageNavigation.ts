/**
 * The navigator's side of the page that a component stands on. The router's own hooks throw where there
 * is no page, and the kit is drawn there too: in guards, gates and menus above the stack.
 */
import type { NativeStackNavigationProp } from 'expo-router'
import { NavigationContext, type ParamListBase } from 'expo-router/react-navigation'
import { use, useMemo, useSyncExternalStore } from 'react'

type PageNavigation = NativeStackNavigationProp<ParamListBase>

export function usePageNavigation(): PageNavigation | undefined {
  // A page in another kind of navigator simply never hears the stack's own events.
  return use(NavigationContext) as PageNavigation | undefined
}

/** The page's focus for whoever asks and listens by himself: its changes draw nothing. */
export function usePageFocusSource() {
  const navigation = usePageNavigation()
  return useMemo(
    () => ({
      get: () => navigation?.isFocused() ?? true,
      subscribe(onChange: () => void) {
        const stops = [navigation?.addListener('focus', onChange), navigation?.addListener('blur', onChange)]
        return () => {
          for (const stop of stops) stop?.()
        }
      },
    }),
    [navigation],
  )
}

/** Whether the page is the one in front. What stands on no page always is. */
export function usePageFocus(): boolean {
  const { get, subscribe } = usePageFocusSource()
  return useSyncExternalStore(subscribe, get)
}
