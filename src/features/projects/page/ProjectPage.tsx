/** The file of one project: what it is worth and what it earned, or what was sold on it. */
import { StyleSheet, View } from 'react-native'

import type { Project } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import { WaAutoCard } from '@/features/messaging/whatsapp/WaAutoCard'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useRecord } from '@/store/state/snapshot'
import { useHasModule, useWords } from '@/store/views/settings'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { ContractProject } from './ContractProject'
import { PageActions } from './PageActions'
import { SellerProject } from './SellerProject'

/**
 * Three cases are told apart: a project opens its file behind the gate, null says that it no
 * longer exists, and undefined gives the state page without that message, since nothing is known
 * yet.
 */
export function ProjectPage({ id }: { id: RecordId }) {
  const { projectThe } = useWords()
  // The record goes through useUntilLeft together with its id, and the checks below use that
  // answer and not the record itself.
  const project = useUntilLeft(id, useRecord('projects', id))
  if (project) {
    return (
      <Gated can="closeAccounts" title={project.name}>
        <ProjectFile project={project} />
      </Gated>
    )
  }
  // Shown only for null. Testing for any falsy value would tell the user that a project is gone
  // before it was looked up.
  const gone = { title: `هذا ${projectThe} غير موجود`, body: 'ربما حُذف من جهاز آخر.' }
  return <StatePage title={projectThe} empty={project === null ? gone : undefined} />
}

function ProjectFile({ project }: { project: Project }) {
  // The module decides between the contractor's file and the seller's. PageActions reads the same
  // module to choose where to go after a deletion.
  const hasProjects = useHasModule('projects')
  // Needed only for the messaging card, which is left out if the customer's record is not found.
  // The header does not depend on it, because the project carries the customer's name itself.
  const customer = useRecord('customers', project.customerId)
  return (
    <Screen>
      <PageHeader
        title={project.name}
        subtitle={[project.customerName, project.site].filter(Boolean).join(' · ')}
        back
      />
      <ColumnScroll underHeader>
        <View style={styles.page}>
          <PageActions project={project} />
          {hasProjects ? <ContractProject project={project} /> : <SellerProject project={project} />}
          {customer && <WaAutoCard customer={customer} project={project} />}
        </View>
      </ColumnScroll>
      <ModuleTour id="project" />
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { gap: 14 } })
