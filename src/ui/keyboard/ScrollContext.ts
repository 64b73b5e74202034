import { createContext } from 'react'

import type { Box } from '@/ui/flow/readingOrder'

/** What a `FormScroll` offers the controls inside it. Places are window coordinates. */
export type FormScrollController = {
  /** All zeros while the scroll view is not drawn. */
  readonly viewport: () => Promise<Box>
  readonly footerTop: () => number | undefined
  readonly offset: () => number
  readonly scrollTo: (y: number) => void
  /** While held the form does not scroll: for a control that follows a finger itself. */
  readonly hold: (isHeld: boolean) => void
}

export const ScrollContext = createContext<FormScrollController | undefined>(undefined)
