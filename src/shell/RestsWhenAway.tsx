import type { PropsWithChildren } from 'react'

import { createCell } from '@/store/base/cell'
import { OnScreenContext } from '@/store/views/view'
import { useIsReplacingBooks } from '@/store/writes/replacingBooks'
import { usePageFocusSource } from '@/ui/page/pageNavigation'

const AWAY = createCell(false)

/**
 * Stands around each page. One that stays mounted behind another works nothing out until it returns, and none does
 * while thousands of records take the place of others.
 */
export function RestsWhenAway({ children }: PropsWithChildren) {
  const focus = usePageFocusSource()
  return <OnScreenContext value={useIsReplacingBooks() ? AWAY : focus}>{children}</OnScreenContext>
}
