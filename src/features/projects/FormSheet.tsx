/*
 * Wraps the fields given as children in a sheet with a save button, and shows the refusal of a
 * failed save above that button. The caller owns the saving and the typed state; this only passes
 * them on.
 */
import type { PropsWithChildren } from 'react'

import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import type { useSubmit } from '@/ui/forms/useSubmit'
import { askToDiscard } from '@/ui/page/useLeaveQuestion'
import { EditSheet } from '@/ui/sheets/EditSheet'

type FormSheetProps = PropsWithChildren<{
  title: string
  /**
   * Both come from the caller's useSubmit, so its onSave has to run through that same submit for
   * the button to turn busy.
   */
  saving: Pick<ReturnType<typeof useSubmit>, 'isBusy' | 'error'>
  /** Whoever closes it is asked first. */
  isTyped: boolean
  onSave: () => void
  /**
   * Called at once when nothing was typed, otherwise handed to the discard question.
   */
  onClose: () => void
}>

/** A short form in a sheet of its own, saved by one button. */
export function FormSheet({ title, saving, isTyped, onSave, onClose, children }: FormSheetProps) {
  const { isBusy, error } = saving
  return (
    <EditSheet
      title={title}
      busy={isBusy}
      onClose={() => (isTyped ? askToDiscard(onClose) : onClose())}
      footer={
        <>
          <RefusalNote text={error} />
          <Button busy={isBusy} onPress={onSave}>
            احفظ
          </Button>
        </>
      }
    >
      {children}
    </EditSheet>
  )
}
