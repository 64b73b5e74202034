/** The panels of the rentals home, each as the list draws it. */
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type Lease, propertyKindLabel, type RentalProperty } from '@/core/rentals/leases'
import type { UnitView } from '@/core/rentals/occupancy'
import type { LateRent } from '@/core/rentals/rentFigures'
import { openLease, openProperty } from '@/features/rentals/rentalPages'
import type { HeldRent } from '@/store/views/rentals'
import { Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import type { StackedPanel } from '@/ui/panels/PanelStack'
import { EndingRow } from './EndingRow'
import { LateRow } from './LateRow'
import { PropertyHead } from './PropertyHead'
import { UnitTiles } from './UnitTiles'

/**
 * Used both to cut the views into rows and to tell UnitTiles how many places to fill, so the
 * blanks match the cut.
 */
const TILES_A_ROW = 3

/**
 * Makes one panel for each property, in the order given. The units come from viewsOf by property
 * id.
 */
export function housePanels(
  properties: readonly RentalProperty[],
  viewsOf: ReadonlyMap<RecordId, readonly UnitView[]>,
  mayLet: boolean,
): StackedPanel[] {
  return properties.map((property, place) => {
    // A property that the map lacks is treated like one without units: its panel has no rows, and
    // only the words for an empty one remain.
    const views = viewsOf.get(property.id) ?? NO_ROWS
    // The tour id goes to the first property alone, so it occurs once among these panels.
    return {
      key: property.id,
      kind: 'tiles',
      tourId: place === 0 ? 'rentals.property' : undefined,
      head: <PropertyHead property={property} views={views} />,
      rows: inRows(views).map((row, at) => ({
        key: String(at),
        draw: () => <UnitTiles views={row} perRow={TILES_A_ROW} mayLet={mayLet} />,
      })),
      empty: <Quiet>لا وحدات في هذا العقار بعد.</Quiet>,
    }
  })
}

/**
 * Seven views make ceil(7 / 3) = 3 rows, cut at 0, 3 and 6; the last slice stops at the end and
 * holds one view. No views make no rows.
 */
function inRows(views: readonly UnitView[]): UnitView[][] {
  return Array.from({ length: Math.ceil(views.length / TILES_A_ROW) }, (_, row) =>
    views.slice(row * TILES_A_ROW, (row + 1) * TILES_A_ROW),
  )
}

/**
 * Rows are keyed by the lease, so a lease may occur only once in the list.
 */
export function latePanel(late: readonly LateRent[]): StackedPanel {
  return {
    key: 'late',
    tourId: 'rentals.late',
    head: { title: 'الإيجار المتأخر', icon: 'danger-triangle', tone: 'debt', count: late.length },
    rows: late.map((rent) => ({ key: rent.lease.id, draw: () => <LateRow rent={rent} /> })),
  }
}

export function heldPanel(held: readonly HeldRent[]): StackedPanel {
  return {
    key: 'held',
    head: { title: 'إيجار لم تصدر فاتورته', icon: 'danger-triangle', tone: 'warn', count: held.length },
    rows: held.map(({ lease, problem }) => ({
      key: lease.id,
      // The subtitle may take three lines because it carries the whole problem, not a short label.
      draw: () => (
        <PanelRow
          title={lease.customerName}
          subtitle={problem}
          subtitleLines={3}
          onPress={() => openLease(lease.id)}
        />
      ),
    })),
  }
}

/**
 * The right to renew is decided by the caller and handed unchanged to each row.
 */
export function endingPanel(leases: readonly Lease[], mayRenew: boolean): StackedPanel {
  return {
    key: 'ending',
    head: { title: 'عقود تنتهي قريبًا', icon: 'calendar-date', tone: 'warn', count: leases.length },
    rows: leases.map((lease) => ({
      key: lease.id,
      draw: () => <EndingRow lease={lease} mayRenew={mayRenew} />,
    })),
  }
}

/**
 * Open or closed is the caller's state. A closed panel gets no rows but still counts all its
 * properties, so the head tells how many there are to show.
 */
export function hiddenPanel(
  properties: readonly RentalProperty[],
  isOpen: boolean,
  onToggle: () => void,
): StackedPanel {
  // Without the const assertion, kind would widen from 'here' to a plain string.
  const action = { kind: 'here', label: isOpen ? 'إخفاء' : 'عرض', onPress: onToggle } as const
  return {
    key: 'hidden',
    head: { title: 'العقارات المخفية', icon: 'archive', tone: 'neutral', count: properties.length, action },
    rows: (isOpen ? properties : NO_ROWS).map(({ id, name, kind }) => ({
      key: id,
      draw: () => (
        <PanelRow title={name} subtitle={propertyKindLabel(kind)} onPress={() => openProperty(id)} />
      ),
    })),
  }
}
