import { useState } from 'react'

import { readFlagKey, writeFlagKey } from '@/store/base/deviceKeys'
import { useCapabilities } from '@/store/team/capabilities'
import { useWaOwnLinked } from '@/store/views/ownNumber'
import { useInPersonalSpace } from '@/store/views/personal'
import { useWhatsAppAuto } from '@/store/webService/whatsapp'

const SEEN_KEY = 'waLink.nudge.seen'

/** The card of the home that invites to link a number, until the business has one or it was waved away on this device. */
export function useWaLinkNudge(): { readonly show: boolean; readonly dismiss: () => void } {
  const { manageSettings } = useCapabilities()
  const { canSend } = useWhatsAppAuto()
  // The personal space has no customers to write to.
  const isBusiness = !useInPersonalSpace()
  const isAsked = manageSettings && canSend && isBusiness
  const [isSeen, setSeen] = useState(() => readFlagKey(SEEN_KEY))
  const isLinked = useWaOwnLinked(isAsked && !isSeen)
  const dismiss = () => {
    writeFlagKey(SEEN_KEY)
    setSeen(true)
  }
  return { show: isAsked && isLinked === false && !isSeen, dismiss }
}
