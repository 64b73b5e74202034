/** The drag of one row. The finger moves it on the UI thread; React hears only of its beginning and its end. */
import { type RefObject, useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { View } from 'react-native'
import { Gesture } from 'react-native-gesture-handler'
import { useSharedValue, withSequence, withSpring, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

import { haptic } from '@/ui/motion/haptic'
import { DIR } from '@/ui/theme/direction'
import { becomeOpenRow, stopBeingOpenRow } from './openRow'
import type { RowAction } from './rowRecord'
import { followFinger, restingLead, SPRING, sideOf } from './swipeRules'

type Actions = { readonly leading: readonly RowAction[]; readonly trailing: readonly RowAction[] }

/** A row that was never touched draws no panels: most rows of a list never are. */
type Phase = 'untouched' | 'closed' | keyof Actions

const SLIDE_OUT_MS = 160
const { tick } = haptic

/** `row` is measured when it is touched: a list would wait for all of its rows to measure themselves. */
export function useSwipe(id: string, actions: Actions, row: RefObject<View | null>) {
  const lead = useSharedValue(0)
  const leadAtStart = useSharedValue(0)
  // Until it is known, no drag is long enough to run an action.
  const rowWidth = useSharedValue(Number.POSITIVE_INFINITY)
  const isArmed = useSharedValue(false)
  const hasDragged = useSharedValue(false)
  const [phase, setPhase] = useState<Phase>('untouched')

  const latest = useRef(actions)
  useLayoutEffect(() => {
    latest.current = actions
  })

  const close = useCallback(() => {
    lead.set(withSpring(0, SPRING))
    isArmed.set(false)
    setPhase((was) => (was === 'untouched' ? was : 'closed'))
  }, [lead, isArmed])

  // biome-ignore lint/correctness/useExhaustiveDependencies: a list gives the same row to another record
  useEffect(
    () => () => {
      lead.set(0)
      isArmed.set(false)
      setPhase('untouched')
      stopBeingOpenRow(close)
    },
    [id],
  )

  const { width: leadW, allowsFull: leadFull } = sideOf(actions.leading)
  const { width: trailW, allowsFull: trailFull } = sideOf(actions.trailing)

  const pan = useMemo(() => {
    const sides = {
      leading: { width: leadW, allowsFull: leadFull },
      trailing: { width: trailW, allowsFull: trailFull },
    }
    const touched = () => {
      row.current?.measure((_x, _y, width) => rowWidth.set(width))
      becomeOpenRow(close)
      setPhase((was) => (was === 'untouched' ? 'closed' : was))
    }
    const rested = (rest: number) => {
      if (rest === 0) return setPhase('closed')
      becomeOpenRow(close)
      setPhase(rest > 0 ? 'leading' : 'trailing')
    }
    const swipedFully = (side: keyof Actions) => {
      // It is still sliding, and must not be closed under way.
      stopBeingOpenRow(close)
      setPhase('closed')
      latest.current[side][0]?.onPress()
    }

    return Gesture.Pan()
      .activeOffsetX([-14, 14])
      .failOffsetY([-10, 10])
      .onBegin(() => {
        scheduleOnRN(touched)
      })
      .onStart(() => {
        hasDragged.set(true)
        leadAtStart.set(lead.get())
      })
      .onUpdate(({ translationX }) => {
        const now = followFinger(leadAtStart.get() + translationX * DIR, sides, rowWidth.get())
        if (now.isArmed !== isArmed.get()) scheduleOnRN(tick)
        isArmed.set(now.isArmed)
        lead.set(now.lead)
      })
      .onEnd(({ velocityX }, wasLetGo) => {
        // A drag that the system took away has not asked for anything.
        const runsAction = wasLetGo && isArmed.get()
        isArmed.set(false)
        if (runsAction) {
          const towards = Math.sign(lead.get())
          lead.set(
            withSequence(
              withTiming(towards * rowWidth.get(), { duration: SLIDE_OUT_MS }),
              withSpring(0, SPRING),
            ),
          )
          scheduleOnRN(swipedFully, towards > 0 ? 'leading' : 'trailing')
          return
        }
        const velocity = velocityX * DIR
        const rest = restingLead(lead.get(), velocity, sides)
        lead.set(withSpring(rest, { ...SPRING, velocity }))
        scheduleOnRN(rested, rest)
      })
  }, [leadW, leadFull, trailW, trailFull, close, row, lead, leadAtStart, rowWidth, isArmed, hasDragged])

  return { pan, lead, isArmed, hasDragged, phase, close }
}
