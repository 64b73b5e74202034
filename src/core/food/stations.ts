/** The stations of a kitchen, as the business sets them up. */
import { cleanName, type RecordId, withoutAbsent } from '@/core/records/record'
import type { KitchenStation } from '@/core/settings/areaSettings'
import { normalizeArabic } from '@/core/values/arabicText'

/**
 * Returns the first problem as a sentence to show, or null where the name can be used.
 */
export function stationProblem(
  stations: readonly KitchenStation[],
  { id, name }: KitchenStation,
): string | null {
  if (!cleanName(name)) return 'اكتب اسم القسم.'
  // The station's own id is skipped, so it can be saved again under an unchanged name.
  const isTaken = stations.some(
    (other) => other.id !== id && normalizeArabic(other.name) === normalizeArabic(name),
  )
  return isTaken ? `القسم «${cleanName(name)}» موجود من قبل.` : null
}

/** Only one station cooks a category: it leaves the others. */
export function withStation(stations: readonly KitchenStation[], station: KitchenStation): KitchenStation[] {
  const saved = withoutAbsent({ ...station, name: cleanName(station.name) })
  const taken = new Set<RecordId>(saved.categoryIds)
  // A known station keeps its place. If bar takes fish as well as drinks, grill goes from meat and
  // fish to meat alone.
  const others = stations.map((other) =>
    other.id === saved.id
      ? saved
      : { ...other, categoryIds: (other.categoryIds ?? []).filter((categoryId) => !taken.has(categoryId)) },
  )
  return stations.some(({ id }) => id === saved.id) ? others : [...others, saved]
}
