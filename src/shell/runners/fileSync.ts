/** Loaded once somebody is signed in: a newcomer's first screen does without it. */
import { startDocumentSync } from '@/books/attachments/uploadPass'
import { startProductImageSync } from '@/store/views/recordImages'

/** Returns the function that stops it. */
export function startFileSync(): () => void {
  const stops = [startDocumentSync(), startProductImageSync()]
  return () => {
    for (const stop of stops) stop()
  }
}
