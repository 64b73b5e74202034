/** What a browser keeps of the app when it is asked to: the app's own files, and the books. */

/** The page of a built site names the worker that keeps the files (`scripts/build.mts`). */
const worker = 'document' in globalThis ? document.documentElement.dataset.worker : undefined

/** From then on the app opens without a line. Where that fails, the next start tries again. */
export async function keepFiles(): Promise<void> {
  if (!worker) return
  try {
    await navigator.serviceWorker?.register(worker)
  } catch (error) {
    console.warn('[device] the files of the app are not kept', error)
  }
}

/** Calls back once the app opens without a line: never in a browser that keeps no files. */
export function whenFilesKept(then: () => void): void {
  // Only a page that is being developed names no worker.
  if (worker) void navigator.serviceWorker?.ready.then(then)
  else then()
}

/** The browser looks by itself only some while after a start, and a short visit ends before that. */
export async function lookForNewVersion(): Promise<void> {
  const kept = await navigator.serviceWorker?.getRegistration()
  // Without a line there is nothing to find.
  await kept?.update().catch(() => {})
}

/** Without its word, a browser deletes what a site has stored when the device runs full. */
export async function keepStorage(): Promise<void> {
  if ('document' in globalThis) await navigator.storage?.persist?.().catch(() => false)
}

/** Loads the app anew at its first page. False, and nothing happens, where neither line nor device has its files. */
export async function startAnew(): Promise<boolean> {
  const hasFiles = Boolean(navigator.serviceWorker?.controller) || (await isSiteReached())
  if (hasFiles) location.replace('/')
  return hasFiles
}

function isSiteReached(): Promise<boolean> {
  return fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
    () => true,
    () => false,
  )
}
