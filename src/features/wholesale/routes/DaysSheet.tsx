/*
 * Picks the weekdays on which a route is driven. DayTicks works on a set of its own and reports it
 * only through the button, so closing the sheet leaves the caller's days untouched. The caller
 * decides what happens then, as DaysSheet does not close itself.
 */
import { useState } from 'react'

import { NO_ROWS, toggled } from '@/core/records/lists'
import { WEEKDAYS_AR } from '@/core/values/days'
import { WEEK_ORDER } from '@/core/wholesale/reps'
import { Button } from '@/ui/controls/Button'
import { TickRow } from '@/ui/forms/TickRow'
import { Group } from '@/ui/settings/Group'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'

export const DAYS = 'أيام الزيارة'

type DayTicksProps = {
  days?: readonly number[]
  /** Gets them in the order of their numbers. */
  onDone: (days: readonly number[]) => void
}

/** On which weekdays a route is driven. */
export function DaysSheet({
  visible,
  onClose,
  ...ticks
}: DayTicksProps & { visible: boolean; onClose: () => void }) {
  return (
    <ExpenseSheet visible={visible} title={DAYS} description="اختر يومًا واحدًا أو أكثر." onClose={onClose}>
      <DayTicks {...ticks} />
    </ExpenseSheet>
  )
}

function DayTicks({ days = NO_ROWS, onDone }: DayTicksProps) {
  // Copied from days once, on mount; later changes of the prop do not reach the ticks.
  const [ticked, setTicked] = useState<ReadonlySet<number>>(() => new Set(days))
  // Rows follow WEEK_ORDER, but the result is sorted by number, whatever the order of ticking:
  // ticking 3 and then 0 gives [0, 3]. The button is disabled on an empty set, so onDone gets at
  // least one day.
  return (
    <>
      <Group>
        {WEEK_ORDER.map((day, place) => (
          <TickRow
            key={day}
            label={WEEKDAYS_AR[day]}
            checked={ticked.has(day)}
            divided={place > 0}
            onPress={() => setTicked(toggled(ticked, day))}
          />
        ))}
      </Group>
      <Button disabled={ticked.size === 0} onPress={() => onDone([...ticked].sort((a, b) => a - b))}>
        تم
      </Button>
    </>
  )
}
