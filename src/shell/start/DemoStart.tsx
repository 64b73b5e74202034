import { type ReactNode, useEffect, useState } from 'react'

import { markShotsBuild } from '@/store/demo/demoMode'

// Spelled out so that the bundler can fold it, and leave the demos out of an ordinary build.
const loadDemo = process.env.EXPO_PUBLIC_SHOTS === '1' ? () => import('@/features/demo/demoStart') : undefined

if (loadDemo) markShotsBuild()

/** In a build for screenshots, the demo that this window had open is back before the store opens a business. */
export function DemoStart({ children }: { children: ReactNode }) {
  const [isDue, setIsDue] = useState(loadDemo !== undefined)
  useEffect(() => {
    loadDemo?.()
      .then(({ restoreDemo }) => restoreDemo())
      .catch((error) => console.warn('[demo] it did not come back', error))
      .finally(() => setIsDue(false))
  }, [])
  return isDue ? null : children
}
