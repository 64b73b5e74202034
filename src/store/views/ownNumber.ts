/** The business's own WhatsApp number as every member may see it: live, from what the service keeps in the database. */
import { useEffect, useMemo, useState } from 'react'

import { linkedNumberOf, type WaLinkedNumber } from '@/core/messaging/ownNumber/ownNumber'
import { onSnapshot } from '@/platform/database/database'
import { useDemo } from '@/store/demo/demoMode'
import { useOpenShop } from '@/store/session/openShop'
import { demoOwnNumber } from '@/store/webService/ownNumber'
import { refAt } from '@/store/writes/paths'

type Heard = { readonly shop: string; readonly number: WaLinkedNumber | null | undefined }

/** Absent until it is known, and when it cannot be read. */
function useLinkedNumber(enabled: boolean): WaLinkedNumber | null | undefined {
  const shop = useOpenShop()
  const isDemo = useDemo()
  const [heard, setHeard] = useState<Heard>()
  const inDemo = useMemo(() => (isDemo ? linkedNumberOf(demoOwnNumber()) : undefined), [isDemo])

  useEffect(() => {
    if (!enabled || !shop || isDemo) return
    return onSnapshot(
      refAt('waNumbers', shop),
      // Without a line, a number that this device has not read yet looks like none.
      { includeMetadataChanges: true },
      (snapshot) => {
        const isUnknown = !snapshot.exists() && snapshot.metadata.fromCache
        setHeard({ shop, number: isUnknown ? undefined : linkedNumberOf(snapshot.data()) })
      },
      () => setHeard({ shop, number: undefined }),
    )
  }, [enabled, shop, isDemo])

  if (!enabled) return undefined
  if (isDemo) return inDemo
  return heard && heard.shop === shop ? heard.number : undefined
}

/** Null without a linked number, and until one is known. */
export function useWaOwnNumber(): WaLinkedNumber | null {
  return useLinkedNumber(true) ?? null
}

/** Absent until it is known. Nothing is read unless it is enabled. */
export function useWaOwnLinked(enabled: boolean): boolean | undefined {
  const number = useLinkedNumber(enabled)
  return number === undefined ? undefined : number !== null
}
