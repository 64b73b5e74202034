import { useMemo, useReducer } from 'react'

import { readListKey, writeKey } from '@/store/base/deviceKeys'
import { useShopState } from '@/store/state/shopState'

type PutOff = {
  /** What was on the card when it was last put off. */
  readonly seen: readonly string[]
  readonly putOff: (keys: readonly string[]) => void
}

const isText = (value: unknown) => typeof value === 'string'

/** A card that was put off stays away on this device, for the open business, until it has something new to say. */
export function usePutOff(card: string): PutOff {
  const storageKey = `sabrel.${card}.seen.${useShopState().activeShopUid ?? ''}`
  const [timesPutOff, countPutOff] = useReducer((times: number) => times + 1, 0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the count tells that the stored list has changed
  return useMemo(
    () => ({
      seen: readListKey(storageKey)?.filter(isText) ?? [],
      putOff(keys) {
        writeKey(storageKey, JSON.stringify(keys))
        countPutOff()
      },
    }),
    [storageKey, timesPutOff],
  )
}
