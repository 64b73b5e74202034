import { useEffect } from 'react'

import { startDocumentSync } from '@/books/attachments/uploadPass'
import { startProductImageSync } from '@/store/views/recordImages'

/** Sends the attachments that wait on this device, and fetches the photos of its records. Draws nothing. */
export function DocumentSync() {
  useEffect(startDocumentSync, [])
  useEffect(startProductImageSync, [])
  return null
}
