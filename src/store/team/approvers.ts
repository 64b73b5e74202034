/** Who has a PIN to approve with. The service keeps this list; a phone only reads it. */
import { useEffect, useState } from 'react'

import { NO_ROWS } from '@/core/records/lists'
import { onSnapshot } from '@/platform/database/database'
import type { DocumentData } from '@/platform/database/types'
import { answerWithin } from '@/platform/device/answerWithin'
import { useDemo } from '@/store/demo/demoMode'
import { readDoc, readKeptDoc } from '@/store/live/reads'
import { useOpenShop } from '@/store/session/openShop'
import { refAt, requireShopUid } from '@/store/writes/paths'

export type Approver = { readonly uid: string; readonly name: string; readonly role: string }

type Answer = { readonly shop: string; readonly approvers: readonly Approver[] }

/** The sales of a whole queue may stand behind the one that asks. */
const ANSWERED_WITHIN_MS = 1_500

/** Absent when neither the server nor this phone's copy can tell. */
export async function hasAnyApprover(): Promise<boolean | undefined> {
  const ref = refAt('approvers', requireShopUid())
  const approvers = (await answerWithin(ANSWERED_WITHIN_MS, readDoc(ref))) ?? (await readKeptDoc(ref))
  return approvers && approversIn(approvers.data()).length > 0
}

/** Live. Empty until it has loaded, and when it cannot be read: nobody is kept from selling by a list. */
export function useApprovers(): readonly Approver[] {
  const shop = useOpenShop()
  const isDemo = useDemo()
  const [answer, setAnswer] = useState<Answer>()

  useEffect(() => {
    if (!shop || isDemo) return
    return onSnapshot(
      refAt('approvers', shop),
      (snapshot) => setAnswer({ shop, approvers: approversIn(snapshot.data()) }),
      () => setAnswer({ shop, approvers: NO_ROWS }),
    )
  }, [shop, isDemo])

  // After a switch, the managers of the business that was left must not stand in for the new one's.
  return answer && answer.shop === shop && !isDemo ? answer.approvers : NO_ROWS
}

function approversIn(data: DocumentData | undefined): readonly Approver[] {
  const people = (data?.people ?? {}) as Record<string, Partial<Approver>>
  return Object.entries(people).map(([uid, { name = '', role = '' }]) => ({ uid, name, role }))
}
