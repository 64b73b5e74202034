import { Redirect } from 'expo-router'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { Loading } from '@/ui/page/Loading'
import { Screen } from '@/ui/page/Screen'
import { SetupSteps } from './SetupSteps'
import { useSetupNeed } from './useSetupNeed'

/** The first setup of a business. Saving it ends the need for it, and that leads home. */
export function Setup() {
  const need = useSetupNeed()
  const { top } = useSafeAreaInsets()
  if (need === 'none') return <Redirect href="/home" />
  return <Screen style={{ paddingTop: top }}>{need === 'due' ? <SetupSteps /> : <Loading />}</Screen>
}
