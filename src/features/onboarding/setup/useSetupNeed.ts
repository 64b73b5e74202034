import { isPersonal } from '@/core/trade/businessTypes'
import { useOwnBusiness } from '@/features/onboarding/useOwnBusiness'
import { useData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { needsOnboarding } from './answers'

/** Whether the open business has yet to pass its first setup, with this user. */
export function useSetupNeed(): 'unknown' | 'due' | 'none' {
  const isOwn = useOwnBusiness()
  const { manageSettings } = useCapabilities()
  const isDue = useData(
    ({ settings }) =>
      settings && needsOnboarding(settings, manageSettings && !isPersonal(settings), isOwn === true),
  )
  if (isOwn === undefined) return 'unknown'
  return isDue ? 'due' : 'none'
}
