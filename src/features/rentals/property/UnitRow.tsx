/*
 * Draws a unit as a row and decides what a tap does. Those who may manage rentals get a menu built
 * by actionsOn; for others the tap goes straight to the lease, and on a unit without one it does
 * nothing. Editing is handed back to the page through onEdit, while the maintenance switch and the
 * deletion are written from here.
 */
import { deleteUnit, setUnitMaintenance } from '@/books/rentals/units'
import type { UnitView } from '@/core/rentals/occupancy'
import { rentOn } from '@/core/rentals/rentPeriods'
import { askToDelete } from '@/features/rentals/askToDelete'
import { emptyUnitWords } from '@/features/rentals/emptyUnitWords'
import { openLease, openNewLease } from '@/features/rentals/rentalPages'
import { useMayManageRentals } from '@/features/rentals/useMayManageRentals'
import { useCurrentDay } from '@/store/views/currentDay'
import { alertRefusal } from '@/ui/notices/refusals'
import { PanelRow } from '@/ui/panels/PanelRow'
import { openRecordMenu } from '@/ui/rows/menu'
import { deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** A unit with its tenant, or since when it stands empty. A tap shows what can be done with it. */
export function UnitRow({ view, onEdit }: { view: UnitView; onEdit: () => void }) {
  const { c } = useTheme()
  const mayManage = useMayManageRentals()
  const { unit, state, lease } = view
  const today = useCurrentDay()
  // The rent in force today, not the latest one agreed: with 700,000 now and 900,000 from a later
  // date, the row shows 700,000. Without a lease it is the rent asked for, drawn muted; a rent of
  // 0 or none shows no amount.
  const rent = lease ? rentOn(lease, today) : unit.rent
  const record: RowRecord | undefined = mayManage
    ? { title: unit.name, menu: actionsOn(view, onEdit) }
    : undefined
  // Stays undefined without a lease, which leaves the row without a press handler for those who
  // have no menu.
  const open = lease && (() => openLease(lease.id))
  return (
    <PanelRow
      recordId={unit.id}
      record={record}
      onPress={record ? () => openRecordMenu(record) : open}
      title={unit.floor ? `${unit.name} · الطابق ${unit.floor}` : unit.name}
      subtitle={lease ? `مؤجرة · ${lease.customerName}` : emptyUnitWords(view)}
      subtitleColor={{ occupied: c.paid, maintenance: c.warn, vacant: undefined }[state]}
      trailing={rent ? <Amount value={rent} tone={lease ? undefined : c.muted} /> : undefined}
    />
  )
}

/**
 * The same menu slot either opens the current lease or starts a new one for this unit.
 */
function actionsOn({ unit, state, lease }: UnitView, onEdit: () => void): RowAction[] {
  const { id, name } = unit
  const isOut = state === 'maintenance'
  const leasing: RowAction = lease
    ? { key: 'lease', label: 'افتح العقد', icon: 'document-text', onPress: () => openLease(lease.id) }
    : { key: 'lease', label: 'عقد إيجار جديد', icon: 'document-add', onPress: () => openNewLease(id) }
  // One action goes both ways: its label, its icon and the value it writes all turn on isOut. It
  // is left out of the menu while the unit has a lease.
  const maintenance: RowAction = {
    key: 'maintenance',
    label: isOut ? 'إنهاء الصيانة' : 'تحت الصيانة',
    icon: isOut ? 'check-circle' : 'toolbox',
    onPress: () => void setUnitMaintenance(id, !isOut).catch((error) => alertRefusal(error)),
  }
  // Only asks; the deletion itself is passed along as a function to run later.
  const ask = () =>
    askToDelete(`حذف «${name}»؟`, 'تُحذف الوحدة من العقار. الوحدة التي كُتب عليها عقد إيجار لا تُحذف.', () =>
      deleteUnit(id),
    )
  return [
    leasing,
    editAction(onEdit, 'تعديل الوحدة'),
    ...(lease ? [] : [maintenance]),
    deleteAction(ask, 'حذف الوحدة'),
  ]
}
