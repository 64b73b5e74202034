/*
 * Lets the user pick which kitchen station this device shows, or all of them. The options come
 * from the stations not left off the screens, and the pick is written through useStationChoice.
 */
import type { StyleProp, ViewStyle } from 'react-native'

import { useStations } from '@/store/views/settings'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Picker } from '@/ui/pickers/Picker'
import { ALL_STATIONS, effectiveChoice, shownStations, useStationChoice } from './stations'

type StationChoiceProps = { label?: string; style?: StyleProp<ViewStyle> }

/** Whose dishes this device shows. Nothing where there is nothing to choose. */
export function StationChoice({ label, style }: StationChoiceProps) {
  const stations = useStations()
  const [chosen, choose] = useStationChoice()
  const shown = shownStations(stations)
  if (shown.length < 2) return null
  // The value is the effective choice, not the stored one, so a station deleted since shows as
  // "all" instead of an option that is not in the list.
  return (
    <TourAnchor id="kitchen.station" style={style}>
      <Picker
        flow={false}
        label={label}
        title="القسم على هذا الجهاز"
        value={effectiveChoice(stations, chosen)}
        options={[
          { value: ALL_STATIONS, label: 'كل الأقسام' },
          ...shown.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        onChange={choose}
      />
    </TourAnchor>
  )
}
