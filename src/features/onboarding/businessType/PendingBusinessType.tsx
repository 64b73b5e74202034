import { useEffect } from 'react'

import { saveSettings } from '@/books/frame/settings'
import { useOwnBusiness } from '@/features/onboarding/useOwnBusiness'
import { useSetting } from '@/store/views/settings'
import { takeHeldBusinessType } from './heldType'

/** Gives the trade that was chosen before signing in to the user's own business, unless it has one. Draws nothing. */
export function PendingBusinessType() {
  const isOwn = useOwnBusiness()
  const hasType = Boolean(useSetting('businessType'))

  useEffect(() => {
    if (!isOwn) return
    const businessType = takeHeldBusinessType()
    // Where this fails, the card on his home asks him again.
    if (businessType && !hasType) saveSettings({ businessType }).catch(() => undefined)
  }, [isOwn, hasType])

  return null
}
