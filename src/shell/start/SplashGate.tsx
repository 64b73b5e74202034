import { useEffect } from 'react'

import { hideSplash } from '@/platform/device/splash'
import { useSession } from '@/store/session/session'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'

/** With no line and no copy on the device, the books never come. */
const SPLASH_AT_MOST_MS = 2_500

const holdsFirstScreen = ({ settings, customers, invoices, payments, latest }: StoreSnapshot) =>
  Boolean(settings && (latest || (customers && invoices && payments)))

/** Hides the splash once the first screen can show real figures. Draws nothing. */
export function SplashGate() {
  const { status } = useSession()
  const hasBooks = useData(holdsFirstScreen)
  const isReady = status === 'anon' || (status === 'authed' && hasBooks)

  useEffect(() => {
    const timer = setTimeout(hideSplash, SPLASH_AT_MOST_MS)
    return () => clearTimeout(timer)
  }, [])

  useEffect(() => {
    if (!isReady) return
    const frame = requestAnimationFrame(hideSplash)
    return () => cancelAnimationFrame(frame)
  }, [isReady])

  return null
}
