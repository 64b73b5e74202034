/** Which stations' dishes this device shows. Each device has its own choice for each business, and keeps it to itself. */
import type { KitchenStation } from '@/core/settings/areaSettings'
import { createSignal, useCell } from '@/store/base/cell'
import { readKey, writeKey } from '@/store/base/deviceKeys'
import { useShopState } from '@/store/state/shopState'

export const ALL_STATIONS = 'all'

/** Those that are not left off the kitchen's screens. */
export function shownStations(stations: readonly KitchenStation[]): KitchenStation[] {
  return stations.filter(({ screen }) => screen !== false)
}

/** A station that was deleted, or left off the screens, since it was chosen counts as no choice. */
export function effectiveChoice(stations: readonly KitchenStation[], chosen: string | undefined): string {
  return shownStations(stations).find(({ id }) => id === chosen)?.id ?? ALL_STATIONS
}

/** Nothing where the dishes of all stations are shown. */
export function stationFilter(
  stations: readonly KitchenStation[],
  chosen: string | undefined,
): readonly string[] | undefined {
  const choice = effectiveChoice(stations, chosen)
  if (choice !== ALL_STATIONS) return [choice]
  const shown = shownStations(stations)
  return shown.length === 0 || shown.length === stations.length ? undefined : shown.map(({ id }) => id)
}

const writes = createSignal()

export function useStationChoice(): readonly [chosen: string | undefined, choose: (station: string) => void] {
  const key = `kitchen:screen-stations:${useShopState().activeShopUid ?? 'local'}`
  const chosen = useCell({ get: () => readKey(key), subscribe: writes.subscribe })
  const choose = (station: string) => {
    writeKey(key, station)
    writes.tell()
  }
  return [chosen, choose]
}
