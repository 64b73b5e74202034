/*
 * Lists the workers who have stopped, in a panel that starts folded and shows only their number.
 * Unfolding it draws a row for each, with his daily wage, a button that saves him as active again
 * and another that hands his id to the caller for editing. The caller decides who is in the list
 * and opens the editor; the only state kept here is whether the panel is open and whether a row is
 * saving.
 */
import { useState } from 'react'

import { saveWorker } from '@/books/projects/labour/workers'
import type { Worker } from '@/core/projects/site/labour'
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

type StoppedWorkersProps = { workers: readonly Worker[]; onEdit: (workerId: RecordId) => void }

/** Those who are offered for no new day, and may be called back. */
export function StoppedWorkers({ workers, onEdit }: StoppedWorkersProps) {
  const [isOpen, setOpen] = useState(false)
  // Has to come after useState, because hooks must run in the same order on each render.
  if (workers.length === 0) return null
  return (
    <Panel
      title="متوقفون عن العمل"
      icon="user-cross-rounded"
      tone="neutral"
      count={workers.length}
      action={{ label: isOpen ? 'إخفاء' : 'عرض', onPress: () => setOpen(!isOpen) }}
    >
      {isOpen && workers.map((worker) => <StoppedWorker key={worker.id} worker={worker} onEdit={onEdit} />)}
    </Panel>
  )
}

/**
 * Each row has its own useOneAtATime, so saving one man does not show the others as busy.
 */
function StoppedWorker({ worker, onEdit }: { worker: Worker; onEdit: (workerId: RecordId) => void }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { isBusy, run } = useOneAtATime()
  // Saves the whole worker with only `active` changed, so his name and wage stay as they were. The
  // refusal is caught inside `run` and shown as an alert, since the row has no place for an error.
  const callBack = () =>
    run(() => saveWorker({ ...worker, active: true }).catch((error) => alertRefusal(error)))
  return (
    <PanelRow
      title={worker.name}
      subtitle={`اليومية ${formatMoney(worker.dailyWage, decimals)}`}
      trailing={
        <>
          <Button variant="soft" busy={isBusy} onPress={callBack}>
            أرجعه للعمل
          </Button>
          <IconButton label={`عدّل ${worker.name}`} onPress={() => onEdit(worker.id)}>
            <FlatIcon name="pen-new-square" size={18} color={c.inkSoft} />
          </IconButton>
        </>
      }
    />
  )
}
