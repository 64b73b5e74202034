/*
 * Shows what a project's contract says of retention and advance, or an invitation to write it, and
 * puts the form in place of either while editing. The stored terms, the right to manage contracts
 * and the way the project is funded decide together whether there is a panel at all. Editing is
 * local state, which the form ends through `onDone` whether it saved or was cancelled.
 */
import { useState } from 'react'

import {
  type ContractTerms,
  contractAdvance,
  contractHasTerms,
  contractRecoveryPct,
} from '@/core/projects/contract/contract'
import { isClientFunded } from '@/core/projects/fund/fundTerms'
import { formatPercent } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import { formatMoney } from '@/core/values/money'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useContract } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { ContractForm } from './ContractForm'
import { Term, Terms } from './Terms'

/** What the client holds back of each claim, what he pays ahead, and how that is taken back. */
export function ContractPanel({ project }: { project: Project }) {
  const mayManage = useMayManageContracts()
  const terms = useContract(project.id)
  const [isEditing, setEditing] = useState(false)
  // Undefined draws nothing, while null means that no terms were written and goes on to the checks
  // below. The return must stay below the hooks, which have to run in the same order on each
  // render.
  if (terms === undefined) return null

  // A stored record can still hold no terms, so this is asked apart from `terms` being null. Such
  // a project gets the invitation, not a row of blanks.
  const hasTerms = contractHasTerms(terms ?? undefined, project)
  // A client who hands his money over to be spent is billed by statements, and holds nothing back.
  if (!hasTerms && (!mayManage || isClientFunded(project))) return null

  const edit = () => setEditing(true)
  const change = { label: 'تعديل', accessibilityLabel: 'تعديل شروط العقد', onPress: edit }
  return (
    <Panel
      title="العقد"
      icon="document-text"
      hint={hasTerms ? 'يُحسب منه كل مستخلص على هذا المشروع' : undefined}
      action={hasTerms && mayManage && !isEditing ? change : undefined}
    >
      {isEditing ? (
        <ContractForm project={project} terms={terms} onDone={() => setEditing(false)} />
      ) : terms && hasTerms ? (
        <Agreed project={project} terms={terms} />
      ) : (
        <PanelEmpty
          title="المبلغ المحجوز والدفعة المقدمة، إن كانا في العقد"
          body="إن كان العميل يحجز نسبة من كل مستخلص حتى التسليم، أو دفع دفعة مقدمة تُسترد من المستخلصات، اكتبها هنا لتُحسب في كل فاتورة على المشروع."
          action="اكتب الشروط"
          onAction={edit}
        />
      )}
    </Panel>
  )
}

function Agreed({ project, terms }: { project: Project; terms: ContractTerms }) {
  const decimals = useSetting('decimals')
  const { retentionPct = 0 } = terms
  // Worked out as money even where the terms give a percentage, so the row shows a sum in both
  // cases. At 0 the advance reads as none and the recovery as a dash, since there is nothing to
  // take back.
  const advance = contractAdvance(terms, project)
  return (
    <Terms>
      <Term
        label="المبلغ المحجوز"
        figure={retentionPct > 0 ? `${formatPercent(retentionPct)}%` : undefined}
      />
      <Term label="الدفعة المقدمة" figure={advance > 0 ? formatMoney(advance, decimals) : undefined} />
      <Term
        label="الاسترداد"
        figure={advance > 0 ? `${formatPercent(contractRecoveryPct(terms, project))}%` : '-'}
      />
    </Terms>
  )
}
