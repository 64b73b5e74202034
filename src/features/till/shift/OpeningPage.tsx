/*
 * Opens a new shift from the cash that is counted into the drawer at the start. The typed text
 * stays raw until the button or the field's done action submits it; both go through the same
 * function, which parses the amount, writes the shift and turns a failure into an alert.
 */
import { useState } from 'react'

import { openShift } from '@/books/till/shifts'
import type { Shift } from '@/core/money/shift'
import { newId } from '@/core/records/record'
import { parseMoney } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { currentActor } from '@/store/writes/paths'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { CashCard } from './CashCard'
import { ShiftPage } from './ShiftPage'

export function OpeningPage({ recent }: { recent: readonly Shift[] }) {
  const decimals = useSetting('decimals')
  const { isBusy, run } = useOneAtATime()
  // Made once for as long as the page is mounted, so another try after a failure sends the same id
  // instead of a second shift.
  const [id] = useState(newId)
  const [text, setText] = useState('')

  const open = () =>
    run(async () => {
      // Read at the moment of pressing; with nobody acting, nothing is written.
      const actor = currentActor()
      if (!actor) return
      try {
        // An untouched field opens the shift with a float of 0.
        await openShift({ id, by: actor.uid, byName: actor.name, float: parseMoney(text, decimals) })
      } catch (error) {
        alertRefusal(error, 'تعذّر فتح الوردية')
      }
    })

  return (
    <ShiftPage
      subtitle="افتح الدرج قبل أن تبدأ البيع"
      recent={recent}
      action={
        <Button busy={isBusy} onPress={open}>
          فتح الوردية
        </Button>
      }
    >
      <CashCard
        label="رصيد البداية"
        question="كم في الدرج الآن؟ هذا رصيد البداية الذي يُحاسَب عليه في نهاية الوردية."
        value={text}
        onChangeText={setText}
        onDone={open}
      />
    </ShiftPage>
  )
}
