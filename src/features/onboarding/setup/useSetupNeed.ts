import { isPersonal } from '@/core/trade/businessTypes'
import { useOwnBusiness } from '@/features/onboarding/useOwnBusiness'
import { useData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { needsOnboarding } from './answers'

/** Whether the open business has yet to pass its first setup, with this user. "past" is one that he could have set up. */
export function useSetupNeed(): 'unknown' | 'due' | 'past' | 'none' {
  const isOwn = useOwnBusiness()
  const { manageSettings } = useCapabilities()
  const need = useData(({ settings }) => {
    if (!settings || !isOwn || !manageSettings || isPersonal(settings)) return 'none'
    return needsOnboarding(settings, true, true) ? 'due' : 'past'
  })
  return isOwn === undefined ? 'unknown' : need
}
