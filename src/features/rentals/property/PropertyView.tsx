/** One property: what it earns, its units with their tenants, and what was spent on it. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Expense } from '@/core/expenses/expense'
import { byId, NO_ROWS } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { propertyKindLabel, type RentalProperty, type RentalUnit } from '@/core/rentals/leases'
import { occupancy, unitView } from '@/core/rentals/occupancy'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useMayManageRentals } from '@/features/rentals/useMayManageRentals'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useLeases, useUnits } from '@/store/views/rentals'
import { viewHook } from '@/store/views/view'
import { Chip } from '@/ui/controls/Chip'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { PanelEmpty, Quiet } from '@/ui/panels/Panel'
import { PanelStack, type StackedPanel } from '@/ui/panels/PanelStack'
import { Muted } from '@/ui/text/Muted'
import { AddUnits } from './AddUnits'
import { EditProperty } from './EditProperty'
import { ExpenseRow } from './ExpenseRow'
import { PropertyActions } from './PropertyActions'
import { PropertyStats } from './PropertyStats'
import { UnitForm } from './UnitForm'
import { UnitRow } from './UnitRow'

const TITLE = 'العقار'

const GONE = { icon: 'zoom', title: 'هذا العقار غير موجود', body: 'ربما حُذف من جهاز آخر.' } as const

/** What is open over the page: a unit stands for its own form. */
export type PropertySheet = 'property' | 'units' | 'unit' | RentalUnit

/**
 * The filter makes a new list, so sorting in place does not disturb the stored expenses. A
 * business without an expenses list gives an empty result.
 */
const usePropertyExpenses = viewHook(({ expenses }, id: RecordId): readonly Expense[] =>
  (expenses ?? NO_ROWS).filter(({ propertyId }) => propertyId === id).sort(newestFirst),
)

/**
 * Settles which state the page is in before any of its content is mounted, so that Property can
 * count on a record and a list of units.
 */
export function PropertyView({ id }: { id: RecordId }) {
  const property = useUntilLeft(id, useRecord('properties', id))
  const units = useUnits(id)
  const leases = useLeases({ propertyId: id })
  // null and undefined differ here: null says that the property is gone, while undefined falls to
  // the next line and its plain page without that message.
  if (property === null) return <StatePage title={TITLE} empty={GONE} />
  // The leases are only waited for; useUnitsPanel reads them again for itself. An empty list of
  // units or leases passes, since an empty array is truthy.
  if (!property || !units || !leases) return <StatePage title={TITLE} />
  return <Property property={property} units={units} />
}

/**
 * Lays out the head, the panels and whichever sheet is open. The right to manage is checked again
 * where the sheets are drawn, so a sheet disappears if that right is withdrawn while it is open.
 */
function Property({ property, units }: { property: RentalProperty; units: readonly RentalUnit[] }) {
  const { seeCost } = useCapabilities()
  const mayManage = useMayManageRentals()
  // One value holds what is open, so two sheets cannot overlap. A word opens the property, several
  // units or a new unit, and a unit record opens the form for editing it. That form takes the
  // current record with the same id from units, and falls back on the one held here if it has left
  // the list.
  const [sheet, open] = useState<PropertySheet>()
  const close = () => open(undefined)
  const { id, name, kind, address, archived, note } = property
  const unitsPanel = useUnitsPanel({ property, units, open })
  // Called even for a user who may not see costs, because hooks cannot be conditional; the panel
  // is then left out of the stack.
  const expensesPanel = useExpensesPanel(id, units)

  return (
    <Screen>
      <PageHeader
        title={name}
        subtitle={[propertyKindLabel(kind), address].filter(Boolean).join(' · ')}
        back
      />
      <PanelStack
        panels={seeCost ? [unitsPanel, expensesPanel] : [unitsPanel]}
        head={
          <View style={styles.head}>
            {archived && (
              <View style={styles.chips}>
                <Chip>مخفي من قائمة العقارات</Chip>
              </View>
            )}
            <PropertyStats property={property} />
            <PropertyActions property={property} hasUnits={units.length > 0} open={open} />
          </View>
        }
        foot={note ? <Muted style={styles.note}>{note}</Muted> : null}
      />
      {mayManage && sheet === 'property' && <EditProperty property={property} onClose={close} />}
      {mayManage && sheet === 'units' && <AddUnits propertyId={id} units={units} onClose={close} />}
      {mayManage && sheet === 'unit' && <UnitForm propertyId={id} units={units} onClose={close} />}
      {mayManage && typeof sheet === 'object' && (
        <UnitForm propertyId={id} units={units} unit={byId(units).get(sheet.id) ?? sheet} onClose={close} />
      )}
      <ModuleTour id="property" />
    </Screen>
  )
}

type UnitsPanelProps = {
  property: RentalProperty
  units: readonly RentalUnit[]
  open: (sheet: PropertySheet) => void
}

/**
 * Builds the units panel as data for PanelStack, with one row per unit and an empty state that
 * offers to add several at once.
 */
function useUnitsPanel({ property, units, open }: UnitsPanelProps): StackedPanel {
  const today = useCurrentDay()
  const leases = useLeases({ propertyId: property.id })
  // Joins each unit with its lease as of today. The same views serve the count in the heading and
  // the rows, so the two agree: two flats with one let give "1 مؤجرة من 2".
  const views = units.map((unit) => unitView(unit, leases, today))
  // The hook comes first so that it runs on each render, whether or not the property is hidden.
  // Without this right the empty state keeps its text but loses its button.
  const mayAdd = useMayManageRentals() && !property.archived
  return {
    key: 'units',
    tourId: 'property.units',
    head: {
      title: 'الوحدات',
      icon: 'key',
      count: units.length,
      hint: units.length > 0 ? `${occupancy(views).occupied} مؤجرة من ${units.length}` : undefined,
    },
    rows: views.map((view) => ({
      key: view.unit.id,
      // Passing the record itself, not a word, is what makes the page open the form for editing
      // this unit.
      draw: () => <UnitRow view={view} onEdit={() => open(view.unit)} />,
    })),
    empty: (
      <PanelEmpty
        title="لا وحدات في هذا العقار بعد"
        body="أضف شققه ومحاله ومخازنه، بإيجار كل منها، ثم اكتب عقد كل وحدة."
        action={mayAdd ? 'أضف عدة وحدات' : undefined}
        onAction={() => open('units')}
      />
    ),
  }
}

/**
 * Its list covers the whole property, including what was spent on single units.
 */
function useExpensesPanel(propertyId: RecordId, units: readonly RentalUnit[]): StackedPanel {
  const expenses = usePropertyExpenses(propertyId)
  return {
    key: 'expenses',
    tourId: 'property.expenses',
    head: { title: 'المصروفات المسجلة على العقار', icon: 'wallet-money', count: expenses.length },
    rows: expenses.map((expense) => ({
      key: expense.id,
      // An expense whose unit is not in the list gets no name, and its row then shows the date
      // alone.
      draw: () => <ExpenseRow expense={expense} unitName={byId(units).get(expense.unitId ?? '')?.name} />,
    })),
    empty: <Quiet>سجّل صيانة العقار وفواتيره من «مصروف على العقار» ليظهر صافي دخله.</Quiet>,
  }
}

const styles = StyleSheet.create({
  head: { gap: 14, paddingHorizontal: 16, paddingBottom: 14 },
  chips: { flexDirection: 'row' },
  note: { paddingHorizontal: 20 },
})
