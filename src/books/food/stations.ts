/*
 * Changes the kitchen's list of stations in the settings. Both operations read the whole list,
 * work out a new one and write it back, so they do it within a turn.
 */
import { getSettings, saveSettings } from '@/books/frame/settings'
import { inTurn } from '@/books/frame/turns'
import { stationsOf } from '@/core/food/kitchen'
import { stationProblem, withStation } from '@/core/food/stations'
import type { KitchenStation } from '@/core/settings/areaSettings'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'

/** Changes the station with this id, or adds it. */
export function saveStation(station: KitchenStation): Promise<void> {
  return inTurn(async () => {
    const stations = stationsOf(await getSettings())
    // Refused before anything is saved.
    refuseIf(stationProblem(stations, station))
    await saveSettings({ restaurant: { stations: withStation(stations, station) } })
  })
}

/** Its dishes go to the stations of their categories. */
export function deleteStation(id: string): Promise<void> {
  return inTurn(async () => {
    // Read inside the turn: a list read earlier could lack a station saved meanwhile, and writing
    // it back would drop that one.
    const left = stationsOf(await getSettings()).filter((station) => station.id !== id)
    if (left.length === 0) throw new LedgerRefusal('يحتاج المطبخ إلى قسم واحد على الأقل.')
    await saveSettings({ restaurant: { stations: left } })
  })
}
