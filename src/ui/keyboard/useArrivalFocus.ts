import { NavigationRouteContext } from 'expo-router/react-navigation'
import { use, useState } from 'react'

import { usePageNavigation } from '@/ui/page/pageNavigation'
import { arrivalMayFocus } from './pageChange'

/** Whether this page may open with the keyboard up: the `autoFocus` of its first field. */
export function useArrivalFocus(): boolean {
  const navigation = usePageNavigation()
  const route = use(NavigationRouteContext)
  const [mayFocus] = useState(() => {
    const routes = navigation?.getState()?.routes ?? []
    const place = routes.findIndex(({ key }) => key === route?.key)
    return arrivalMayFocus(routes[place - 1]?.name)
  })
  return mayFocus
}
