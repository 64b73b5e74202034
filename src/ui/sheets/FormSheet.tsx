import type { ReactNode } from 'react'

import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import type { useSubmit } from '@/ui/forms/useSubmit'
import { EditSheet } from './EditSheet'
import type { PageSheetProps } from './PageSheet'

type FormSheetProps = Omit<PageSheetProps, 'busy' | 'footer'> & {
  saving: Pick<ReturnType<typeof useSubmit>, 'isBusy' | 'error'>
  /** What the button says. */
  action?: string
  /** Something to know before it is saved. */
  note?: ReactNode
  /** Something is still missing without which nothing can be saved. */
  incomplete?: boolean
  onSave: () => void
}

/** A form in a sheet of its own, saved by one button. */
export function FormSheet({ saving, action = 'احفظ', note, incomplete, onSave, ...sheet }: FormSheetProps) {
  const { isBusy, error } = saving
  return (
    <EditSheet
      {...sheet}
      busy={isBusy}
      footer={
        <>
          {note}
          <RefusalNote text={error} />
          <Button busy={isBusy} disabled={incomplete} onPress={onSave}>
            {action}
          </Button>
        </>
      }
    />
  )
}
