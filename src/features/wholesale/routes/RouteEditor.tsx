/*
 * Chooses between the blank form and the editor of a stored route by the id alone, and covers the
 * time before that route is found.
 */
import type { RecordId } from '@/core/records/record'
import { useRoutes } from '@/store/views/wholesale'
import { StatePage } from '@/ui/page/StatePage'
import { useGrace } from '@/ui/page/useGrace'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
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
  // Undefined while the routes are still loading, null once they are there without this id. Only
  // null, after the grace has passed, shows `GONE`.
  const route = useUntilLeft(id, routes && (routes.find((row) => row.id === id) ?? null))
  const mayStillCome = useGrace()
  if (route) return <EditRoute route={route} />
  return <StatePage title="خط التوزيع" empty={route === null && !mayStillCome ? GONE : undefined} />
}
