/*
 * Draws the wallet's introduction, which counts as part of setup only for `after=setup`.
 */
import { useLocalSearchParams } from 'expo-router'

import { WalletIntro } from '@/features/personal/intro/WalletIntro'

export default function WalletIntroRoute() {
  const { after } = useLocalSearchParams<{ after?: string }>()
  return <WalletIntro isSetup={after === 'setup'} />
}
