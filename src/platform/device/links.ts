import { Linking } from 'react-native'

/** Hands an address to whatever opens it: the dialler, a chat, the browser. False when nothing does. */
export function openLink(url: string): Promise<boolean> {
  return Linking.openURL(url).then(
    () => true,
    () => false,
  )
}
