/** What moves the reel: one linear progress for its entrance, and one for each change of sample. */
import { useEffect, useState } from 'react'
import { Animated, Easing, Platform } from 'react-native'

import { isForeground } from '@/platform/device/foreground'
import { useStillness } from '@/ui/motion/useStillness'
import { type ReelSample, sampleAt } from './samples'
import { CHANGE_MS, ENTRANCE_MS } from './stage'

export type Change = {
  readonly current: ReelSample
  /** Only while it is rolling out. */
  readonly previous: ReelSample | null
  readonly progress: Animated.Value
}

const FIRST_WAIT_MS = 160
const REST_MS = 3_300
const BACKGROUND_CHECK_MS = 1_000

function runToEnd(progress: Animated.Value, duration: number, delay = 0) {
  const useNativeDriver = Platform.OS !== 'web'
  return Animated.timing(progress, { toValue: 1, duration, delay, easing: Easing.linear, useNativeDriver })
}

export function useEntrance(): Animated.Value {
  const isStill = useStillness()
  const [progress] = useState(() => new Animated.Value(isStill ? 1 : 0))

  useEffect(() => {
    if (isStill) return progress.setValue(1)
    const entrance = runToEnd(progress, ENTRANCE_MS)
    entrance.start()
    return () => entrance.stop()
  }, [isStill, progress])

  return progress
}

/** Each turn has a progress of its own: setting one back to 0 would show the new sample whole for a frame. */
const turnOf = (count: number, isOver = false) => ({
  count,
  isOver,
  progress: new Animated.Value(isOver ? 1 : 0),
})

export function useChange(): Change {
  const isStill = useStillness()
  const [{ count, isOver, progress }, setTurn] = useState(() => turnOf(0, isStill))

  useEffect(() => {
    if (isOver) return
    if (isStill) return setTurn(turnOf(count, true))
    const change = runToEnd(progress, CHANGE_MS, count === 0 ? FIRST_WAIT_MS : 0)
    change.start(({ finished }) => finished && setTurn({ count, progress, isOver: true }))
    return () => change.stop()
  }, [isOver, isStill, count, progress])

  useEffect(() => {
    if (!isOver || isStill) return
    let timer = setTimeout(function advance() {
      if (isForeground()) setTurn(turnOf(count + 1))
      else timer = setTimeout(advance, BACKGROUND_CHECK_MS)
    }, REST_MS)
    return () => clearTimeout(timer)
  }, [isOver, isStill, count])

  return { current: sampleAt(count), previous: isOver || count === 0 ? null : sampleAt(count - 1), progress }
}
