/** Who may drive a route, as a picker offers it. */
import type { SalesRep, SalesRoute } from '@/core/wholesale/reps'
import type { PickerOption } from '@/ui/pickers/OptionSheet'

export const NO_REP = { value: '', label: 'بدون مندوب' } as const

/** The route's own rep is among them, though he may have left the team. */
export function repOptions(reps: readonly SalesRep[], route?: SalesRoute): PickerOption[] {
  const { repUid, repName } = route ?? {}
  const options = reps.map(({ uid, name }) => ({ value: uid, label: name }))
  const isMissing = repUid && !reps.some(({ uid }) => uid === repUid)
  const own = isMissing ? [{ value: repUid, label: repName || 'مندوب' }] : []
  return [NO_REP, ...options, ...own]
}
