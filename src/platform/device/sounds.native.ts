import { type AudioSource, createAudioPlayer, setAudioModeAsync } from 'expo-audio'

import type * as Browser from './sounds'

/**
 * Catches both what is thrown at once and a promise that rejects later.
 */
const ignoreFailure = (act: () => unknown) => {
  try {
    Promise.resolve(act()).catch(() => {})
  } catch {
    // A sound that cannot be heard is no reason to stop a sale.
  }
}

export const openSound: typeof Browser.openSound = (file) => {
  const player = createAudioPlayer(file as AudioSource)
  return {
    play: () =>
      ignoreFailure(async () => {
        // A player that has reached its end stays there, so it is wound back before each playing.
        await player.seekTo(0)
        player.play()
      }),
    release: () => ignoreFailure(() => player.remove()),
  }
}

export const playPolitely: typeof Browser.playPolitely = () =>
  ignoreFailure(() => setAudioModeAsync({ playsInSilentMode: false, interruptionMode: 'mixWithOthers' }))
