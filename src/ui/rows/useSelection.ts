import { useMemo, useState } from 'react'
import { toggled } from '@/core/records/lists'
import { haptic } from '@/ui/motion/haptic'
import { useBackKey } from '@/ui/page/useBackKey'

export type SelectionState = {
  readonly ids: ReadonlySet<string>
  /** Something is selected, or the screen asked for the mode. */
  readonly active: boolean
  readonly has: (id: string) => boolean
  readonly start: (id: string) => void
  /** Turns the mode on with nothing selected. Then only `clear` ends it. */
  readonly enter: () => void
  readonly toggle: (id: string) => void
  readonly setAll: (ids: Iterable<string>) => void
  readonly clear: () => void
  /** A tap on a row: ticks it while the mode is on, and otherwise does the usual. */
  readonly press: (id: string, otherwise: () => void) => void
}

const NOTHING: ReadonlySet<string> = new Set()

/** The records that the user has ticked in a list. The value changes whenever a row must be drawn anew. */
export function useSelection(): SelectionState {
  const [ids, setIds] = useState(NOTHING)
  const [isEntered, setEntered] = useState(false)
  const active = isEntered || ids.size > 0

  const selection = useMemo<SelectionState>(() => {
    const toggle = (id: string) => {
      haptic.select()
      setIds((were) => toggled(were, id))
    }
    return {
      ids,
      active,
      toggle,
      has: (id) => ids.has(id),
      start(id) {
        haptic.tick()
        setIds((were) => new Set(were).add(id))
      },
      enter() {
        haptic.select()
        setEntered(true)
      },
      setAll: (all) => setIds(new Set(all)),
      clear() {
        setIds(NOTHING)
        setEntered(false)
      },
      press: (id, otherwise) => (active ? toggle(id) : otherwise()),
    }
  }, [ids, active])

  useBackKey(active ? selection.clear : undefined)

  return selection
}
