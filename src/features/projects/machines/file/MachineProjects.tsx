/** What each project had of a machine, and at which price its hours are charged there. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { dayCount, hourlyRateFor } from '@/core/projects/machines/equipment'
import { hoursText } from '@/core/projects/machines/machineMeter'
import type { Project } from '@/core/projects/project'
import { byId } from '@/core/records/lists'
import { formatMoney } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import type { MachineView } from '@/store/views/machines'
import { useProjects } from '@/store/views/projects'
import { useSetting, useWords } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ProjectRateSheet } from './ProjectRateSheet'

/**
 * One row for each project in the machine's history, with its hours, days and charge. Pressing a
 * row opens the sheet for the hourly rate on that project, if the user may set prices.
 */
export function MachineProjects({ view: { machine, history } }: { view: MachineView }) {
  const { c } = useTheme()
  const { projects: projectsWord, projectThe } = useWords()
  const { manageExpenses } = useCapabilities()
  // Both are needed: the right to manage expenses, and not viewing the app as someone else.
  const mayPrice = useViewAs() === null && manageExpenses
  const decimals = useSetting('decimals')
  const projects = byId(useProjects())
  // Holds the project whose rate is being set, and undefined while the sheet is closed.
  const [priced, price] = useState<Project>()
  // Has to come after the hooks, which must run in the same order on every render. A machine
  // without history then takes no room on the page.
  if (history.byProject.length === 0) return null
  return (
    <Panel title={projectsWord} icon="folder" count={history.byProject.length}>
      {history.byProject.map(({ projectId, hours, days, charged }) => {
        // Undefined for a project that is no longer in the list. Its row stays, as the hours and
        // the charge still belong to the machine's history, but it cannot be pressed because the
        // sheet needs a project.
        const project = projects.get(projectId)
        const title = project?.name ?? `${projectThe} محذوف`
        const mayOpen = mayPrice && project !== undefined
        // Null means that the machine has no hourly rate here, and the row then says that it is
        // charged by the day. A rate of 0 would still be written as a price.
        const rate = hourlyRateFor(machine, projectId)
        // Only tells where the rate comes from. One set for this project is written in the strong
        // ink, and one that is not its own is muted. The test is against undefined, so a rate of 0
        // set here counts as its own.
        const isItsOwn = machine.projectRates?.[projectId] !== undefined
        return (
          <PanelRow
            key={projectId}
            title={title}
            subtitle={[hours > 0 && hoursText(hours), dayCount(days), formatMoney(charged, decimals)]
              .filter(Boolean)
              .join(' · ')}
            accessibilityLabel={mayOpen ? `سعر الساعة في ${title}` : undefined}
            onPress={mayOpen ? () => price(project) : undefined}
            trailing={
              <>
                {rate === null ? (
                  <Muted size={12.5}>باليوم</Muted>
                ) : (
                  <View style={styles.rate}>
                    <Num bold tone={isItsOwn ? c.ink : c.muted}>
                      {formatMoney(rate, decimals)}
                    </Num>
                    <Muted size={12}>للساعة</Muted>
                  </View>
                )}
                {mayOpen && <FlatIcon name="pen-new-square" size={16} color={c.muted} />}
              </>
            }
          />
        )
      })}
      {priced && <ProjectRateSheet machine={machine} project={priced} onClose={() => price(undefined)} />}
    </Panel>
  )
}

const styles = StyleSheet.create({ rate: { flexDirection: 'row', alignItems: 'baseline', gap: 4 } })
