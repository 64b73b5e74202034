import { useEffect } from 'react'

import { useSession } from '@/store/session/session'

/** Sends the attachments that wait on this device, and fetches the photos of its records. Draws nothing. */
export function DocumentSync() {
  const { user } = useSession()
  const uid = user?.uid
  useEffect(() => {
    if (!uid) return
    let isOver = false
    let stop: (() => void) | undefined
    import('./fileSync')
      .then(({ startFileSync }) => {
        if (!isOver) stop = startFileSync()
      })
      .catch((error) => console.warn('[attachments] not started', error))
    return () => {
      isOver = true
      stop?.()
    }
  }, [uid])
  return null
}
