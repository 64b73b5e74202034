import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'

import type * as Awake from './awake'

let holders = 0

export const keepAwake: typeof Awake.keepAwake = () => {
  const tag = `page ${++holders}`
  // A phone that refuses goes dark as it always does.
  const asked = activateKeepAwakeAsync(tag).catch(() => {})
  return () => void asked.then(() => deactivateKeepAwake(tag)).catch(() => {})
}
