import { Redirect } from 'expo-router'
import { useState } from 'react'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { useWalletNudge } from '@/features/personal/intro/useWalletNudge'
import { Loading } from '@/ui/page/Loading'
import { Screen } from '@/ui/page/Screen'
import { SetupSteps } from './SetupSteps'
import { useSetupNeed } from './useSetupNeed'

/**
 * The first setup of a business. Saving it ends the need for it, and that leads on. Where another device has put it off
 * meanwhile, whoever has begun to answer may still finish.
 */
export function Setup() {
  const need = useSetupNeed()
  const { top } = useSafeAreaInsets()
  const [wasDue, setDue] = useState(false)
  const [isAnswering, setAnswering] = useState(false)
  if (need === 'due' && !wasDue) setDue(true)

  const isOpen = need === 'due' || (need === 'past' && isAnswering)
  if (isOpen || need === 'unknown') {
    return (
      <Screen style={{ paddingTop: top }}>
        {isOpen ? <SetupSteps onAnswering={setAnswering} /> : <Loading />}
      </Screen>
    )
  }
  // Whoever has nothing to set up here came by a link.
  return wasDue ? <AfterSetup /> : <Redirect href="/home" />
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
