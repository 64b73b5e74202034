/** Where one card of a bottom sheet stands, and all that moves it. It lives on the UI thread and draws nothing. */
import { cancelAnimation, makeMutable, withSpring } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

import { reSpring } from '@/ui/motion/springs'
import { draggedOffset, exitTarget, leavesOnRelease, MOVED_MARK } from './cardRules'

type CardStart = {
  /** An offset at which the card cannot be seen, however tall it turns out to be. */
  readonly hiddenAt: number
  readonly assumedHeight: number
  /** A drag has sent the card away. */
  readonly onDismissed: () => void
}

export type CardMotion = ReturnType<typeof cardMotion>

export function cardMotion({ hiddenAt, assumedHeight, onDismissed }: CardStart) {
  const y = makeMutable(hiddenAt)
  const height = makeMutable(assumedHeight)
  const lift = makeMutable(0)
  const offAt = makeMutable(0)
  const dragStart = makeMutable(0)
  const measured = makeMutable(false)
  const dragging = makeMutable(false)
  const leaving = makeMutable(false)
  const onList = makeMutable(false)
  const listOwns = makeMutable(false)

  const settle = (speed: number) => {
    'worklet'
    leaving.set(false)
    y.set(withSpring(0, reSpring('sheet', speed)))
  }

  const exit = (speed: number) => {
    'worklet'
    if (leaving.get()) return
    offAt.set(height.get() + lift.get())
    leaving.set(true)
    y.set(withSpring(exitTarget(offAt.get()), reSpring('sheetExit', Math.max(0, speed))))
  }

  /** The first measurement starts the entrance. */
  const laidOut = (cardHeight: number) => {
    'worklet'
    if (cardHeight <= 0) return
    height.set(cardHeight)
    if (measured.get() || leaving.get()) return
    measured.set(true)
    y.set(cardHeight)
    settle(0)
  }

  /** `listOffset` is that of the list under the finger, if there is one. */
  const touchDown = (listOffset: number | undefined) => {
    'worklet'
    onList.set(listOffset !== undefined)
    listOwns.set(listOffset !== undefined && listOffset > MOVED_MARK)
  }

  const grab = () => {
    'worklet'
    if (leaving.get() || listOwns.get()) return
    cancelAnimation(y)
    dragStart.set(y.get())
    dragging.set(true)
  }

  const drag = (travel: number) => {
    'worklet'
    if (dragging.get() && !leaving.get()) y.set(draggedOffset(dragStart.get() + travel, onList.get()))
  }

  /** Without a speed the drag was cancelled, which never closes the sheet. */
  const release = (speed?: number) => {
    'worklet'
    const wasHeld = dragging.get() && !leaving.get()
    dragging.set(false)
    // At rest the finger was scrolling the list, and its speed is not the card's.
    if (!wasHeld || y.get() === 0) return
    if (speed === undefined || !leavesOnRelease(y.get(), speed, height.get())) return settle(speed ?? 0)
    exit(speed)
    scheduleOnRN(onDismissed)
  }

  return { y, height, lift, offAt, dragging, leaving, laidOut, settle, exit, touchDown, grab, drag, release }
}
