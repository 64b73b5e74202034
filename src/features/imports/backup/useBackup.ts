/*
 * Runs the three backup actions and keeps their outcome for the page. Each action goes through
 * act, which lets one run at a time, marks it as running and turns a failure into text. A chosen
 * file is held in state until it is restored or forgotten, and forget also discards it from the
 * device.
 */
import { useState } from 'react'

import { exportBackup } from '@/books/imports/backup/exportBackup'
import { importBackup } from '@/books/imports/backup/importBackup'
import { discardFile } from '@/platform/device/files'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { refusalText } from '@/ui/notices/refusals'
import { type ChosenBackup, chooseBackup } from './chooseBackup'
import { countsText } from './counts'

type Action = 'export' | 'choose' | 'restore'

const FAILED: Readonly<Record<Action, string>> = {
  export: 'تعذّر تجهيز النسخة. حاول مجددًا.',
  choose: 'تعذّرت قراءة الملف.',
  restore: 'تعذّرت الاستعادة.',
}

/** What can be done on the backup page, one thing at a time, and what came of it. */
export function useBackup() {
  const { run } = useOneAtATime()
  const [running, setRunning] = useState<Action>()
  const [error, setError] = useState<string>()
  const [hasExported, setExported] = useState(false)
  const [chosen, setChosen] = useState<ChosenBackup>()
  const [restored, setRestored] = useState<string>()

  const act = (action: Action, work: () => Promise<void>) =>
    run(async () => {
      // Set inside run, so only work that has actually started is shown as busy.
      setRunning(action)
      setError(undefined)
      try {
        await work()
      } catch (failure) {
        console.warn('[backup]', action, (failure as Error).name)
        setError(refusalText(failure, FAILED[action]))
      }
      // Reached after failure as well, since the catch does not rethrow; otherwise every button
      // would stay disabled.
      setRunning(undefined)
    })

  const forget = () => {
    if (chosen) discardFile(chosen.file)
    setChosen(undefined)
  }

  return {
    running,
    error,
    hasExported,
    chosen,
    restored,
    forget,
    take: () =>
      act('export', async () => {
        await exportBackup()
        setExported(true)
      }),
    choose: () =>
      act('choose', async () => {
        setRestored(undefined)
        // Becomes undefined when the user backs out of the picker.
        setChosen(await chooseBackup())
      }),
    restore: ({ file }: ChosenBackup) =>
      act('restore', async () => {
        const result = await importBackup(file)
        // Comes after the import, which still needs the file. A failed import skips it, so the
        // choice survives for another try.
        forget()
        setRestored(`استُعيد الدفتر: ${countsText(result)}.`)
      }),
  }
}

export type BackupState = ReturnType<typeof useBackup>
