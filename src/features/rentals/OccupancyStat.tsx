import type { OccupancyFigures } from '@/core/rentals/occupancy'
import { counted, NOUNS } from '@/core/values/counted'
import { Stat } from '@/ui/panels/Stat'

/** How many of the units that could be let are. */
export function OccupancyStat({ rate, occupied, total, maintenance }: OccupancyFigures) {
  const rentable = counted(total - maintenance, NOUNS.unit)
  return <Stat label="نسبة الإشغال" value={`${rate}%`} hint={`${occupied} من ${rentable} مؤجرة`} />
}
