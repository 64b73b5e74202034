/** Whether the create fan is open, and what it holds. */
import { usePathname } from 'expo-router'
import { createContext, type PropsWithChildren, use, useEffect, useMemo, useState } from 'react'
import { BackHandler, Platform } from 'react-native'

import { overlayOpened } from '@/ui/sheets/overlays'
import type { FanAction } from './fanActions'

type Fan = {
  readonly open: boolean
  readonly setFan: (open: boolean) => void
  readonly actions: readonly FanAction[]
}

const FanContext = createContext<Fan | undefined>(undefined)

export function useFan(): Fan {
  const fan = use(FanContext)
  if (!fan) throw new Error('useFan outside FanProvider')
  return fan
}

export function FanProvider({ actions, children }: PropsWithChildren<Pick<Fan, 'actions'>>) {
  const path = usePathname()
  const [openedOn, setOpenedOn] = useState<string>()
  const open = openedOn === path
  // Forgotten too, or it would stand open again on the way back.
  if (openedOn !== undefined && !open) setOpenedOn(undefined)

  useEffect(() => (open ? overlayOpened() : undefined), [open])
  useEffect(() => (open ? onBackKey(() => setOpenedOn(undefined)) : undefined), [open])

  const fan = useMemo<Fan>(
    () => ({ open, actions, setFan: (opens) => setOpenedOn(opens ? path : undefined) }),
    [open, actions, path],
  )
  return <FanContext value={fan}>{children}</FanContext>
}

/** Escape in a browser, the back button on Android. Returns the function that stops it. */
function onBackKey(listener: () => void): () => void {
  if (Platform.OS === 'web') {
    const onKey = ({ key }: KeyboardEvent) => key === 'Escape' && listener()
    document.addEventListener('keyup', onKey)
    return () => document.removeEventListener('keyup', onKey)
  }
  const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
    listener()
    return true
  })
  return () => subscription.remove()
}
