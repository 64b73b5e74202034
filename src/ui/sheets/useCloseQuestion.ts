import { useEffect, useEffectEvent } from 'react'

import { holdTab } from '@/platform/device/leaving'
import { useTypedText } from '@/ui/forms/typedText'
import { askToDiscard } from '@/ui/page/useLeaveQuestion'

/** The sheet's fields, for `TypedText`, and its `onClose`, which asks first where that would lose something. */
export function useCloseQuestion(isOpen: boolean, onClose: () => void, isTyped: boolean | undefined) {
  const { fields, hasTypedText } = useTypedText()
  const wouldLose = () => isOpen && (isTyped ?? hasTypedText())
  const wouldLoseNow = useEffectEvent(wouldLose)
  useEffect(() => (isOpen ? holdTab(() => wouldLoseNow()) : undefined), [isOpen])
  return { fields, close: () => (wouldLose() ? askToDiscard(onClose) : onClose()) }
}
