import { useState } from 'react'

import type { Capability } from '@/core/team/capabilities'
import { useCapabilities } from '@/store/team/capabilities'

/** The right that saving each sheet takes. */
export type SheetRights<Sheet extends string> = Readonly<Partial<Record<Sheet, Capability>>>

/** The sheet that is open over an account, and what opens another. It closes once he has lost the right to save it. */
export function useAccountSheet<Sheet extends string>(
  rights: SheetRights<Sheet>,
  atFirst: () => Sheet | undefined,
) {
  const can = useCapabilities()
  const [opened, setOpened] = useState(atFirst)
  const right = opened && rights[opened]
  return [right && !can[right] ? undefined : opened, setOpened] as const
}
