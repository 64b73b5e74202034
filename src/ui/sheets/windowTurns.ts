/**
 * Windows take turns. An iPhone refuses a new one while another is on its way out, and then shows nothing:
 * a menu closes, and the sheet that was chosen in it never comes.
 */
import { useEffect, useState } from 'react'
import { Platform } from 'react-native'

import { createCell } from '@/store/base/cell'

const leaving = createCell<ReadonlySet<symbol>>(new Set())

const takesTurns = () => Platform.OS === 'ios'

/** No system takes longer over a window. One that is no longer drawn never tells that it has gone. */
const LONGEST_EXIT_MS = 600

/** A window is on its way out until the returned function is called, or until it must long have gone. */
export function windowLeaves(): () => void {
  if (!takesTurns()) return () => {}
  const window = Symbol()
  leaving.set(new Set([...leaving.get(), window]))
  const end = () => {
    clearTimeout(timer)
    leaving.set(new Set([...leaving.get()].filter((other) => other !== window)))
  }
  const timer = setTimeout(end, LONGEST_EXIT_MS)
  return end
}

/** Whether a window that is wanted may stand. Once it stands it stays, whatever else leaves. */
export function useTurn(isWanted: boolean): boolean {
  const [hasTurn, setTurn] = useState(false)

  // Those that leave in the same moment have said so by the time that this runs.
  useEffect(() => {
    if (!isWanted) return
    const take = () => leaving.get().size === 0 && setTurn(true)
    const stop = leaving.subscribe(take)
    take()
    return () => {
      stop()
      setTurn(false)
    }
  }, [isWanted])

  return isWanted && (hasTurn || !takesTurns())
}
