import { useState } from 'react'

import { markIntroSeen, wasIntroSeen } from './introSeen'
import { useOpenPersonal } from './useOpenPersonal'

/** The card of the business's home that invites to the personal space, until the owner has one or waves it away. */
export function useWalletNudge(): { readonly show: boolean; readonly dismiss: () => void } {
  const { can, has } = useOpenPersonal()
  const [isDismissed, setDismissed] = useState(wasIntroSeen)
  const dismiss = () => {
    markIntroSeen()
    setDismissed(true)
  }
  return { show: can && !has && !isDismissed, dismiss }
}
