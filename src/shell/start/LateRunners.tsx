import { type ComponentType, useEffect, useState } from 'react'

import { useSession } from '@/store/session/session'

const TRY_AGAIN_MS = 10_000

/**
 * The runners write to the books, and so bring the operations of every area with them. A newcomer's first screen does
 * without: they are loaded once somebody is signed in, and asked for until they have arrived.
 */
export function LateRunners() {
  const isSignedIn = useSession().status === 'authed'
  const [Runners, setRunners] = useState<ComponentType>()
  const isWanted = isSignedIn && !Runners

  useEffect(() => {
    if (!isWanted) return
    let isOver = false
    let timer: ReturnType<typeof setTimeout> | undefined
    function load() {
      import('@/shell/runners/Runners').then(
        (loaded) => setRunners(() => loaded.Runners),
        (error) => {
          console.warn('[shell] the runners did not arrive', error)
          if (!isOver) timer = setTimeout(load, TRY_AGAIN_MS)
        },
      )
    }
    load()
    return () => {
      isOver = true
      clearTimeout(timer)
    }
  }, [isWanted])

  return Runners ? <Runners /> : null
}
