import { useMemo, useReducer } from 'react'

import { type DueNudgeState, dueNudge } from '@/core/expenses/dueNudge'
import { readListKey, writeKey } from '@/store/base/deviceKeys'
import { useShopState } from '@/store/state/shopState'
import { useCapabilities } from '@/store/team/capabilities'
import { useDueExpenses } from '@/store/views/schedules'

export type DueNudge = Pick<DueNudgeState, 'names' | 'total'> & { readonly later: () => void }

const isText = (value: unknown) => typeof value === 'string'

/** The recurring expenses that are due. Put off, they stay quiet on this device until another one falls due. */
export function useDueNudge(): DueNudge | undefined {
  const { manageExpenses } = useCapabilities()
  const due = useDueExpenses()
  const seenKey = `sabrel.dueNudge.seen.${useShopState().activeShopUid ?? ''}`
  const [timesPutOff, countPutOff] = useReducer((times: number) => times + 1, 0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the count tells that the stored list has changed
  return useMemo(() => {
    if (!manageExpenses || !due?.length) return undefined
    const { show, keys, names, total } = dueNudge(due, readListKey(seenKey)?.filter(isText))
    const later = () => {
      writeKey(seenKey, JSON.stringify(keys))
      countPutOff()
    }
    return show ? { names, total, later } : undefined
  }, [manageExpenses, due, seenKey, timesPutOff])
}
