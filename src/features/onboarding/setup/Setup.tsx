import { Redirect } from 'expo-router'
import { useState } from 'react'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { useWalletNudge } from '@/features/personal/intro/useWalletNudge'
import { Loading } from '@/ui/page/Loading'
import { Screen } from '@/ui/page/Screen'
import { SetupSteps } from './SetupSteps'
import { useSetupNeed } from './useSetupNeed'

/** The first setup of a business. Saving it ends the need for it, and that leads on. */
export function Setup() {
  const need = useSetupNeed()
  const { top } = useSafeAreaInsets()
  const [hasBegun, setBegun] = useState(false)
  if (need === 'due' && !hasBegun) setBegun(true)

  // Whoever has nothing to set up here came by a link.
  if (need === 'none') return hasBegun ? <AfterSetup /> : <Redirect href="/home" />
  return <Screen style={{ paddingTop: top }}>{need === 'due' ? <SetupSteps /> : <Loading />}</Screen>
}

/** Home; once, past the introduction to the owner's personal space. */
function AfterSetup() {
  const { show } = useWalletNudge()
  // What the introduction answers must not send him on a second time.
  const [isIntroduced] = useState(show)
  return (
    <Redirect href={isIntroduced ? { pathname: '/wallet-intro', params: { after: 'setup' } } : '/home'} />
  )
}
