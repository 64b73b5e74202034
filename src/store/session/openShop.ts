import { DEMO_UID, useDemo } from '@/store/demo/demoMode'
import { useShopState } from '@/store/state/shopState'
import { useSession } from './session'

/** The business that is open. Until one was chosen it is the user's own first, which bears his id. */
export function useOpenShop(): string | undefined {
  const own = useSession().user?.uid
  const { activeShopUid } = useShopState()
  return useDemo() ? DEMO_UID : (activeShopUid ?? own)
}
