import type { PropsWithChildren } from 'react'

import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import type { useSubmit } from '@/ui/forms/useSubmit'
import { EditSheet } from './EditSheet'

type FormSheetProps = PropsWithChildren<{
  title: string
  saving: Pick<ReturnType<typeof useSubmit>, 'isBusy' | 'error'>
  /** What the button says. */
  action?: string
  /** Something is still missing without which nothing can be saved. */
  incomplete?: boolean
  /** Whoever closes it is asked first. */
  isTyped: boolean
  onSave: () => void
  onClose: () => void
}>

/** A short form in a sheet of its own, saved by one button. */
export function FormSheet(props: FormSheetProps) {
  const { title, saving, action = 'احفظ', incomplete, isTyped, onSave, onClose, children } = props
  const { isBusy, error } = saving
  return (
    <EditSheet
      title={title}
      busy={isBusy}
      isTyped={isTyped}
      onClose={onClose}
      footer={
        <>
          <RefusalNote text={error} />
          <Button busy={isBusy} disabled={incomplete} onPress={onSave}>
            {action}
          </Button>
        </>
      }
    >
      {children}
    </EditSheet>
  )
}
