/** The rounds that the reps drive, and the way to a new one. */
import { router } from 'expo-router'

import { daysWords, type SalesRoute } from '@/core/wholesale/reps'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { RepsGate } from '@/features/wholesale/RepsGate'
import { useRoutes } from '@/store/views/wholesale'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Group } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { NO_REP } from './repOptions'

/**
 * Shared by the gate, the loading page and the list, so the heading stays the same from one to the
 * next.
 */
const TITLE = 'خطوط التوزيع'
const SUBTITLE = 'أيام الزيارة، والمندوب، وترتيب الزبائن'
const NEW = 'خط جديد'

const openRoute = (id: string) => router.push({ pathname: '/routes/[id]', params: { id } })
/**
 * Takes the same path as a stored route: `RouteEditor` answers the id "new" with the blank form.
 */
const openNew = () => openRoute('new')

/**
 * The list is a component of its own, so its hooks run only once `RepsGate` renders it.
 */
export function Routes() {
  return (
    <RepsGate title={TITLE} subtitle={SUBTITLE} off={TITLE}>
      <RouteList />
    </RepsGate>
  )
}

/**
 * The button in the header, the empty state and the last row all lead to `openNew`. The anchor
 * "routes.list" wraps the first row alone, so it is absent while there are no routes. That row
 * also goes without `divided`, having no row above it.
 */
function RouteList() {
  const { c } = useTheme()
  const routes = useRoutes()
  // Missing routes mean "not loaded yet", an empty list means "none". Without this line the length
  // check below would throw during loading.
  if (!routes) return <StatePage title={TITLE} subtitle={SUBTITLE} />
  return (
    <Screen>
      <PageHeader
        back
        title={TITLE}
        subtitle={SUBTITLE}
        action={
          <TourAnchor id="routes.new">
            <IconButton label={NEW} onPress={openNew}>
              <LineIcon name="plus" size={20} color={c.inkSoft} />
            </IconButton>
          </TourAnchor>
        }
      />
      <ColumnScroll underHeader>
        {routes.length === 0 ? (
          <EmptyState
            icon="flag"
            title="لا توجد خطوط بعد"
            body="أنشئ خطًا لكل يوم زيارة، مثل «خط الثلاثاء»."
            action={NEW}
            onAction={openNew}
          />
        ) : (
          <Group>
            {routes.map((route, place) =>
              place === 0 ? (
                <TourAnchor key={route.id} id="routes.list">
                  <RouteRow route={route} />
                </TourAnchor>
              ) : (
                <RouteRow key={route.id} route={route} divided />
              ),
            )}
            <Row label={NEW} icon="pen-new-square" divided onPress={openNew} />
          </Group>
        )}
      </ColumnScroll>
      <ModuleTour id="routes" />
    </Screen>
  )
}

/**
 * The hint joins days, rep and customer count. A route without a rep's name and with 12 customer
 * ids reads: its days, then the label of `NO_REP`, then 12. `||` rather than `??` lets an empty
 * name fall back to that label too.
 */
function RouteRow({ route, divided }: { route: SalesRoute; divided?: boolean }) {
  const { id, name, days, repName, customerIds } = route
  const hint = [daysWords(days), repName || NO_REP.label, `الزبائن: ${customerIds.length}`].join(' · ')
  return <Row label={name} hint={hint} divided={divided} onPress={() => openRoute(id)} />
}
