import { router } from 'expo-router'

import { projectStatus } from '@/core/projects/project'
import { useProjectActions } from '@/features/projects/useProjectActions'
import { useCapabilities } from '@/store/team/capabilities'
import { useProjects, useProjectsFigures } from '@/store/views/projects'
import { useHasModule, useWords } from '@/store/views/settings'
import { Avatar } from '@/ui/panels/Avatar'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

const SHOWN = 4

/** The projects that are under way, for a business that keeps them and whoever may open them. */
export function ProjectsPanel() {
  const { closeAccounts } = useCapabilities()
  const hasProjects = useHasModule('projects')
  return hasProjects && closeAccounts ? <RunningProjects /> : null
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
      {running.slice(0, SHOWN).map((project) => {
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
