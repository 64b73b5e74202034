/**
 * A browser puts its small texts (`kv`) on the disk late, up to a minute after they were written. When the battery runs
 * out or the system ends the browser, the last of them are gone. So what the user would miss is written here as well:
 * this copy is on the disk at once, and the next start puts back what the browser had yet to write.
 */
import { indexedStore } from './indexedStore'
import { kv } from './kv'

/** Without a text, the key was removed. `at` rises with each write, whichever tab it comes from. */
type Copy = { readonly key: string; readonly text: string | undefined; readonly at: number }

/** The `at` of the last write that the browser's own texts include. */
export const INCLUDED_KEY = 'sabrel.textsAt'

/** By then the browser has long written them. */
const COPIED_FOR_MS = 86_400_000

const copies = 'document' in globalThis ? indexedStore('latest-texts', 'texts') : undefined

const waiting = new Set<string>()
let isWriting = false

/** Whether something had been lost, and is back. */
export const lostTextsBack: Promise<boolean> = putBack().catch((error: unknown) => {
  console.warn('[device] the latest texts cannot be read', error)
  return false
})

/** Call it after a text was written to `kv`, or removed there. */
export function writeThrough(key: string): void {
  if (!copies) return
  waiting.add(key)
  if (isWriting) return
  isWriting = true
  void lostTextsBack.then(writeWaiting).catch((error: unknown) => {
    console.warn('[device] the latest texts are not copied', error)
  })
}

async function writeWaiting(): Promise<void> {
  const batch = new Set<string>()
  try {
    while (waiting.size > 0) {
      const at = Math.max(Date.now(), included() + 1)
      for (const key of waiting) batch.add(key)
      waiting.clear()
      kv.set(INCLUDED_KEY, String(at))
      await copies?.('readwrite', (store) => {
        // As they are by now: another tab may have written one since.
        const requests = Array.from(batch, (key) =>
          store.put({ key, text: kv.get(key) ?? undefined, at } satisfies Copy, key),
        )
        return requests[0] as IDBRequest<IDBValidKey>
      })
      batch.clear()
    }
  } catch (error) {
    // They go with the next that is written.
    for (const key of batch) waiting.add(key)
    throw error
  } finally {
    isWriting = false
  }
}

async function putBack(): Promise<boolean> {
  const stored: readonly Copy[] = (await copies?.('readonly', (store) => store.getAll())) ?? []
  const known = included()
  const lost = stored.filter(({ at }) => at > known)
  for (const { key, text } of lost) {
    // What was written since the start is the later word.
    if (waiting.has(key)) continue
    if (text === undefined) kv.remove(key)
    else kv.set(key, text)
  }
  if (lost.length > 0) kv.set(INCLUDED_KEY, String(Math.max(...lost.map(({ at }) => at))))

  const old = stored.filter(({ at }) => at <= known && at < Date.now() - COPIED_FOR_MS)
  for (const { key } of old) void copies?.('readwrite', (store) => store.delete(key)).catch(() => {})
  return lost.length > 0
}

function included(): number {
  return Number(kv.get(INCLUDED_KEY) ?? 0)
}
