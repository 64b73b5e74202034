/*
 * Joins the due expenses with the keys already put off and lets the core rule decide whether to
 * show them. Putting off stores the keys of the current nudge, so a later expense can still bring
 * it back.
 */
import { type DueNudgeState, dueNudge } from '@/core/expenses/dueNudge'
import { useCapabilities } from '@/store/team/capabilities'
import { useDueExpenses } from '@/store/views/schedules'
import { usePutOff } from './usePutOff'

export type DueNudge = Pick<DueNudgeState, 'names' | 'total'> & { readonly later: () => void }

/** The recurring expenses that are due. */
export function useDueNudge(): DueNudge | undefined {
  const { manageExpenses } = useCapabilities()
  const due = useDueExpenses()
  const { seen, putOff } = usePutOff('dueNudge')
  if (!manageExpenses || !due?.length) return undefined
  const { show, keys, names, total } = dueNudge(due, seen)
  return show ? { names, total, later: () => putOff(keys) } : undefined
}
