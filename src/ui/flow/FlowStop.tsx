import { type Ref, useImperativeHandle, useRef } from 'react'
import { Pressable, type PressableProps, type View } from 'react-native'

import { noteTouch } from './lastTouch'
import { useFlowEntry } from './useFlowEntry'

type FlowStopProps = PressableProps & {
  /** The "next" key has come to it: open what a tap would open. */
  onReach: () => void
  /** While false the walk passes it by. */
  reachable?: boolean
  ref?: Ref<View | null>
}

export const NEVER_TYPED_IN = {
  stop: true,
  focused: () => false,
  release: () => {},
  isLast: () => false,
  setLast: () => {},
  onNext: () => false,
}

/** A button on the walk of the "next" key: the trigger of a picker, a date, a folded group. */
export function FlowStop({ onReach, reachable = true, onPress, ref, ...rest }: FlowStopProps) {
  const element = useRef<View>(null)
  useImperativeHandle<View | null, View | null>(ref, () => element.current, [])
  useFlowEntry({
    ...NEVER_TYPED_IN,
    node: () => element.current,
    enabled: () => reachable && !rest.disabled,
    empty: () => reachable,
    take: onReach,
  })

  return (
    <Pressable
      role="button"
      {...rest}
      ref={element}
      onPress={(event) => {
        // A screen reader or a hardware keyboard presses without touching.
        if (element.current) noteTouch(element.current)
        onPress?.(event)
      }}
    />
  )
}
