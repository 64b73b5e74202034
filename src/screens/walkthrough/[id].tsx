/*
 * Opens a walkthrough, passing on an undefined id if the address has none.
 */
import { useLocalSearchParams } from 'expo-router'

import { WalkthroughScreen } from '@/features/onboarding/walkthroughs/WalkthroughScreen'

export default function WalkthroughRoute() {
  const { id } = useLocalSearchParams<{ id?: string }>()
  return <WalkthroughScreen id={id} />
}
