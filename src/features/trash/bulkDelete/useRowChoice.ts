import { useState } from 'react'

import { toggled } from '@/core/records/lists'
import { haptic } from '@/ui/motion/haptic'

const NO_KEYS: ReadonlySet<string> = new Set()

/** Which rows are ticked, kept as "all" or "none" and the exceptions. `startsWithAll` counts until the first tap. */
export function useRowChoice(startsWithAll: boolean) {
  const [choice, setChoice] = useState<{ isAll: boolean; except: ReadonlySet<string> }>()
  const { isAll, except } = choice ?? { isAll: startsWithAll, except: NO_KEYS }

  function toggle(key: string) {
    haptic.select()
    setChoice({ isAll, except: toggled(except, key) })
  }

  return {
    has: (key: string) => isAll !== except.has(key),
    toggle,
    setAll: (isOn: boolean) => setChoice({ isAll: isOn, except: NO_KEYS }),
  }
}
