/** What a landlord owns, what of it is let, who is late with his rent, and which leases run out. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { groupBy, NO_ROWS } from '@/core/records/lists'
import { LEASE_WARN_DAYS, type RentalProperty } from '@/core/rentals/leases'
import type { UnitView } from '@/core/rentals/occupancy'
import { counted, NOUNS } from '@/core/values/counted'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { OccupancyStat } from '@/features/rentals/OccupancyStat'
import { RentalsGate } from '@/features/rentals/RentalsGate'
import { openNewLease, openNewProperty } from '@/features/rentals/rentalPages'
import { useMayManageRentals } from '@/features/rentals/useMayManageRentals'
import {
  type RentalsOverview,
  useLeases,
  useProperties,
  useRentalsOverview,
  useUnits,
} from '@/store/views/rentals'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { LineIcon } from '@/ui/icons/LineIcon'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { PanelStack } from '@/ui/panels/PanelStack'
import { Stat } from '@/ui/panels/Stat'
import { MoreMenu } from '@/ui/rows/menu'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { endingPanel, heldPanel, hiddenPanel, housePanels, latePanel } from './homePanels'

const TITLE = 'العقارات'

/**
 * The book is a component of its own so that its data hooks run when the gate renders its
 * children, and not before.
 */
export function Rentals() {
  return (
    <RentalsGate title={TITLE}>
      <RentalBook />
    </RentalsGate>
  )
}

function RentalBook() {
  const mayManage = useMayManageRentals()
  const properties = useProperties()
  const overview = useRentalsOverview()
  // Either view may not be there yet, and then a page with the bare title stands in. The hooks
  // above come before this return, so their order holds once the data arrives.
  if (!properties || !overview) return <StatePage title={TITLE} />

  // Archived properties are left out of the count in the subtitle. The empty state below asks for
  // `properties` instead: a landlord whose properties are all archived still gets the panels, and
  // through them the way to the hidden ones.
  const live = properties.filter(({ archived }) => !archived)
  const size = [counted(live.length, NOUNS.property), counted(overview.views.length, NOUNS.unit)]
  return (
    <Screen>
      <PageHeader
        title={TITLE}
        subtitle={live.length > 0 ? size.join(' · ') : undefined}
        back
        action={mayManage && <MoreMenu items={[NEW_PROPERTY]} />}
      />
      {properties.length === 0 ? (
        <EmptyState
          icon="key"
          title="لا عقارات بعد"
          body="أضف العقار ووحداته، ثم عقد كل وحدة."
          action={mayManage ? NEW_PROPERTY.label : undefined}
          onAction={openNewProperty}
        />
      ) : (
        <Panels properties={properties} live={live} overview={overview} mayManage={mayManage} />
      )}
      {properties.length > 0 && <ModuleTour id="rentals" />}
    </Screen>
  )
}

/**
 * One entry serves the header menu and the empty state, which borrows its label. It is declared
 * below its user, which works because `RentalBook` reads it at render, after the module has
 * loaded.
 */
const NEW_PROPERTY = {
  key: 'new',
  label: 'عقار جديد',
  icon: 'buildings-2',
  onPress: openNewProperty,
} as const

/**
 * `live` is the part of `properties` that is not archived. Both are passed because the hidden
 * panel is built from the rest.
 */
type PanelsProps = {
  properties: readonly RentalProperty[]
  live: readonly RentalProperty[]
  overview: RentalsOverview
  mayManage: boolean
}

function Panels({ properties, live, overview, mayManage }: PanelsProps) {
  // Lives in this component, so the hidden properties are folded away again whenever the page is
  // mounted anew.
  const [showsHidden, setShowsHidden] = useState(false)
  const { late, ending, held } = overview
  const viewsOf = useViewsByProperty(overview)
  const hidden = properties.filter(({ archived }) => archived)
  // The order here is the order on the page: the houses, then held, late and ending leases, and
  // the hidden properties last. An empty group leaves `false` in its place.
  const panels = [
    ...housePanels(live, viewsOf, mayManage),
    held.length > 0 && heldPanel(held),
    late.length > 0 && latePanel(late),
    ending.length > 0 && endingPanel(ending, mayManage),
    hidden.length > 0 && hiddenPanel(hidden, showsHidden, () => setShowsHidden(!showsHidden)),
  ]
  // Drops the `false` entries of the empty groups, so the stack receives real panels alone.
  return (
    <PanelStack
      panels={panels.filter((panel) => panel !== false)}
      head={<Head overview={overview} mayManage={mayManage} />}
    />
  )
}

/** In the order of the units' names. */
function useViewsByProperty({ views }: RentalsOverview): ReadonlyMap<string, readonly UnitView[]> {
  // The overview's views are indexed by unit so that the list of units can dictate the order.
  const viewOf = new Map(views.map((view) => [view.unit.id, view]))
  // Walks the units and picks the view of each. For units A, B, C and views of C and A, the result
  // is A, C: B has no view and adds no row. A view whose unit is not in the list is dropped as
  // well.
  const inOrder = useUnits()?.flatMap(({ id }) => viewOf.get(id) ?? NO_ROWS)
  // Grouping after the ordering matters, as the units under a property are meant to keep the order
  // made above.
  return groupBy(inOrder, ({ unit }) => unit.propertyId)
}

function Head({ overview, mayManage }: { overview: RentalsOverview; mayManage: boolean }) {
  const { c } = useTheme()
  // An unknown list counts as having leases: undefined gives true, an empty list false, three
  // leases true. The note about missing leases therefore waits until the list is known to be
  // empty.
  const hasLeases = useLeases()?.length !== 0
  const hasUnits = overview.views.length > 0
  // A new lease needs a unit to let, so the button is hidden until one exists, even from a member
  // who may manage. The note is shown regardless of that right. `openNewLease` is wrapped so that
  // the press event is not handed to it as an argument.
  return (
    <View style={styles.head}>
      <Figures overview={overview} />
      {mayManage && hasUnits && (
        <TourAnchor id="rentals.new">
          <Button
            icon={<LineIcon name="plus" stroke={2.6} color={c.accentInk} />}
            onPress={() => openNewLease()}
            style={styles.main}
          >
            عقد إيجار جديد
          </Button>
        </TourAnchor>
      )}
      {hasUnits && !hasLeases && (
        <Muted align="center" style={[styles.note, { borderColor: c.rule }]}>
          لا عقود إيجار بعد.
        </Muted>
      )}
    </View>
  )
}

/**
 * Puts the overview's figures into four tiles without reckoning anything anew. Colour is a signal
 * here: the late total turns to debt above 0, and the ending leases to a warning from the first
 * one on. At 0 both keep the default tone.
 */
function Figures({ overview: { occupancy, month, late, lateTotal, ending } }: { overview: RentalsOverview }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  // The billed amount stands as the tile's value and again in its hint, so it is formatted once.
  // With 900 billed and 600 collected, the tile shows 900 and the hint reads 600 of 900.
  const billed = money(month.billed)
  return (
    <TourAnchor id="rentals.tiles" style={styles.tiles}>
      <OccupancyStat {...occupancy} />
      <Stat label="إيجار هذا الشهر" value={billed} hint={`المحصّل ${money(month.collected)} من ${billed}`} />
      <Stat
        label="الإيجار المتأخر"
        value={money(lateTotal)}
        tone={lateTotal > 0 ? c.debt : undefined}
        hint={late.length > 0 ? `على ${counted(late.length, NOUNS.tenant)}` : 'لا إيجار متأخر'}
      />
      <Stat
        label="عقود تنتهي قريبًا"
        value={String(ending.length)}
        tone={ending.length > 0 ? c.warn : undefined}
        hint={`خلال ${LEASE_WARN_DAYS} يومًا`}
      />
    </TourAnchor>
  )
}

/**
 * The tiles wrap, so the four figures flow onto further lines where the screen is too narrow for
 * one.
 */
const styles = StyleSheet.create({
  head: { gap: 14, paddingHorizontal: 16, paddingBottom: 14 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  main: { minHeight: 52, borderRadius: 16 },
  note: { padding: 12, borderWidth: 1, borderStyle: 'dashed', borderRadius: 14 },
})
