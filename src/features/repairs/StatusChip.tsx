/*
 * Draws a ticket's status as a chip, whose tone depends on the status alone while its words come
 * from the whole ticket.
 */
import { knownStatus, statusLabel, type WorkOrder, type WorkOrderStatus } from '@/core/repairs/workOrders'
import { Chip } from '@/ui/controls/Chip'
import type { Tone } from '@/ui/theme/tones'

/**
 * A full Record, so a status without a tone fails to compile.
 */
const TONES: Readonly<Record<WorkOrderStatus, Tone>> = {
  received: 'neutral',
  checking: 'accent',
  waiting: 'warn',
  ready: 'paid',
  delivered: 'neutral',
}

/** How far a repair has come. */
export function StatusChip({ ticket }: { ticket: Pick<WorkOrder, 'status' | 'unrepaired'> }) {
  return <Chip tone={TONES[knownStatus(ticket.status)]}>{statusLabel(ticket)}</Chip>
}
