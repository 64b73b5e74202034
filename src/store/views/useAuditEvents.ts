/** The audit trail of the open business. It is no part of the snapshot: it is read only while somebody looks at it. */
import { useEffect, useMemo, useState } from 'react'

import type { AuditEvent } from '@/core/activity/auditEvent'
import { NO_ROWS } from '@/core/records/lists'
import { withRosterAuthor } from '@/core/team/rosterAuthor'
import { type IsoTime, isoTime } from '@/core/values/days'
import { collection, getDb, limit, onSnapshot, orderBy, query } from '@/platform/database/database'
import type { QueryDocumentSnapshot } from '@/platform/database/types'
import { useDemo } from '@/store/demo/demoMode'
import { useOpenShop } from '@/store/session/openShop'
import { useRoster } from '@/store/team/useRoster'

/** `at` is absent until the event has reached the server. */
export type LoggedEvent = Omit<AuditEvent, 'at'> & { readonly at?: IsoTime }

type Answer = { readonly shop: string; readonly events: readonly LoggedEvent[] }

const MOST_EVENTS = 300

function eventOf(document: QueryDocumentSnapshot): LoggedEvent {
  const { at, ...fields } = document.data() as AuditEvent
  const event = { ...fields, id: document.id }
  return at ? { ...event, at: isoTime(at.toMillis()) } : event
}

/** The newest first. A query that fails reads as an empty log. */
export function useAuditEvents(enabled: boolean, most = MOST_EVENTS): readonly LoggedEvent[] | undefined {
  const shop = useOpenShop()
  const isDemo = useDemo()
  const [answer, setAnswer] = useState<Answer>()
  const roster = useRoster(enabled ? shop : undefined)
  const events = useMemo(
    () => answer?.events.map((event) => withRosterAuthor(event, roster ?? NO_ROWS)),
    [answer, roster],
  )

  useEffect(() => {
    if (!enabled || !shop || isDemo) return
    return onSnapshot(
      query(collection(getDb(), 'audit', shop, 'events'), orderBy('at', 'desc'), limit(most)),
      ({ docs }) => setAnswer({ shop, events: docs.map(eventOf) }),
      () => setAnswer({ shop, events: NO_ROWS }),
    )
  }, [enabled, shop, isDemo, most])

  if (!enabled) return undefined
  if (isDemo) return NO_ROWS
  // After a switch, the events of the business that was left must not stand in for the new one's.
  return answer?.shop === shop ? events : undefined
}
