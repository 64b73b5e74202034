import { useEffect } from 'react'

import { watchForeground } from '@/platform/device/foreground'
import { useSession } from '@/store/session/session'
import { dropTokenOfOthers } from './pushRegistration'

/** A phone that everybody has left takes no notices, however they left it. Draws nothing. */
export function PushSilence() {
  const isSignedOut = useSession().status === 'anon'
  useEffect(() => {
    if (!isSignedOut) return
    void dropTokenOfOthers()
    return watchForeground((isInFront) => isInFront && void dropTokenOfOthers())
  }, [isSignedOut])
  return null
}
