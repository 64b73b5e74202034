/** The picture that a phone shows from launch until the app has something better. A browser's is in `public/index.html`. */
import { hide, preventAutoHideAsync, setOptions } from 'expo-splash-screen'

/** Keeps it up until `hideSplash`. Where that fails it leaves by itself, which does no harm. */
export function holdSplash(fadeMs: number): void {
  preventAutoHideAsync().catch(() => undefined)
  setOptions({ fade: true, duration: fadeMs })
}

export function hideSplash(): void {
  hide()
}
