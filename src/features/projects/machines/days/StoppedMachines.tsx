/*
 * Shows machines in a panel that starts folded, where each can be returned to service or opened
 * for editing. The caller chooses the machines; nothing here looks at `active`. A return saves the
 * machine with `active` set, and its row goes once the caller stops passing it.
 */
import { useState } from 'react'

import { saveEquipment } from '@/books/projects/machines/machines'
import { type Machine, machineKind } from '@/core/projects/machines/equipment'
import type { RecordId } from '@/core/records/record'
import { formatMoney } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useTheme } from '@/ui/theme/ThemeProvider'

type StoppedMachinesProps = { machines: readonly Machine[]; onEdit: (id: RecordId) => void }

/** Those that are offered for no new day, and may come back. */
export function StoppedMachines({ machines, onEdit }: StoppedMachinesProps) {
  const [isOpen, setOpen] = useState(false)
  // An empty panel is not drawn. The state hook stands above, since hooks may not follow an early
  // return.
  if (machines.length === 0) return null
  return (
    <Panel
      title="معدات خارج الخدمة"
      icon="archive"
      tone="neutral"
      count={machines.length}
      action={{ label: isOpen ? 'إخفاء' : 'عرض', onPress: () => setOpen(!isOpen) }}
    >
      {isOpen && machines.map((machine) => <Stopped key={machine.id} machine={machine} onEdit={onEdit} />)}
    </Panel>
  )
}

function Stopped({ machine, onEdit }: { machine: Machine; onEdit: (id: RecordId) => void }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  // One for each row, so only the pressed machine's button looks busy.
  const { isBusy, run } = useOneAtATime()
  // The rest of the machine is saved as it was. The catch sits inside `run`, so a refused save
  // ends in an alert and not in a rejected promise.
  const bringBack = () =>
    run(() => saveEquipment({ ...machine, active: true }).catch((error) => alertRefusal(error)))
  return (
    <PanelRow
      title={machine.name}
      subtitle={`${machineKind(machine)} · ${formatMoney(machine.dailyRate, decimals)} لليوم`}
      trailing={
        <>
          <Button variant="soft" busy={isBusy} onPress={bringBack}>
            أعدها للخدمة
          </Button>
          <IconButton label={`عدّل ${machine.name}`} onPress={() => onEdit(machine.id)}>
            <FlatIcon name="pen-new-square" size={18} color={c.inkSoft} />
          </IconButton>
        </>
      }
    />
  )
}
