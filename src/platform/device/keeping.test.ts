/** A built site, whose page names the worker that keeps its files. */
import { whenFilesKept } from './keeping'

// `keeping` reads the page's worker name once, while it loads, so the made-up page must be there
// before the real module is required.
jest.mock('./keeping', () => {
  Object.assign(globalThis, { document: { documentElement: { dataset: { worker: '/worker.js' } } } })
  return jest.requireActual('./keeping')
})

it.each([
  { browser: 'that keeps them', serviceWorker: { ready: Promise.resolve() }, calls: 1 },
  { browser: 'without such workers', serviceWorker: undefined, calls: 0 },
])('says that the app opens without a line only in a browser $browser', async ({ serviceWorker, calls }) => {
  Object.defineProperty(globalThis, 'navigator', { value: { serviceWorker }, configurable: true })
  const then = jest.fn()
  whenFilesKept(then)
  // `whenFilesKept` was first to wait for `ready`, so its callback has run once this line is
  // through.
  await serviceWorker?.ready
  expect(then).toHaveBeenCalledTimes(calls)
})
