/*
 * Wraps the fields of a short form in a sheet whose footer holds a refused save's text and the
 * save button. The caller owns the fields and the saving, and this shows only their state and
 * guards the way out.
 */
import type { PropsWithChildren } from 'react'

import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import type { useSubmit } from '@/ui/forms/useSubmit'
import { askToDiscard } from '@/ui/page/useLeaveQuestion'
import { EditSheet } from '@/ui/sheets/EditSheet'

type MachineSheetProps = PropsWithChildren<{
  title: string
  saving: ReturnType<typeof useSubmit>
  /** Whoever closes it is asked first. */
  isTyped: boolean
  /**
   * Has to start the save and close the sheet afterwards, since nothing here closes it once saving
   * ends.
   */
  onSave: () => void
  onClose: () => void
}>

/** One of the short forms of a machine's file. */
export function MachineSheet({ title, saving, isTyped, onSave, onClose, children }: MachineSheetProps) {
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
