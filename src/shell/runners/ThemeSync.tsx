import { useEffect } from 'react'

import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { seedThemeMode } from '@/ui/theme/themeMode'
import { usePadRepair } from './padRepair'

const themeModeOf = ({ settings }: StoreSnapshot) => settings?.theme.mode

/** Gives the business's light or dark to a phone that has not chosen its own. Draws nothing. */
export function ThemeSync() {
  const mode = useData(themeModeOf)
  useEffect(() => {
    if (mode) seedThemeMode(mode)
  }, [mode])
  usePadRepair()
  return null
}
