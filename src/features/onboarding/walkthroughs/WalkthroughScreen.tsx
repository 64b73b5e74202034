/*
 * Shows one film by its id and plays it in the place of its poster. A press on the poster picks
 * the way to play: the device's video player, else a web page inside the app, else the browser.
 * The chosen player's code is then loaded, and it receives the address and the cover. Failure can
 * come at two points, when the code is loaded here and when the film is played in the player's
 * stage, and both show the same message.
 */
import { type ComponentType, useCallback, useEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { hasVideoPlayer, hasWebPlayer } from '@/platform/device/players'
import { Button } from '@/ui/controls/Button'
import { EmptyState } from '@/ui/page/EmptyState'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { radius } from '@/ui/theme/tokens'
import { walkthroughLength } from './catalogue'
import { markWalkthroughSeen, useWalkthroughById, walkthroughVideo, walkthroughWatchUrl } from './films'
import { watchInBrowser } from './openWalkthrough'
import { PlayerFailure, type PlayerProps, Spinner } from './PlayerStage'
import { WalkthroughPoster } from './WalkthroughPoster'
import { WALKTHROUGHS_TITLE } from './Walkthroughs'
import type { Walkthrough } from './walkthrough'

/** Each player is loaded when a film first needs it. */
const PLAYERS = {
  video: () => import('./WalkthroughVideo').then(({ WalkthroughVideo }) => WalkthroughVideo),
  web: () => import('./WalkthroughWeb').then(({ WalkthroughWeb }) => WalkthroughWeb),
}

/**
 * Follows the keys of the table above, so a new player needs an entry there before it can be
 * chosen.
 */
type Mode = keyof typeof PLAYERS

/** Shows one film, and plays it. */
export function WalkthroughScreen({ id }: { id?: string }) {
  const { bottom } = useSafeAreaInsets()
  const video = useWalkthroughById(id)
  // Holds both for an id that leads to no film and for a film that is still known but no longer
  // available.
  if (!video?.available)
    return (
      <Screen>
        <PageHeader back title={WALKTHROUGHS_TITLE} />
        <EmptyState title="هذا الفيديو غير موجود" />
      </Screen>
    )

  const close = () => goBack()
  return (
    <Screen>
      <PageHeader
        title={video.title}
        subtitle={walkthroughLength(video.seconds)}
        action={
          <Button variant="secondary" onPress={close}>
            تم
          </Button>
        }
      />
      {video.blurb !== '' && (
        <Muted numberOfLines={4} style={styles.blurb}>
          {video.blurb}
        </Muted>
      )}
      <View style={[styles.stage, { marginBottom: bottom + 12 }]}>
        <Stage key={video.id} video={video} />
      </View>
    </Screen>
  )
}

/**
 * The screen gives it the film's id as its key, so another film starts again at its poster and not
 * in the mode of the last one.
 */
function Stage({ video }: { video: Walkthrough }) {
  const [mode, setMode] = useState<Mode>()
  const { id, title, posterAspect } = video
  // One that is wider than high fills the width, any other the height.
  const fill = posterAspect > 1 ? styles.asWide : styles.asHigh

  // The film is marked as seen when it starts inside the app, not when it ends. The way through
  // the browser returns before that mark.
  const play = () => {
    if (hasVideoPlayer()) setMode('video')
    else if (hasWebPlayer()) setMode('web')
    else return watchInBrowser(id)
    markWalkthroughSeen(id)
  }

  if (mode) {
    // The video player gets the address of the film's file, the web player that of a page made to
    // be embedded.
    const url = mode === 'video' ? walkthroughVideo(video) : walkthroughWatchUrl(id, { embed: true })
    return (
      <Player mode={mode} url={url} cover={<WalkthroughPoster whole bare video={video} style={fill} />} />
    )
  }
  return (
    <Pressable role="button" aria-label={`تشغيل ${title}`} onPress={play} style={styles.poster}>
      <WalkthroughPoster whole big video={video} style={fill} />
    </Pressable>
  )
}

function Player({ mode, ...player }: PlayerProps & { mode: Mode }) {
  const [Loaded, setLoaded] = useState<ComponentType<PlayerProps>>()
  const [hasFailed, setFailed] = useState(false)

  // Serves the first attempt and the retry. Clearing the failure first brings the spinner back
  // while the import runs again. The component is stored through a function that returns it,
  // because React would call a bare function component as a state updater.
  const load = useCallback(() => {
    setFailed(false)
    PLAYERS[mode]().then(
      (loaded) => setLoaded(() => loaded),
      () => setFailed(true),
    )
  }, [mode])
  // The identity of load changes with the mode alone, so a render does not start another import.
  useEffect(load, [load])

  if (Loaded) return <Loaded {...player} />
  return hasFailed ? <PlayerFailure onRetry={load} /> : <Spinner />
}

const styles = StyleSheet.create({
  blurb: { paddingHorizontal: 16, paddingBottom: 12 },
  stage: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    marginHorizontal: 16,
    borderRadius: radius,
    overflow: 'hidden',
    backgroundColor: '#000000',
  },
  poster: { alignSelf: 'stretch', flex: 1, alignItems: 'center', justifyContent: 'center' },
  asHigh: { height: '100%' },
  asWide: { width: '100%' },
})
