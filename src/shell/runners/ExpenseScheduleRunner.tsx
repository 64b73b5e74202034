import { useEffect } from 'react'

import { runAutoExpenses } from '@/books/expenses/autoExpenses'
import { watchForeground } from '@/platform/device/foreground'
import { useDemo } from '@/store/demo/demoMode'
import { onFreshChange } from '@/store/live/freshness'
import { useSession } from '@/store/session/session'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'

const schedulesToRun = ({ expenseSchedules, expenses, trail, settings }: StoreSnapshot) =>
  expenses && trail && settings && expenseSchedules?.some(({ auto }) => auto) ? expenseSchedules : undefined

/** What is refused stays due, where the user sees it. */
const run = () => void runAutoExpenses().catch((error) => console.warn('auto expenses', error))

/** Records the runs of automatic expenses on their days. Draws nothing. */
export function ExpenseScheduleRunner() {
  const isSignedIn = useSession().status === 'authed'
  const isDemo = useDemo()
  const { roleKnown } = useActingRole()
  const { manageExpenses } = useCapabilities()
  const schedules = useData(schedulesToRun)
  const active = isSignedIn && !isDemo && roleKnown && manageExpenses ? schedules : undefined

  // Each change of a schedule runs them again.
  useEffect(() => {
    if (!active) return
    run()
    const stopFresh = onFreshChange(run)
    const stopForeground = watchForeground((isInFront) => isInFront && run())
    return () => {
      stopFresh()
      stopForeground()
    }
  }, [active])
  return null
}
