/** The file of one project: what it is worth and what it earned, or what was sold on it. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import type { Project } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import { useProjectActions } from '@/features/projects/useProjectActions'
import { useRecord } from '@/store/state/snapshot'
import { useProjectFigures } from '@/store/views/projects'
import { useHasModule, useWords } from '@/store/views/settings'
import { ProjectActions } from '@/ui/controls/ProjectActions'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { ContractProject } from './ContractProject'
import { SellerProject } from './SellerProject'

export function ProjectPage({ id }: { id: RecordId }) {
  const { projectThe } = useWords()
  const project = useRecord('projects', id)
  if (project) {
    return (
      <Gated can="closeAccounts" title={project.name}>
        <ProjectFile project={project} />
      </Gated>
    )
  }
  const gone = { title: `هذا ${projectThe} غير موجود`, body: 'ربما حُذف من جهاز آخر.' }
  return <StatePage title={projectThe} empty={project === null ? gone : undefined} />
}

function ProjectFile({ project }: { project: Project }) {
  const hasProjects = useHasModule('projects')
  const owed = useProjectFigures(project)?.owed
  const { menu = [] } = useProjectActions()(project, {
    owed,
    closable: owed !== 0,
    onDeleted: () =>
      hasProjects
        ? router.replace('/projects')
        : router.replace({ pathname: '/customer/[id]', params: { id: project.customerId } }),
  })
  const [first, ...rest] = menu
  const primary = first?.key === 'new' ? first : undefined
  const others = primary ? rest : menu
  const tiles = others.filter(({ key }) => key !== 'delete')
  const deletion = others.filter(({ key }) => key === 'delete').map((action) => ({ ...action, danger: true }))
  const shortly = tiles.map((action) => ({ ...action, label: action.short ?? action.label }))
  return (
    <Screen>
      <PageHeader
        title={project.name}
        subtitle={[project.customerName, project.site].filter(Boolean).join(' · ')}
        back
      />
      <ColumnScroll underHeader>
        <View style={styles.page}>
          <TourAnchor id="project.actions">
            <ProjectActions primary={primary} tiles={shortly} more={deletion} />
          </TourAnchor>
          {hasProjects ? <ContractProject project={project} /> : <SellerProject project={project} />}
        </View>
      </ColumnScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { gap: 14 } })
