import { useState } from 'react'

import { toggled } from '@/core/records/lists'
import { haptic } from '@/ui/motion/haptic'

const NO_KEYS: ReadonlySet<string> = new Set()

/** Which rows are ticked, kept as "all" or "none" and the exceptions: it holds before the rows have loaded. */
export function useRowChoice(startsWithAll: boolean) {
  const [{ isAll, except }, setChoice] = useState({ isAll: startsWithAll, except: NO_KEYS })

  function toggle(key: string) {
    haptic.select()
    setChoice((was) => ({ ...was, except: toggled(was.except, key) }))
  }

  return {
    has: (key: string) => isAll !== except.has(key),
    toggle,
    setAll: (isOn: boolean) => setChoice({ isAll: isOn, except: NO_KEYS }),
  }
}
