/*
 * Takes a project, a day and that day's marks, picks the machines worth a line, and gives each one
 * its own mark, the name of another project that holds it, and its service state. The figures in
 * the panel's hint come from the marks of this project alone, while the lines also show machines
 * marked elsewhere or not at all. Editing a day is left to the lines.
 */
import { type EquipmentDay, equipmentCharge, type Machine } from '@/core/projects/machines/equipment'
import type { Project } from '@/core/projects/project'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { useServiceStates } from '@/store/views/machines'
import { useMoneyText } from '@/store/views/moneyText'
import { useProjects } from '@/store/views/projects'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { MachineLine } from './MachineLine'

type WorkingMachinesProps = {
  project: Project
  day: IsoDay
  machines: readonly Machine[]
  /** All that were made on that day, on whichever project, by machine. */
  marks: ReadonlyMap<RecordId, EquipmentDay>
  mayMark: boolean
  onEdit?: (id: RecordId) => void
}

/** Which machines worked on a project on a day. One out of service is listed where it did. */
export function WorkingMachines({ project, day, machines, marks, mayMark, onEdit }: WorkingMachinesProps) {
  const written = useMoneyText()
  const projects = byId(useProjects())
  const services = useServiceStates()
  const here = [...marks.values()].filter(({ projectId }) => projectId === project.id)
  // A machine out of service stays if it has a mark that day, even one on another project, so its
  // recorded work can still be reached.
  const listed = machines.filter(({ id, active }) => active || marks.has(id))
  const nameElsewhere = (mark: EquipmentDay | undefined) =>
    !mark || mark.projectId === project.id ? undefined : (projects.get(mark.projectId)?.name ?? 'مشروع آخر')

  // The key holds the day and the daily rate, so a change of either mounts a fresh line and text
  // half typed for another day or price is dropped.
  return (
    <Panel
      title="المعدات العاملة"
      icon="toolbox"
      hint={`عملت ${here.length} · ${written(sumOf(here, equipmentCharge))}`}
    >
      {listed.length === 0 && <NoMachines areStopped={machines.length > 0} />}
      {listed.map((machine) => (
        <MachineLine
          key={`${project.id} ${day} ${machine.id} ${machine.dailyRate}`}
          machine={machine}
          projectId={project.id}
          day={day}
          mark={marks.get(machine.id)}
          elsewhere={nameElsewhere(marks.get(machine.id))}
          service={services?.get(machine.id)}
          mayMark={mayMark}
          onEdit={onEdit}
        />
      ))}
    </Panel>
  )
}

function NoMachines({ areStopped }: { areStopped: boolean }) {
  return areStopped ? (
    <PanelEmpty
      title="لا معدات في الخدمة"
      body="كل المعدات خارج الخدمة، وتعود أيّ منها من قائمة «معدات خارج الخدمة»."
    />
  ) : (
    <PanelEmpty title="لا معدات بعد" body="تُضاف كل معدة مرة، مؤجرة أو من معدات الشركة، بسعر اليوم." />
  )
}
