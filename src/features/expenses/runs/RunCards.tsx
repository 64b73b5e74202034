/*
 * Holds the state that the due list, the upcoming list and the two sheets share: which run gets
 * another amount, whether all are being recorded, and which drawer was chosen. A press in a list
 * comes up as a run, is matched to its schedule here, and goes on to the form, a sheet or a write.
 * Results are handed to changes, which shows them.
 */
import { useState } from 'react'

import { clearRunOverride, setRunOverride } from '@/books/expenses/runAmounts'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { ScheduleOccurrence } from '@/core/expenses/occurrences'
import { oneTap, runTitle } from '@/core/expenses/runWords'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { ExpenseChanges } from '@/features/expenses/list/useExpenseChanges'
import { AmountChangeSheet } from '@/features/expenses/sheets/AmountChangeSheet'
import { RecordAllSheet } from '@/features/expenses/sheets/RecordAllSheet'
import { useCashDrawer } from '@/features/till/shift/useCashDrawer'
import { useExpenseSchedules } from '@/store/views/lists'
import { useDueExpenses, useUpcomingExpenses } from '@/store/views/schedules'
import { DueList } from './DueList'
import { UpcomingList } from './UpcomingList'

/**
 * The upcoming list says "within two weeks" in fixed words, so this number and that text have to
 * change together.
 */
const DAYS_AHEAD = 14

type RunCardsProps = {
  changes: ExpenseChanges
  /** Opens the form that records the run. */
  onOpen: (schedule: ExpenseSchedule, run: ScheduleOccurrence) => void
}

/** With a single tap. Any other run opens its form, which asks for itself. */
const isPaidInCash = (schedule: ExpenseSchedule | undefined) =>
  oneTap(schedule) && schedule?.method === 'cash'

/** The recurring expenses that are due and those to come, with all that can be done about a run. */
export function RunCards({ changes, onOpen }: RunCardsProps) {
  const schedules = byId(useExpenseSchedules())
  // Until the runs have loaded an empty list stands in, and both lists draw nothing for it.
  const due = useDueExpenses() ?? NO_ROWS
  const upcoming = useUpcomingExpenses(DAYS_AHEAD) ?? NO_ROWS
  const [oneOff, setOneOff] = useState<ScheduleOccurrence>()
  const [recordsAll, setRecordsAll] = useState(false)
  /** For one payment. The page may stay open into the next shift. */
  const [chosenDrawer, chooseDrawer] = useState<string>()
  // One due run that a tap would pay in cash is enough. Runs by bank, or those that need the form,
  // do not count.
  const paysCash = due.some(({ scheduleId }) => isPaidInCash(schedules.get(scheduleId)))
  const cash = { moves: paysCash, chosen: chosenDrawer }
  const drawer = useCashDrawer(cash, ({ drawerOf }) => chooseDrawer(drawerOf))
  // Looked up anew on each render, so the sheet goes away if the schedule does while it is open.
  const changed = oneOff && schedules.get(oneOff.scheduleId)

  // Wraps an action so that it can be called with a run alone. A run whose schedule is no longer
  // found is ignored without a message.
  const withSchedule = (act: (schedule: ExpenseSchedule, run: ScheduleOccurrence) => unknown) => {
    return (run: ScheduleOccurrence) => {
      const schedule = schedules.get(run.scheduleId)
      if (schedule) act(schedule, run)
    }
  }
  const open = withSchedule(onOpen)
  const skip = withSchedule((schedule, run) =>
    changes.make(() => setRunOverride(schedule.id, run.key, { skip: true }), {
      message: `تُخطّي ${runTitle(run, schedule.every)}`,
      // Clears the override under the same schedule id and run key that the skip was written to.
      undo: () => clearRunOverride(schedule.id, run.key),
    }),
  )

  return (
    <>
      <DueList
        due={due}
        schedules={schedules}
        drawer={drawer}
        onOpen={open}
        onPaid={(paid) => {
          // The drawer is let go after each payment, so that the next one does not take from it
          // unasked.
          chooseDrawer(undefined)
          changes.showPaid(paid)
        }}
        onSkip={skip}
        onOneOff={setOneOff}
        onRecordAll={() => setRecordsAll(true)}
      />
      <UpcomingList upcoming={upcoming} schedules={schedules} onOpen={open} />
      {changed && (
        <AmountChangeSheet
          schedule={changed}
          occ={oneOff}
          onClose={() => setOneOff(undefined)}
          onDone={changes.say}
        />
      )}
      <RecordAllSheet
        visible={recordsAll}
        onClose={() => setRecordsAll(false)}
        due={due}
        schedules={schedules}
        drawerOf={drawer.drawerOf}
        onDone={(message) => {
          // Recording all counts as one payment for the drawer: its choice covers the whole batch
          // and ends with it.
          chooseDrawer(undefined)
          changes.say(message)
        }}
      />
    </>
  )
}
