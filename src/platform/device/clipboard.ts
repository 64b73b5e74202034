import { setStringAsync } from 'expo-clipboard'

/** False when the device or the browser refused. */
export function copyText(text: string): Promise<boolean> {
  return setStringAsync(text).catch(() => false)
}
