/** What lies over a player of films: its cover until it plays, and what to do when it does not. */
import { Fragment, type ReactNode, useCallback, useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { Text } from '@/ui/text/Text'

export type PlayerProps = {
  readonly url: string
  /** Is shown until it plays. */
  readonly cover: ReactNode
}

type PlayerStageProps = {
  cover: ReactNode
  /** How long the player may take until it plays. */
  limitMs?: number
  /**
   * The stage hands the player these two callbacks and learns of its state through them alone. A
   * player that calls neither stays behind its cover until the limit, if there is one, runs out.
   */
  children: (player: { readonly onReady: () => void; readonly onFailure: () => void }) => ReactNode
}

const WHITE = '#ffffff'

/** Each new attempt is given a new player. */
export function PlayerStage({ cover, limitMs, children }: PlayerStageProps) {
  // The cover lies over the player while this is loading. A failure is taken from any phase, so a
  // film that breaks off after it began to play is replaced by the failure message too.
  const [phase, setPhase] = useState<'loading' | 'ready' | 'failed'>('loading')
  const [attempt, setAttempt] = useState(0)
  // Both keep their identity between renders. The timer below depends on onFailure, and a new
  // function on each render would start its count again.
  const onReady = useCallback(() => setPhase('ready'), [])
  const onFailure = useCallback(() => setPhase('failed'), [])

  useEffect(() => {
    // Without a limit the stage waits until the player itself reports. With one, leaving the
    // loading phase or unmounting clears the timer, so a player that became ready in time is not
    // failed later.
    if (phase !== 'loading' || limitMs === undefined) return
    const timer = setTimeout(onFailure, limitMs)
    return () => clearTimeout(timer)
  }, [phase, limitMs, onFailure])

  // The new number becomes the key around the player, which mounts it afresh, and the return to
  // loading brings back the cover and starts the full limit again.
  const retry = () => {
    setAttempt(attempt + 1)
    setPhase('loading')
  }

  if (phase === 'failed') return <PlayerFailure onRetry={retry} />
  return (
    <View style={StyleSheet.absoluteFill}>
      <Fragment key={attempt}>{children({ onReady, onFailure })}</Fragment>
      {phase === 'loading' && <Waiting cover={cover} />}
    </View>
  )
}

export function PlayerFailure({ onRetry }: { onRetry: () => void }) {
  return (
    <View aria-live="polite" style={[styles.centre, styles.failure]}>
      <Text align="center" tone={WHITE}>
        تعذّر تشغيل الفيديو. تأكّد من الاتصال بالإنترنت ثم أعد المحاولة.
      </Text>
      <Button variant="secondary" onPress={onRetry}>
        أعد المحاولة
      </Button>
    </View>
  )
}

/** Touches go through it to the player. */
function Waiting({ cover }: { cover: ReactNode }) {
  return (
    <View style={[styles.centre, styles.untouched]}>
      {cover}
      <View style={[styles.centre, styles.dimmed]}>
        <Spinner />
      </View>
    </View>
  )
}

export function Spinner() {
  return <ActivityIndicator size="large" color={WHITE} aria-label="يجري تحميل الفيديو" />
}

const styles = StyleSheet.create({
  centre: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  failure: { gap: 16, padding: 24, backgroundColor: '#000000' },
  untouched: { pointerEvents: 'none', backgroundColor: '#000000' },
  dimmed: { backgroundColor: 'rgba(0,0,0,0.45)' },
})
