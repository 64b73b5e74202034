/** A pre-printed pad that is switched on without its scan is not ready for printing. This switches it off. */
import { useEffect } from 'react'

import { saveSettings } from '@/books/frame/settings'
import { unreadyPadsPatch } from '@/core/settings/pads'
import type { BusinessSettings } from '@/core/settings/settings'
import { isoTime } from '@/core/values/days'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { shopUid } from '@/store/writes/paths'

/** By business and pads. A repair that the database refuses brings the pad back, and must not be sent for ever. */
const sent = new Set<string>()

function repairPads(settings: BusinessSettings): void {
  const patch = unreadyPadsPatch(settings, isoTime())
  if (!patch) return
  const key = `${shopUid() ?? ''}:${Object.keys(patch.stationery).join(',')}`
  if (sent.has(key)) return
  sent.add(key)
  saveSettings(patch).catch(() => sent.delete(key))
}

const settingsOf = ({ settings }: StoreSnapshot) => settings

export function usePadRepair(): void {
  const settings = useData(settingsOf)
  const { manageSettings } = useCapabilities()
  useEffect(() => {
    if (settings && manageSettings) repairPads(settings)
  }, [settings, manageSettings])
}
