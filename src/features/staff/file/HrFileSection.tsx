/*
 * Shows an employee's private file in one of three shapes: the form while it is edited, a card of
 * facts when there is something to tell, or a panel that names what could be filled in. The stored
 * file passes through hrFileFacts to become lines, and goes to HrFileForm as it is when editing
 * starts.
 */
import { useState } from 'react'

import type { RecordId } from '@/core/records/record'
import { writesHrRules } from '@/core/staff/hrFile'
import { FactsCard } from '@/features/parties/facts/FactsCard'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { useHasModule, useSetting } from '@/store/views/settings'
import { useHrFile, useSchedules } from '@/store/views/staff'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { HrFileForm } from './HrFileForm'
import { hrFileFacts } from './hrFileFacts'

const LOOK = { title: 'ملف الموظف', icon: 'clipboard-list' } as const

/** The employee's private file, for whoever may read it. */
export function HrFileSection({ employeeId }: { employeeId: RecordId }) {
  const capabilities = useCapabilities()
  const { role } = useActingRole()
  const file = useHrFile(employeeId)
  const hasAttendance = useHasModule('attendance')
  const schedules = useSchedules()
  const defaultScheduleId = useSetting('hr')?.defaultScheduleId
  const dateFormat = useSetting('dateFormat')
  const [isEditing, setEditing] = useState(false)
  // An undefined file shows nothing, while null passes and can lead to the empty panel. The check
  // stands below the hooks, which must run in the same order on each render.
  if (file === undefined || !capabilities.manageExpenses) return null
  if (isEditing) return <HrFileForm employeeId={employeeId} file={file} onDone={() => setEditing(false)} />

  const facts = hrFileFacts(file, dateFormat, hasAttendance ? { schedules, defaultScheduleId } : undefined)
  // Without the right to write, edit is undefined and the empty panel gets no action.
  const edit = writesHrRules(role, capabilities) ? () => setEditing(true) : undefined
  if (facts.length > 0) return <FactsCard {...LOOK} facts={facts} onEdit={edit} />
  return (
    <Panel {...LOOK} action={edit && { label: 'أكمل الملف', onPress: edit }}>
      <Quiet>
        {hasAttendance
          ? 'العقد والجنسية وفترة التجربة، ورقمه في جهاز البصمة وجدول دوامه.'
          : 'العقد والجنسية وفترة التجربة.'}
      </Quiet>
    </Panel>
  )
}
