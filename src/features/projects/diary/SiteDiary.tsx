/** The diary of a project's site: what was done on each day, beside the day's labour and expenses. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Project } from '@/core/projects/project'
import type { DiaryDay } from '@/core/projects/site/siteDiary'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { useDiaryDays, useSiteProjects, useSiteScope } from '@/store/views/sites'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { Card } from '@/ui/page/Card'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { RecordList } from '@/ui/rows/RecordList'
import { Muted } from '@/ui/text/Muted'
import { DayCard } from './DayCard'
import { DiaryEditor } from './DiaryEditor'

const TITLE = 'يوميات الموقع'

/**
 * Shown to an engineer whose list lacks the project. It speaks of his team because his list may
 * leave out a project that does exist.
 */
const NOT_HIS = { title: 'هذا المشروع ليس من مشاريعك', body: 'ترى يوميات المشاريع التي أنت في فريقها فقط.' }

const GONE = { title: 'هذا المشروع غير موجود', body: 'ربما حُذف من جهاز آخر.' }

type DiaryAddress = {
  projectId: RecordId
  /** Opens the editor on that day. */
  date?: string
}

/**
 * The permission check wraps a separate component, which keeps the reading of projects and days
 * inside the gate.
 */
export function SiteDiary(address: DiaryAddress) {
  return (
    <Gated can="siteWork" title={TITLE}>
      <DiaryOfProject {...address} />
    </Gated>
  )
}

function DiaryOfProject({ projectId, date }: DiaryAddress) {
  const { engineer } = useSiteScope()
  const projects = useSiteProjects()
  const days = useDiaryDays(projectId)
  // Either list missing means still loading. This must come before the lookup, or a project would
  // be called gone while its list is on the way.
  if (!projects || !days) return <StatePage title={TITLE} />

  const project = byId(projects).get(projectId)
  if (!project) return <StatePage title={TITLE} empty={engineer ? NOT_HIS : GONE} />
  // The address may carry any text as a date; one that is not a proper day counts as none, and the
  // page opens without the editor.
  return <Diary project={project} days={days} date={isIsoDay(date) ? date : undefined} />
}

type DiaryProps = { project: Project; days: readonly DiaryDay[]; date: IsoDay | undefined }

const dateOf = ({ date }: DiaryDay) => date

function Diary({ project, days, date }: DiaryProps) {
  const today = useCurrentDay()
  // While the app is viewed as someone else nothing can be written: the button, the links on the
  // cards and the editor all depend on this.
  const mayWrite = useViewAs() === null
  // `written` is the day being edited, or undefined when the editor is closed. A later day is
  // pulled back to today: if today is 2024-05-10, 2024-05-07 stays and 2024-05-12 becomes
  // 2024-05-10. Comparing as text works because the days are zero-padded. The address is read on
  // mounting only, so closing the editor does not open it again.
  const [written, write] = useState(date && date < today ? date : date && today)
  // A day may be listed for its labour or expenses alone, so the entry itself is asked for before
  // the button offers to change it.
  const hasToday = days.some((day) => day.date === today && day.entry)
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle={[project.name, project.site].filter(Boolean).join(' · ')} back />
      <RecordList
        rows={days}
        keyOf={dateOf}
        head={
          mayWrite ? (
            <View style={styles.head}>
              <Button onPress={() => write(today)}>
                {hasToday ? 'عدّل يومية اليوم' : 'اكتب يومية اليوم'}
              </Button>
            </View>
          ) : null
        }
        empty={
          <Card>
            <Muted>لا يوميات بعد. اكتب ما أُنجز في الموقع اليوم، وعدد العمال، والمواد، وأرفق الصور.</Muted>
          </Card>
        }
      >
        {(day) => (
          <DayCard
            day={day}
            projectId={project.id}
            isToday={day.date === today}
            onWrite={mayWrite ? () => write(day.date) : undefined}
          />
        )}
      </RecordList>
      {written && mayWrite && (
        <DiaryEditor project={project} day={written} onClose={() => write(undefined)} />
      )}
    </Screen>
  )
}

const styles = StyleSheet.create({ head: { paddingHorizontal: 16, paddingBottom: 14 } })
