import { useEffect } from 'react'

import { startDocumentSync } from '@/books/attachments/uploadPass'
import { useSession } from '@/store/session/session'
import { startProductImageSync } from '@/store/views/recordImages'

/** Sends the attachments that wait on this device, and fetches the photos of its records. Draws nothing. */
export function DocumentSync() {
  const { user } = useSession()
  const uid = user?.uid
  useEffect(() => {
    if (!uid) return
    const stops = [startDocumentSync(), startProductImageSync()]
    return () => {
      for (const stop of stops) stop()
    }
  }, [uid])
  return null
}
