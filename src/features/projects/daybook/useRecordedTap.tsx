import { useState } from 'react'

import type { RecordId } from '@/core/records/record'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { UndoBar } from '@/ui/notices/UndoBar'

export type Recorded = {
  readonly id: RecordId
  readonly message: string
  readonly undo: () => Promise<unknown>
}

/** Money that the single tap of a row's button records. The next tap can take it back. */
export function useRecordedTap(fallback: string) {
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, fallback))
  const [pressed, setPressed] = useState<string>()
  const [recorded, setRecorded] = useState<Recorded>()

  /** `key` names the button that is drawn as busy. */
  const record = (key: string, write: () => Promise<Recorded>) =>
    submit(async () => {
      setPressed(key)
      setRecorded(await write())
    })

  const undo = async ({ undo: takeBack }: Recorded) => {
    await takeBack()
    setRecorded(undefined)
  }

  return {
    record,
    error,
    busyKey: isBusy ? pressed : undefined,
    notice: recorded && (
      <UndoBar
        key={recorded.id}
        message={recorded.message}
        onUndo={() => undo(recorded)}
        onDismiss={() => setRecorded(undefined)}
      />
    ),
  }
}
