/*
 * Sums up the money held back on a project and opens the form that asks for it. The figures come
 * from the store, and the held one is handed to the form as the amount to start from; closing the
 * form only resets the local state.
 */
import { useState } from 'react'

import type { Project } from '@/core/projects/project'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useHeld } from '@/store/views/holds'
import { LabelledAmount } from '@/ui/panels/figures'
import { Panel } from '@/ui/panels/Panel'
import { ReleaseForm } from './ReleaseForm'
import { Terms } from './Terms'

/** What the client held back of the claims, and what of it he was asked for again. */
export function HeldPanel({ project }: { project: Project }) {
  const mayManage = useMayManageContracts()
  const figures = useHeld({ projectId: project.id })
  const [isReleasing, setReleasing] = useState(false)
  // Tests what was ever retained, not what is still held: with 500 retained and 0 held the panel
  // stays as a record, only without its button.
  if (!figures || figures.retained === 0) return null

  const { retained, released, held } = figures
  const release = { label: 'استلام المبلغ المحجوز', onPress: () => setReleasing(true) }
  return (
    <Panel
      title="المبلغ المحجوز"
      icon="safe-square"
      action={mayManage && held > 0 && !isReleasing ? release : undefined}
    >
      <Terms note="محسوب في الربح، وغير مستحق بعد">
        <LabelledAmount label="حُجز" amount={retained} />
        <LabelledAmount label="استُلم" amount={released} />
        <LabelledAmount label="محجوز الآن" amount={held} />
      </Terms>
      {isReleasing && <ReleaseForm project={project} held={held} onDone={() => setReleasing(false)} />}
    </Panel>
  )
}
