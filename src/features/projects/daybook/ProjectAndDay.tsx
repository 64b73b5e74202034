/*
 * Lets the user choose a project and a day for a page of working days. It keeps no state: both
 * values come in as props and each choice goes back through `onProject` or `onDay`, so the page
 * owns them.
 */
import { StyleSheet } from 'react-native'

import { isUnderWay, type Project } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { projectOption } from '@/features/projects/projectOption'
import { useCurrentDay } from '@/store/views/currentDay'
import { TourAnchor } from '@/ui/page/tourSlots'
import { DayStrip } from '@/ui/pickers/DayStrip'
import { Picker } from '@/ui/pickers/Picker'

type ProjectAndDayProps = {
  tourId: string
  projects: readonly Project[]
  project: Project
  onProject: (id: RecordId) => void
  day: IsoDay
  onDay: (day: IsoDay) => void
}

/** What a page of working days is about. A finished project is offered only while it is the one on show. */
export function ProjectAndDay({ tourId, projects, project, onProject, day, onDay }: ProjectAndDayProps) {
  // The project on show must stay among the options, or the picker would hold a value that it
  // cannot name. With A under way and B finished, showing B offers both, and showing A offers A
  // alone.
  const offered = projects.filter((other) => other.id === project.id || isUnderWay(other))
  return (
    <TourAnchor id={tourId} style={styles.part}>
      <Picker
        label="المشروع"
        flow={false}
        value={project.id}
        options={offered.map(projectOption)}
        onChange={onProject}
      />
      <DayStrip day={day} today={useCurrentDay()} future onChange={onDay} />
    </TourAnchor>
  )
}

const styles = StyleSheet.create({ part: { gap: 14 } })
