import { useEffect } from 'react'

import { watchForeground } from '@/platform/device/foreground'
import { checkForUpdate } from './appUpdate'

/** Asks for a newer version at the start and on each return to the app. Draws nothing. */
export function AppUpdateSync() {
  useEffect(() => {
    void checkForUpdate()
    return watchForeground((isInFront) => isInFront && void checkForUpdate())
  }, [])
  return null
}
