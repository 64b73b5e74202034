/*
 * Plays a film with `expo-video` and the phone's own controls. The player starts as soon as it is
 * created, and its events are translated into `onReady` and `onFailure`.
 */
import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'

import type * as Browser from './film'

export function Film({ url, label, onReady, onFailure }: Browser.FilmProps) {
  const player = useVideoPlayer(url, (created) => created.play())

  useEffect(() => {
    // Both events can report readiness, so `onReady` may be called several times for one film.
    const subscriptions = [
      player.addListener('playingChange', ({ isPlaying }) => isPlaying && onReady()),
      player.addListener('statusChange', ({ status }) => {
        if (status === 'readyToPlay') onReady()
        if (status === 'error') onFailure()
      }),
    ]
    // New callbacks subscribe afresh, so callers should keep them stable between renders.
    return () => {
      for (const subscription of subscriptions) subscription.remove()
    }
  }, [player, onReady, onFailure])

  return (
    <VideoView
      player={player}
      accessibilityLabel={label}
      contentFit="contain"
      nativeControls
      fullscreenOptions={{ enable: true }}
      allowsPictureInPicture={false}
      style={StyleSheet.absoluteFill}
    />
  )
}
