import { useState } from 'react'

import type { RecordId } from '@/core/records/record'
import type { SalesRoute } from '@/core/wholesale/reps'
import { useRoutes } from '@/store/views/wholesale'
import { StatePage } from '@/ui/page/StatePage'
import { useGrace } from '@/ui/page/useGrace'
import { EditRoute } from './EditRoute'
import { NewRoute } from './NewRoute'

const GONE = {
  icon: 'flag',
  title: 'هذا الخط غير موجود',
  body: 'ربما حُذف. ارجع إلى «خطوط التوزيع».',
} as const

/** The id "new" makes one. */
export function RouteEditor({ id }: { id: RecordId }) {
  return id === 'new' ? <NewRoute /> : <StoredRoute id={id} />
}

function StoredRoute({ id }: { id: RecordId }) {
  const routes = useRoutes()
  const mayStillCome = useGrace()
  // Until the page is left, a route that is deleted on it stays in view.
  const [leaving, setLeaving] = useState<SalesRoute>()
  const route = routes?.find((row) => row.id === id) ?? leaving
  if (route) return <EditRoute route={route} onDelete={setLeaving} />
  return <StatePage title="خط التوزيع" empty={routes && !mayStillCome ? GONE : undefined} />
}
