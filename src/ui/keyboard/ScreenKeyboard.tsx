import { useEffect } from 'react'

import { leaveScope, returnToScope } from '@/ui/flow/entries'
import { useFlowScope } from '@/ui/flow/FlowScope'
import { usePageNavigation } from '@/ui/page/pageNavigation'

/** Keeps the keyboard from the fields of a page while another page is in front. Draws nothing. */
export function ScreenKeyboard() {
  const scope = useFlowScope()
  const navigation = usePageNavigation()

  useEffect(() => {
    if (!scope || !navigation) return
    const stopBlur = navigation.addListener('blur', () => leaveScope(scope))
    const stopFocus = navigation.addListener('focus', () => returnToScope(scope))
    return () => {
      stopBlur()
      stopFocus()
    }
  }, [scope, navigation])

  return null
}
