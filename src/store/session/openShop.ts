import { useShopState } from '@/store/state/shopState'
import { useSession } from './session'

/** The business that is open. Until one was chosen it is the user's own first, which bears his id. */
export function useOpenShop(): string | undefined {
  const own = useSession().user?.uid
  return useShopState().activeShopUid ?? own
}
