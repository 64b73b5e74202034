/*
 * Lists the workers for one project and day, with the head count and wages of that project in the
 * title. The day's marks come in for all projects: those made here feed the title, and the full
 * set decides who is listed and who is shown as being elsewhere. Ticking and wages are left to
 * AttendanceRow.
 */
import type { Project } from '@/core/projects/project'
import { type LabourDay, type Worker, wagesOf, workersOn } from '@/core/projects/site/labour'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { useMoneyText } from '@/store/views/moneyText'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { AttendanceRow } from './AttendanceRow'

type AttendancePanelProps = {
  project: Project
  projects: readonly Project[]
  day: IsoDay
  workers: readonly Worker[]
  /** All that were made on that day, on whichever project. */
  marks: readonly LabourDay[]
  mayMark: boolean
  onEdit?: (workerId: RecordId) => void
}

/** Who came to a project on a day, and at what wage. */
export function AttendancePanel({
  project,
  projects,
  day,
  workers,
  marks,
  mayMark,
  onEdit,
}: AttendancePanelProps) {
  const written = useMoneyText()
  const names = byId(projects)
  const here = marks.filter(({ projectId }) => projectId === project.id)
  // Takes all marks and not `here`, or a worker marked on another project would look free.
  const listed = workersOn(workers, marks)
  // The fallback name matters: AttendanceRow reads undefined as "marked here", so a project
  // missing from `projects` must still give some text.
  const nameElsewhere = ({ projectId }: LabourDay) =>
    projectId === project.id ? undefined : (names.get(projectId)?.name ?? 'مشروع آخر')

  // The day and project are part of each row's key, so a wage typed but not recorded doesn't carry
  // over to another day.
  return (
    <Panel title="من حضر" icon="user-check-rounded" hint={`حضر ${here.length} · ${written(wagesOf(here))}`}>
      {listed.length === 0 && <NoWorkers areStopped={workers.length > 0} />}
      {listed.map(({ worker, mark }) => (
        <AttendanceRow
          key={`${project.id} ${day} ${worker.id}`}
          worker={worker}
          projectId={project.id}
          day={day}
          mark={mark}
          elsewhere={mark && nameElsewhere(mark)}
          mayMark={mayMark}
          onEdit={onEdit}
        />
      ))}
    </Panel>
  )
}

/**
 * `areStopped` means that there are workers but none was listed.
 */
function NoWorkers({ areStopped }: { areStopped: boolean }) {
  return areStopped ? (
    <PanelEmpty
      title="لا عمال في الخدمة"
      body="كل العمال متوقفون عن العمل، ويعود أيّ منهم من قائمة «متوقفون عن العمل»."
    />
  ) : (
    <PanelEmpty title="لا عمال بعد" body="يُضاف كل عامل مرة باسمه ويوميته، ثم يُعلَّم حضوره كل يوم." />
  )
}
