import { router } from 'expo-router'

import { messageOf } from '@/core/values/refusal'
import { showAlert } from '@/platform/device/alerts'
import { useDemo } from '@/store/demo/demoMode'
import { markPersonalSpace } from '@/store/live/personalSpace'
import { openNewBusiness } from '@/store/session/ownBusinesses'
import { useSession } from '@/store/session/session'
import { chooseShop } from '@/store/session/switching'
import { useShops } from '@/store/views/shops'
import { createPersonalSpace, personalSpaceError } from '@/store/webService/businesses'
import { useStaffOnly } from '@/store/webService/useStaffOnly'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { refusalText } from '@/ui/notices/refusals'

/** The way into the user's personal space, which is created when he first asks for it. */
export function useOpenPersonal() {
  const { user } = useSession()
  const { shops, personalShop, activeShopUid } = useShops()
  const staffOnly = useStaffOnly()
  const isDemo = useDemo()
  const { isBusy, run } = useOneAtATime()

  const create = async () => {
    const { shop, name } = await createPersonalSpace({ platform: 'android' })
    // Its own lists must be the first that are listened to, and its settings come later.
    markPersonalSpace(shop)
    openNewBusiness(shop, name)
  }

  /** `after` runs once the space is chosen: a sheet closes itself with it. */
  const open = (after?: () => void) =>
    run(async () => {
      try {
        if (!personalShop) await create()
        else if (personalShop !== activeShopUid)
          chooseShop(personalShop, shops.find(({ uid }) => uid === personalShop)?.name)
      } catch (failure) {
        const message = refusalText(failure, personalSpaceError(messageOf(failure)))
        return showAlert({ title: 'تعذّر فتح «محفظتي»', message })
      }
      after?.()
      router.dismissTo('/home')
    })

  return {
    open,
    busy: isBusy,
    has: personalShop !== undefined,
    can: Boolean(user) && !staffOnly && !isDemo,
  }
}
