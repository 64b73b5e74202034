import { UNIT_STATE_LABEL, type UnitView } from '@/core/rentals/occupancy'
import { formatDayShort } from '@/core/values/days'

/** What is said of a unit that nobody rents. */
export function emptyUnitWords({ state, vacantSince }: UnitView): string {
  const words = UNIT_STATE_LABEL[state]
  return vacantSince ? `${words} منذ ${formatDayShort(vacantSince)}` : words
}
