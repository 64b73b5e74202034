/** The office's book of day labour: who came to a project on a day, and what the workers are owed. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { saveWorker } from '@/books/projects/labour/workers'
import { isUnderWay, type Project } from '@/core/projects/project'
import type { LabourDay, Worker } from '@/core/projects/site/labour'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { NoRunningProject } from '@/features/projects/daybook/NoRunningProject'
import { OutOfService } from '@/features/projects/daybook/OutOfService'
import { PaidTwice } from '@/features/projects/daybook/PaidTwice'
import { ProjectAndDay } from '@/features/projects/daybook/ProjectAndDay'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useLabourOn } from '@/store/views/labour'
import { useWorkers } from '@/store/views/lists'
import { useProjects } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { LineIcon } from '@/ui/icons/LineIcon'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Gated } from '@/ui/page/Gated'
import { ModuleGate } from '@/ui/page/ModuleGate'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AttendancePanel } from './AttendancePanel'
import { useWagePayment } from './useWagePayment'
import { WeekPanel } from './WeekPanel'
import { EditWorker, NewWorker } from './WorkerForm'

const TITLE = 'اليومية'

/** On the given project, or else on the first that is under way. */
export function LabourPage({ projectId }: { projectId?: RecordId }) {
  return (
    <ModuleGate module="dailyLabour" title={TITLE} off={SWITCHED_OFF}>
      <Labour projectId={projectId} />
    </ModuleGate>
  )
}

/**
 * Loads the lists and settles the project and the day before the book is drawn. All hooks run
 * above the first early return, so their order stays the same between renders.
 */
function Labour({ projectId }: { projectId: RecordId | undefined }) {
  const projects = useProjects()
  const workers = useWorkers()
  const today = useCurrentDay()
  // Undefined means that the page follows the current day. Picking today stores undefined again
  // instead of the date, so a page left open moves on when useCurrentDay does, while another
  // picked day stays put.
  const [pickedDay, setDay] = useState<IsoDay>()
  const day = pickedDay ?? today
  // These are the marks of the day on all projects, not only on the chosen one. The sheet needs
  // them to tell that a man is at another project.
  const marks = useLabourOn(day)
  // The prop only gives the first value. Once mounted, the project changes through onProject, and
  // a later change of the prop has no effect.
  const [chosen, choose] = useState(projectId)
  // Undefined means still loading, which differs from an empty list: with no projects at all the
  // code goes on to the page that asks for one to be opened.
  if (!projects || !workers || !marks) return <StatePage title={TITLE} />

  // A chosen project is shown even when it is not under way. Only if nothing is chosen, or the id
  // is not in the list, does the first running project take its place.
  const project = byId(projects).get(chosen ?? '') ?? projects.find(isUnderWay)
  if (!project) {
    return <NoRunningProject title={TITLE} body="اليومية تُسجَّل على مشروع جارٍ، فافتح مشروعًا أولًا." />
  }
  return (
    <Gated can="closeAccounts" title={TITLE}>
      <Book
        {...{ project, projects, workers, marks, day }}
        onProject={choose}
        onDay={(picked) => setDay(picked === today ? undefined : picked)}
      />
    </Gated>
  )
}

/**
 * Declared below the component that uses it, which works because it is read when LabourPage
 * renders, after the whole module has run.
 */
const SWITCHED_OFF = {
  title: 'اليومية غير مفعّلة',
  body: 'فعّلها من «نوع النشاط» في الإعدادات لتسجّل عمال اليومية على كل مشروع.',
}

type BookProps = {
  project: Project
  projects: readonly Project[]
  workers: readonly Worker[]
  /**
   * The marks of `day` across all projects.
   */
  marks: readonly LabourDay[]
  day: IsoDay
  onProject: (id: RecordId) => void
  onDay: (day: IsoDay) => void
}

/**
 * Draws the book once everything is loaded. The tender and the payment are held here and not in
 * WeekPanel, because the notice of a payment is drawn outside the scroll, over the page. WeekPanel
 * is keyed by the project and starts afresh when it changes, while the state held here carries on.
 */
function Book({ project, projects, workers, marks, day, onProject, onDay }: BookProps) {
  const { bottom } = useSafeAreaInsets()
  const decimals = useSetting('decimals')
  const { sell, manageExpenses } = useCapabilities()
  // Any value but null makes the book read-only: no marking, no hiring, and WeekPanel makes the
  // same check before it offers to pay.
  const mayWrite = useViewAs() === null
  // Hiring asks for more than marking does. Marking needs `sell` alone, so a cashier who has it
  // without `manageExpenses` can tick attendance but sees neither the form for a new worker nor
  // the stopped ones.
  const mayHire = mayWrite && sell && manageExpenses
  // Holds the id and not the worker, so the sheet is given the worker as he now stands in the
  // list. If the id is no longer found, `edited` is undefined and no sheet is drawn.
  const [editing, edit] = useState<RecordId>()
  const edited = editing && byId(workers).get(editing)
  // What is typed about the means of payment lives in these fields, and useTender reads and
  // changes them through `fields` and `type`. One tender serves all the pay buttons on the page.
  const { fields, type } = useTypedFields(() => USUAL_TENDER)
  const tender = useTender('out', fields, type, { asksDrawer: true })
  const { method, bankAccountId, drawer, drawerOf } = tender
  // The drawer is chosen for one payment. The page may stay open into the next shift.
  const payment = useWagePayment({ project, method, bankAccountId, drawerOf }, () => drawer.choose(''))

  return (
    <Screen>
      <PageHeader title={TITLE} subtitle={project.name} back />
      <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}>
        <ProjectAndDay tourId="labour.pick" {...{ projects, project, onProject, day, onDay }} />
        <TourAnchor id="labour.sheet">
          <AttendancePanel
            {...{ project, projects, day, workers, marks }}
            mayMark={mayWrite && sell}
            onEdit={mayHire ? edit : undefined}
          />
        </TourAnchor>
        {mayHire && (
          <>
            <OutOfService
              title="متوقفون عن العمل"
              icon="user-cross-rounded"
              rows={workers.filter(({ active }) => !active)}
              priceOf={({ dailyWage }) => `اليومية ${formatMoney(dailyWage, decimals)}`}
              action="أرجعه للعمل"
              onReturn={(worker) => saveWorker({ ...worker, active: true })}
              onEdit={edit}
            />
            <TourAnchor id="labour.new">
              <Hiring />
            </TourAnchor>
          </>
        )}
        <TourAnchor id="labour.week">
          <WeekPanel key={project.id} {...{ project, day, tender, payment }} />
        </TourAnchor>
        {manageExpenses && <PaidTwice kind="wage" projectId={project.id} />}
        <Muted size={12}>
          الأسبوع من السبت إلى الجمعة. ما يُدفع يُسجَّل مصروفًا من نوع «أجور يومية» على المشروع، ويظهر في صفحة
          المشروع.
        </Muted>
      </FormScroll>
      {payment.notice}
      {edited && <EditWorker key={edited.id} worker={edited} onDone={() => edit(undefined)} />}
      <ModuleTour id="labour" />
    </Screen>
  )
}

/**
 * Shows either the button or the form in its place. The form is mounted only while open, and both
 * saving and cancelling end in onDone, which brings the button back.
 */
function Hiring() {
  const { c } = useTheme()
  const [isOpen, setOpen] = useState(false)
  if (isOpen) return <NewWorker onDone={() => setOpen(false)} />
  return (
    <Button
      variant="soft"
      icon={<LineIcon name="plus" size={18} color={c.accentFg} />}
      onPress={() => setOpen(true)}
    >
      عامل جديد
    </Button>
  )
}

const styles = StyleSheet.create({ page: { gap: 14, paddingHorizontal: 16 } })
