import { router } from 'expo-router'

import { TRANCHE_STATE_LABEL } from '@/core/projects/contract/tranches'
import { projectStatus } from '@/core/projects/project'
import { useProjectActions } from '@/features/projects/useProjectActions'
import { useCapabilities } from '@/store/team/capabilities'
import { useOverdueTranches, useProjects, useProjectsFigures } from '@/store/views/projects'
import { useHasModule, useWords } from '@/store/views/settings'
import { Avatar } from '@/ui/panels/Avatar'
import { DateBadge } from '@/ui/panels/DateBadge'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

const MOST_OVERDUE = 5
const MOST_RUNNING = 4

/** What is late on projects and which are under way, for a business that keeps them and whoever may open them. */
export function ProjectsPanel() {
  const { closeAccounts } = useCapabilities()
  const hasProjects = useHasModule('projects')
  if (!hasProjects || !closeAccounts) return null
  return (
    <>
      <OverdueTranches />
      <RunningProjects />
    </>
  )
}

function OverdueTranches() {
  const { c } = useTheme()
  const { projects } = useWords()
  const figures = useProjectsFigures()
  const recordOf = useProjectActions()
  const overdue = useOverdueTranches()
  if (!figures || overdue.length === 0) return null
  return (
    <Panel
      title="دفعات متأخرة"
      icon="calendar-date"
      tone="debt"
      hint="فات موعدها ولم تُقبض"
      count={overdue.length}
      action={{ label: projects, onPress: () => router.push('/projects') }}
    >
      {overdue.slice(0, MOST_OVERDUE).map(({ tranche, project }) => {
        const { id, label, dueOn, state, invoice, value } = tranche
        const owed = figures.get(project.id)?.owed ?? 0
        return (
          <PanelRow
            key={id}
            recordId={id}
            record={recordOf(project, { owed, closable: owed !== 0 })}
            leading={dueOn && <DateBadge iso={dueOn} late />}
            title={`${label} · ${project.name}`}
            subtitle={`${project.customerName} · ${TRANCHE_STATE_LABEL[state]}`}
            subtitleColor={c.debt}
            trailing={<Amount value={invoice?.remaining ?? value} tone={c.debt} />}
          />
        )
      })}
    </Panel>
  )
}

function RunningProjects() {
  const { c } = useTheme()
  const { projects: title } = useWords()
  const figures = useProjectsFigures()
  const recordOf = useProjectActions()
  const running = useProjects()?.filter((project) => projectStatus(project) === 'active')
  if (!figures || !running?.length) return null
  return (
    <Panel
      title={`${title} الجارية`}
      icon="folder"
      count={running.length}
      action={{ label: 'الكل', onPress: () => router.push('/projects') }}
    >
      {running.slice(0, MOST_RUNNING).map((project) => {
        const { id, name, customerName } = project
        const owed = figures.get(id)?.owed ?? 0
        return (
          <PanelRow
            key={id}
            recordId={id}
            record={recordOf(project, { owed, closable: owed !== 0 })}
            leading={<Avatar name={name} />}
            title={name}
            subtitle={owed > 0 ? `${customerName} · باقي` : customerName}
            trailing={owed > 0 && <Amount value={owed} tone={c.debt} />}
          />
        )
      })}
    </Panel>
  )
}
