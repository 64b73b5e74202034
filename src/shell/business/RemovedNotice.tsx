import { useEffect, useRef } from 'react'

import { showAlert } from '@/platform/device/alerts'
import { clearRemovedFrom } from '@/store/session/switching'
import { useShopState } from '@/store/state/shopState'
import { useStaffOnly } from '@/store/webService/useStaffOnly'

/** Tells a user that he was taken off a team. The store has already moved him to his own business. */
export function RemovedNotice() {
  const { removedFrom } = useShopState()
  const hasOwnBook = !useStaffOnly()
  const isOpen = useRef(false)

  useEffect(() => {
    if (removedFrom === undefined || isOpen.current) return
    isOpen.current = true
    const close = () => {
      clearRemovedFrom()
      isOpen.current = false
    }
    showAlert({
      title: 'لم تعد في هذا النشاط',
      message: `انتهت صلاحيتك في «${removedFrom}». ما سجّلته هناك يبقى في دفتره${hasOwnBook ? '، وأنت الآن في نشاطك الخاص' : ''}.`,
      buttons: [{ text: 'حسنًا', onPress: close }],
      onDismiss: close,
    })
  }, [removedFrom, hasOwnBook])

  return null
}
