/** Choosing a time of day without a keyboard. One sheet serves all the time fields of a screen. */
import { useState } from 'react'
import { Keyboard } from 'react-native'

import type { ClockTime } from '@/core/staff/tripoliClock'
import { type TimeRequest, TimeSheet } from './TimeSheet'

/** `sheet` is placed in the screen. `open` shows it, and hands the time that is chosen to `onPick`. */
export function useTimeSheet() {
  const [isOpen, setOpen] = useState(false)
  const [request, setRequest] = useState<TimeRequest>()

  const open = (title: string, value: string, onPick: (time: ClockTime) => void) => {
    Keyboard.dismiss()
    setRequest({ title, value, onPick })
    setOpen(true)
  }

  const close = () => setOpen(false)
  return { open, sheet: <TimeSheet visible={isOpen} request={request} onClose={close} /> }
}

export type TimeSheetOpener = ReturnType<typeof useTimeSheet>['open']
