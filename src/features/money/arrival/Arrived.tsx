/** Money that was taken by card or by a delivery app has arrived, in one sum and less a commission. */
import { useState } from 'react'

import { CARD_RAIL, railById } from '@/core/money/rails'
import { useSettings, useSettingsLoaded } from '@/store/views/settings'
import { useAppRails } from '@/store/views/takings'
import { Segmented } from '@/ui/controls/Segmented'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { Picker } from '@/ui/pickers/Picker'
import { RailArrival } from './RailArrival'

const PAGE = 'استلام مستحقات'

const MOST_SIDE_BY_SIDE = 3

/** `rail` names the delivery app to begin with; card money without one. */
export function Arrived({ rail }: { rail?: string }) {
  // The form begins with what the settings say of the rail.
  const isLoaded = useSettingsLoaded()
  return (
    <Gated can="seeReports" title={PAGE}>
      {isLoaded ? <ArrivedOn first={rail} /> : <StatePage title={PAGE} />}
    </Gated>
  )
}

function ArrivedOn({ first }: { first: string | undefined }) {
  const settings = useSettings()
  const appRails = useAppRails()
  const [railId, setRailId] = useState(first)
  const rail = railById(railId, settings)
  const options = [CARD_RAIL.id, ...appRails].map((value) => ({
    value,
    label: railById(value, settings).app ?? 'البطاقات',
  }))
  const choice = { value: rail.id, options, onChange: setRailId }
  return (
    <Screen>
      <PageHeader title={PAGE} subtitle={rail.app ?? 'مبيعات البطاقات'} back />
      <RailArrival
        key={rail.id}
        rail={rail}
        switcher={
          options.length > 1 &&
          (options.length > MOST_SIDE_BY_SIDE ? (
            <Picker label="مستحقات من" {...choice} />
          ) : (
            <Segmented {...choice} />
          ))
        }
      />
    </Screen>
  )
}
