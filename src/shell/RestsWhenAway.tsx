import type { PropsWithChildren } from 'react'

import { OnScreenContext } from '@/store/views/view'
import { usePageFocusSource } from '@/ui/page/pageNavigation'

/** Stands around each page. One that stays mounted behind another works nothing out until it returns. */
export function RestsWhenAway({ children }: PropsWithChildren) {
  return <OnScreenContext value={usePageFocusSource()}>{children}</OnScreenContext>
}
