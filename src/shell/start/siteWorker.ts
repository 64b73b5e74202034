/**
 * The service worker of the deployed site: it keeps the app's own files, so that the app opens without a line.
 * Nothing imports it. `npm run build` bundles it, and writes the page and the list of files into it.
 *
 * A version is fetched in the background and takes over at the next start. A tab that is open stays on the version
 * it began with, whose files are still here: all but the page carry their content's mark in their name.
 */

declare const PAGE: string
/** What changes whenever the page or a file does. */
declare const VERSION: string
declare const FILES: readonly string[]

type Waiting = Event & { waitUntil(work: Promise<unknown>): void }
type Fetching = Event & { readonly request: Request; respondWith(answer: Promise<Response> | Response): void }

type Worker = {
  readonly clients: { claim(): Promise<void> }
  skipWaiting(): Promise<void>
  addEventListener(type: 'install' | 'activate', listener: (event: Waiting) => void): void
  addEventListener(type: 'fetch', listener: (event: Fetching) => void): void
}

const worker = globalThis as unknown as Worker

/** The new one and those of tabs that have been open through two updates. */
const KEPT_VERSIONS = 3

const OWN_FOLDERS = /^\/(_expo|assets)\//
const ownFiles = new Set(FILES)

/** One at a time, so that whatever the user asks for meanwhile finds the line free. A cut is gone on from later. */
async function keepFiles(): Promise<void> {
  const cache = await caches.open(VERSION)
  for (const file of FILES) {
    if (await cache.match(file)) continue
    const isMarked = OWN_FOLDERS.test(file)
    const kept = isMarked ? await caches.match(file) : undefined
    await cache.put(file, kept ?? (await fetchFile(file, isMarked ? 'default' : 'no-cache')))
  }
}

async function fetchFile(file: string, cache: RequestCache): Promise<Response> {
  const response = await fetch(file, { cache })
  // Where a newer version has replaced this one, the server answers with its page.
  const isPage = response.headers.get('Content-Type')?.startsWith('text/html')
  if (!response.ok || response.redirected || isPage) throw new Error(`The site has no ${file}.`)
  return response
}

/** The oldest come first. */
async function dropOldVersions(): Promise<void> {
  const versions = await caches.keys()
  await Promise.all(versions.slice(0, -KEPT_VERSIONS).map((version) => caches.delete(version)))
}

async function fileOf(pathname: string, request: Request): Promise<Response> {
  const path = decodeURIComponent(pathname)
  const kept = await (await caches.open(VERSION)).match(path)
  return kept ?? (await caches.match(path)) ?? fetch(request)
}

worker.addEventListener('install', (event) => event.waitUntil(keepFiles().then(() => worker.skipWaiting())))

worker.addEventListener('activate', (event) =>
  event.waitUntil(Promise.all([worker.clients.claim(), dropOldVersions()])),
)

worker.addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  if (request.method !== 'GET' || origin !== location.origin) return
  if (ownFiles.has(pathname) || OWN_FOLDERS.test(pathname)) event.respondWith(fileOf(pathname, request))
  // Below "/__/" Firebase has pages of its own.
  else if (request.mode === 'navigate' && !pathname.startsWith('/__/'))
    event.respondWith(new Response(PAGE, { headers: { 'Content-Type': 'text/html; charset=utf-8' } }))
})
