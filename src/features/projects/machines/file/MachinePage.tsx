/** The file of one machine: where it stands, what it cost and charged, and each of its days. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { MachineEvent } from '@/core/projects/machines/machineCosts'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { EditMachine } from '@/features/projects/machines/form/MachineForms'
import { useCapabilities } from '@/store/team/capabilities'
import { type MachineView, useMachine } from '@/store/views/machines'
import { useProjects } from '@/store/views/projects'
import { useWords } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { IconButton } from '@/ui/controls/IconButton'
import { type PageAction, ProjectActions } from '@/ui/controls/ProjectActions'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { PanelEmpty } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CostSheet } from './CostSheet'
import { EventRow } from './EventRow'
import { HoursSheet } from './HoursSheet'
import { MachineCard } from './MachineCard'
import { MachineFigures } from './MachineFigures'
import { MachineProjects } from './MachineProjects'
import { StatusSheet } from './StatusSheet'

const TITLE = 'المعدة'

/**
 * Shown only when the view is null. An undefined view gets the same page without this text.
 */
const GONE = { title: 'هذه المعدة غير موجودة', body: 'ربما حُذفت من جهاز آخر.' }

/**
 * Kept apart from MachineFile so that the file's hooks and sheets run only with a view that
 * exists.
 */
export function MachinePage({ id }: { id: RecordId }) {
  const view = useUntilLeft(id, useMachine(id))
  if (!view) return <StatePage title={TITLE} empty={view === null ? GONE : undefined} />
  return <MachineFile view={view} />
}

/**
 * The first three are tiles under the card. The last is opened by the pen in the header.
 */
type Opened = 'hours' | 'cost' | 'status' | 'machine'

function MachineFile({ view }: { view: MachineView }) {
  const { c } = useTheme()
  const { projectThe } = useWords()
  const { sell, manageExpenses, seeCost } = useCapabilities()
  // While the app is viewed as someone else nothing may be written, so the tiles and the pen all
  // go, whatever the capabilities.
  const mayWrite = useViewAs() === null
  // Changing the machine or its state needs both rights, while logging hours needs only the first
  // and logging a cost only the second.
  const mayManage = mayWrite && sell && manageExpenses
  const projects = byId(useProjects())
  // One value for all the sheets means that at most one is open, and undefined means none.
  const [opened, open] = useState<Opened>()
  const { machine, history } = view
  // The props that the sheets share. Closing unmounts a sheet, as each is rendered only while its
  // key is the opened one.
  const sheet = { machine, onClose: () => open(undefined) }
  // Without the right to see costs only days of work are left, so fuel, service and repairs do not
  // show up in the list when the figures above hide them.
  const events = history.events.filter(({ kind }) => seeCost || kind === 'day')

  // Gives a list of one tile or of none, so the spread below leaves no gap for a tile that is not
  // offered. With only the right to sell, the result is the single tile for hours.
  const tile = (key: Opened, label: string, icon: PageAction['icon'], isOffered: boolean): PageAction[] =>
    isOffered ? [{ key, label, icon, onPress: () => open(key) }] : []
  const tiles = [
    ...tile('hours', 'سجّل ساعات', 'stopwatch', mayWrite && sell),
    ...tile('cost', 'وقود / صيانة', 'wallet-money', mayWrite && manageExpenses),
    ...tile('status', 'الحالة والمكان', 'flag', mayManage),
  ]

  // The sheet for hours starts at the project where the machine worked last. Deleting the machine
  // leads back to the equipment list, since this page would have nothing left to show. A day whose
  // project cannot be found keeps its row, under a text that says the project was deleted.
  return (
    <Screen>
      <PageHeader
        title={TITLE}
        back
        action={
          mayManage && (
            <IconButton label={`عدّل ${machine.name}`} onPress={() => open('machine')}>
              <FlatIcon name="pen-new-square" size={18} color={c.inkSoft} />
            </IconButton>
          )
        }
      />
      <PanelList
        rows={events}
        keyOf={keyOf}
        panel={{ title: 'أيامها وتكاليفها', icon: 'history' }}
        head={
          <View style={styles.head}>
            <MachineCard view={view} />
            <ProjectActions tiles={tiles} />
            <MachineFigures view={view} />
            <MachineProjects view={view} />
          </View>
        }
        empty={<PanelEmpty title="لا أيام بعد" body="كل يوم عمل، وكل وقود وصيانة، يظهر هنا." />}
      >
        {(event) => (
          <EventRow
            event={event}
            nameOf={(projectId) => projects.get(projectId)?.name ?? `${projectThe} محذوف`}
          />
        )}
      </PanelList>
      {opened === 'hours' && <HoursSheet {...sheet} days={view.days} initialProject={view.last?.projectId} />}
      {opened === 'cost' && <CostSheet {...sheet} meter={view.meter.meter} />}
      {opened === 'status' && <StatusSheet {...sheet} />}
      {opened === 'machine' && (
        <EditMachine machine={machine} onDone={sheet.onClose} onDeleted={() => goBack('/equipment')} />
      )}
    </Screen>
  )
}

/**
 * The kind is part of the key because days and costs are different records, and an id is only
 * looked at within its own kind.
 */
const keyOf = (event: MachineEvent) => `${event.kind} ${event.kind === 'day' ? event.day.id : event.log.id}`

const styles = StyleSheet.create({ head: { gap: 14, paddingHorizontal: 16, paddingBottom: 14 } })
