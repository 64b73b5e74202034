/*
 * Decides what a ticket's address shows: a blank intake, the intake of a stored ticket, the ticket
 * itself, or a page for loading or not found. The permission and the repairs module are checked
 * around it, before the ticket is looked up. A ticket that is not found counts as loading until
 * the grace time is over.
 */
import type { RecordId } from '@/core/records/record'
import { RepairIntake } from '@/features/repairs/intake/RepairIntake'
import { useWorkOrder } from '@/store/views/repairs'
import { Gated } from '@/ui/page/Gated'
import { ModuleGate } from '@/ui/page/ModuleGate'
import { StatePage } from '@/ui/page/StatePage'
import { useGrace } from '@/ui/page/useGrace'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { Ticket } from './Ticket'

const TITLE = 'تذكرة صيانة'

/**
 * Shown in place of the screen when the repairs module is off, and tells where to switch it on.
 */
const SWITCHED_OFF = {
  icon: 'setting',
  title: 'الصيانة غير مفعّلة',
  body: 'فعّل «الصيانة» من الإعدادات، في «نوع النشاط» ثم «أقسام إضافية».',
} as const

const GONE = { icon: 'zoom', title: 'هذه التذكرة غير موجودة', body: 'ربما حُذفت من جهاز آخر.' } as const

type RepairScreenProps = {
  /** "new" opens a blank intake. */
  id: RecordId
  isEditing: boolean
  /** The intake has just made the ticket. */
  isNew: boolean
}

export function RepairScreen(props: RepairScreenProps) {
  return (
    <Gated can="sell" title={TITLE}>
      <ModuleGate module="repairs" title="الصيانة" off={SWITCHED_OFF}>
        <Repair {...props} />
      </ModuleGate>
    </Gated>
  )
}

/**
 * A component of its own, so that its hooks do not run until both gates have let it through.
 */
function Repair({ id, isEditing, isNew }: RepairScreenProps) {
  // The hooks run for "new" as well, since React needs them in the same order on each render; that
  // id is sorted out below.
  const ticket = useUntilLeft(id, useWorkOrder(id))
  const mayStillArrive = useGrace()
  if (id === 'new') return <RepairIntake />
  if (!ticket) {
    // `undefined` means that the data is not there yet. Any other empty result is believed once
    // the grace time has passed, so a ticket that is slow to arrive is not called deleted.
    const isLoading = ticket === undefined || mayStillArrive
    return <StatePage title={TITLE} empty={isLoading ? undefined : GONE} />
  }
  return isEditing ? <RepairIntake ticket={ticket} /> : <Ticket ticket={ticket} isNew={isNew} />
}
