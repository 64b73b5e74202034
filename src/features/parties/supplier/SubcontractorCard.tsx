/*
 * Shows the side of a supplier that works on projects as a subcontractor: what is held back from
 * him and a row for each contract, which opens its project. The card depends on his work as well
 * as on his settings, so it can appear for a supplier who is not marked as a subcontractor. With
 * neither work nor the mark it draws nothing.
 */
import { router } from 'expo-router'

import type { SupplierRecord } from '@/core/parties/parties'
import type { Subcontract } from '@/core/projects/subcontracts/subcontracts'
import { formatMoney } from '@/core/values/money'
import { useRecord } from '@/store/state/snapshot'
import { useSubcontracts, useSupplierHeld } from '@/store/views/holds'
import { useHasModule, useSetting } from '@/store/views/settings'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'

/** What is held back from a subcontractor until handover, and his contracts. */
export function SubcontractorCard({ supplier: { id, subcontractor, trade } }: { supplier: SupplierRecord }) {
  const hasModule = useHasModule('subcontractors')
  const contracts = useSubcontracts({ supplierId: id })
  const held = useSupplierHeld({ supplierId: id })?.held ?? 0
  // Contracts that have not loaded count as no work for the moment.
  const hasWork = held > 0 || Boolean(contracts?.length)
  // The mark counts only while the module is on. Held money or a contract shows the card even
  // without them, so an amount still due to him is not hidden.
  if (!hasWork && !(subcontractor && hasModule)) return null
  return (
    <Panel title="مقاول فرعي" icon="hand-shake" hint={trade}>
      {held > 0 && (
        <PanelRow
          title="محجوز لديك"
          subtitle="من مستخلصاته، يُدفع له عند التسليم ولا يدخل في الرصيد"
          subtitleLines={2}
          trailing={<Amount value={held} />}
        />
      )}
      {contracts?.map((contract) => (
        <Contract key={contract.id} contract={contract} />
      ))}
      {contracts?.length === 0 && <Quiet>لا عقد له على مشروع بعد. يُضاف من صفحة المشروع.</Quiet>}
    </Panel>
  )
}

function Contract({ contract: { projectId, scope, value } }: { contract: Subcontract }) {
  const decimals = useSetting('decimals')
  // A null project was deleted and is named so. An undefined one has not loaded, and its title
  // stays empty until it does. The filter below drops an empty scope together with its separator.
  const project = useRecord('projects', projectId)
  return (
    <PanelRow
      title={project === null ? 'مشروع محذوف' : (project?.name ?? '')}
      subtitle={[scope, `عقد ${formatMoney(value, decimals)}`].filter(Boolean).join(' · ')}
      onPress={() => router.push({ pathname: '/project/[id]', params: { id: projectId } })}
    />
  )
}
