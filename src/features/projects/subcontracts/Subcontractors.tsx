/** The parts of a project that were given to others: each contract, what was claimed on it, and what is held back. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import type { Project } from '@/core/projects/project'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useCapabilities } from '@/store/team/capabilities'
import { useSubcontracts } from '@/store/views/holds'
import { useHasModule } from '@/store/views/settings'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { SubcontractCard } from './SubcontractCard'
import { SubcontractForm } from './SubcontractForm'
import { SubNotices } from './SubNotices'

/**
 * Checks the module and the capability before Contracts is mounted, so none of the hooks that load
 * contracts run for someone who may not see them. Only manageExpenses is asked for here: a person
 * who has it without the right to sell still sees the cards, but gets no way to add one.
 */
export function Subcontractors({ project }: { project: Project }) {
  const hasModule = useHasModule('subcontractors')
  const { manageExpenses } = useCapabilities()
  return hasModule && manageExpenses ? <Contracts project={project} /> : null
}

/**
 * mayManage is narrower than the check above: it also asks for the right to sell and for no
 * view-as in progress.
 */
function Contracts({ project }: { project: Project }) {
  const mayManage = useMayManageContracts()
  const contracts = useSubcontracts({ projectId: project.id })
  const [isAdding, setAdding] = useState(false)
  // No contracts value means there is nothing to draw yet, so the panel stays away rather than
  // claim that the list is empty. An empty list is shown only to someone who can fill it. Past
  // this line, empty therefore implies mayManage, and that is why PanelEmpty below offers its
  // button without asking again.
  if (!contracts || (contracts.length === 0 && !mayManage)) return null

  // Decides where adding is offered: in the empty notice at zero contracts, in the panel's header
  // from one on, and in neither place while the form is open.
  const isEmpty = contracts.length === 0
  const add = () => setAdding(true)
  return (
    <TourAnchor id="project.subcontractors">
      <Panel
        title="المقاولون الفرعيون"
        icon="hand-shake"
        hint={isEmpty ? 'أعمال من المشروع أعطيتها لمقاول آخر' : undefined}
        action={
          mayManage && !isAdding && !isEmpty
            ? { label: 'مقاول', kind: 'add', accessibilityLabel: 'أضف مقاولًا فرعيًا', onPress: add }
            : undefined
        }
      >
        {!isEmpty && (
          <Muted size={12} style={styles.hint}>
            عقد كل مقاول ومستخلصاته، وما تحجزه منه حتى التسليم
          </Muted>
        )}
        <SubNotices projectId={project.id} />
        {isAdding && <SubcontractForm projectId={project.id} onDone={() => setAdding(false)} />}
        {isEmpty && !isAdding && (
          <PanelEmpty
            title="لا مقاولين فرعيين بعد"
            body="سجّل عقد كل مقاول فرعي (كهرباء، سباكة، ألمنيوم) لتُكتب مستخلصاته عليك."
            action="أضف مقاولًا فرعيًا"
            onAction={add}
          />
        )}
        {contracts.map((contract) => (
          <SubcontractCard key={contract.id} contract={contract} />
        ))}
      </Panel>
    </TourAnchor>
  )
}

const styles = StyleSheet.create({ hint: { paddingHorizontal: 14, paddingBottom: 12 } })
