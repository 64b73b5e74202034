import {
  type EquipmentStatus,
  equipmentStatus,
  equipmentStatusLabel,
  type Machine,
} from '@/core/projects/machines/equipment'
import { Chip } from '@/ui/controls/Chip'
import type { Tone } from '@/ui/theme/tones'

const TONES: Readonly<Record<EquipmentStatus, Tone>> = {
  working: 'paid',
  stopped: 'debt',
  maintenance: 'warn',
  stored: 'neutral',
}

type StatusChipProps = {
  machine: Pick<Machine, 'status'>
  /** Also for a machine that is working, which goes without saying in a list. */
  always?: boolean
}

export function StatusChip({ machine, always }: StatusChipProps) {
  const status = equipmentStatus(machine)
  if (status === 'working' && !always) return null
  return <Chip tone={TONES[status]}>{equipmentStatusLabel(status)}</Chip>
}
