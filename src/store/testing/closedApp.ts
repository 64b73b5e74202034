/** For tests that go on after the app was closed: what it had stored, as its next run finds it. */
import { kv } from '@/platform/device/kv'
import { syncJournal } from '@/store/writes/journal'

/** Call it at the moment of closing. Gives the function that puts the device back to that moment. */
export function closeApp(): () => void {
  const left = kv.keys().map((key) => [key, kv.get(key) ?? ''] as const)
  const copies = left.filter(([key]) => key.includes('-copy-')).map(([, text]) => JSON.parse(text))
  const ids = new Set([...syncJournal().waiting, ...copies].map(({ id }): string => id))
  // Writes with these ids are known to be this run's own.
  const ofEarlierRun = (text: string) =>
    [...ids].reduce((all, id) => all.replaceAll(id, `earlier-${id}`), text)
  return () => {
    for (const key of kv.keys()) kv.remove(key)
    for (const [key, text] of left) kv.set(ofEarlierRun(key), ofEarlierRun(text))
  }
}
