/*
 * Offers the units of the form as options of a picker. Each unit is first viewed against the
 * leases as of `today`, then the views are sorted by state and worded. The choice goes to
 * `pickUnit`, which sets the unit and may rewrite the rent along with it.
 */
import { byId } from '@/core/records/lists'
import { leaseLastDay, unitTitle } from '@/core/rentals/leases'
import { type UnitState, type UnitView, unitView } from '@/core/rentals/occupancy'
import { toName } from '@/core/values/arabicText'
import { formatDayShort } from '@/core/values/days'
import { emptyUnitWords } from '@/features/rentals/emptyUnitWords'
import { useMoneyText } from '@/store/views/moneyText'
import { useLeases, useProperties } from '@/store/views/rentals'
import { Picker } from '@/ui/pickers/Picker'
import type { LeaseEditing } from './useLeaseForm'

/**
 * A lower rank is listed earlier. The Record type makes the type checker ask for a rank when a
 * state is added.
 */
const ORDER: Readonly<Record<UnitState, number>> = { vacant: 0, maintenance: 1, occupied: 2 }

/** Those that can be let stand first. */
export function UnitField({ units, today, texts, pickUnit, isBilled }: LeaseEditing) {
  const properties = byId(useProperties())
  const leases = useLeases()
  const written = useMoneyText()
  const views = units.map((unit) => unitView(unit, leases, today))
  // The sort is stable, so units in the same state keep the order of `units`. A rent that is
  // absent or zero falls out in the filter, which leaves the state words without a dangling
  // separator.
  const options = views
    .toSorted((a, b) => ORDER[a.state] - ORDER[b.state])
    .map((view) => ({
      value: view.unit.id,
      label: unitTitle(view.unit, properties.get(view.unit.propertyId)),
      detail: [stateWords(view), view.unit.rent && `${written(view.unit.rent)} شهريًا`]
        .filter(Boolean)
        .join(' · '),
    }))
  return (
    <Picker
      label="الوحدة"
      title="أي وحدة؟"
      placeholder="اختر الوحدة"
      value={texts.unitId}
      options={options}
      readOnly={isBilled}
      onChange={pickUnit}
    />
  )
}

function stateWords(view: UnitView): string {
  const { lease } = view
  return lease
    ? `مؤجرة ${toName(lease.customerName, 'لـ ')} حتى ${formatDayShort(leaseLastDay(lease))}`
    : emptyUnitWords(view)
}
