import { useRef, useState } from 'react'
import { Keyboard, type View } from 'react-native'

import { useChoiceFlow } from '@/ui/flow/useChoiceFlow'

/**
 * The sheet in which a field is filled by choosing. The "next" key opens it while the field is empty, and goes on
 * after the choice, unless `flow` is false.
 */
export function useChoiceSheet(flow = true) {
  const choice = useChoiceFlow('bottom')
  const trigger = useRef<View>(null)
  const [isOpen, setOpen] = useState(false)

  const open = (reached: boolean) => {
    if (flow) choice.arm(trigger.current, reached)
    else Keyboard.dismiss()
    setOpen(true)
  }
  return {
    isOpen,
    /** For the box that opens it. */
    box: {
      ref: trigger,
      'aria-expanded': isOpen,
      onReach: () => open(true),
      onPress: () => open(false),
    },
    /** Once something was chosen. */
    finish: () => {
      setOpen(false)
      choice.picked()
    },
    dismiss: () => {
      setOpen(false)
      choice.closed()
    },
  }
}
