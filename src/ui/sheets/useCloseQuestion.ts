import { useEffect, useEffectEvent } from 'react'

import { holdTab } from '@/platform/device/leaving'
import { useSavesInside } from '@/ui/forms/saveInside'
import { useTypedText } from '@/ui/forms/typedText'
import { askToDiscard } from '@/ui/page/useLeaveQuestion'

export type CloseTerms = {
  /**
   * The user asks to close it. Answer by turning `visible` off, or by no longer drawing it; otherwise it stays, with all
   * that was typed.
   */
  onClose: () => void
  /** Whether closing it would lose something. Left out, it would where something was typed into a field. */
  isTyped?: boolean
  /** While something is being saved or sent it cannot be closed. A form inside it that saves tells so by itself. */
  busy?: boolean
}

/**
 * What a sheet gives its forms, as `TypedText` and `SaveBegins`, and its `onClose`: it asks first where that would lose
 * something, and does nothing while one of them saves.
 */
export function useCloseQuestion(isOpen: boolean, { onClose, isTyped, busy }: CloseTerms) {
  const { fields, hasTypedText } = useTypedText()
  const { begins, isSaving } = useSavesInside()
  const isBusy = busy || isSaving
  const wouldLose = () => isOpen && (isTyped ?? hasTypedText())
  const wouldLoseNow = useEffectEvent(wouldLose)
  useEffect(() => (isOpen ? holdTab(() => wouldLoseNow()) : undefined), [isOpen])

  const close = () => {
    if (isBusy) return
    if (wouldLose()) askToDiscard(onClose)
    else onClose()
  }
  return { fields, begins, isBusy, close }
}
