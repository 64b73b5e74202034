/** Which machines worked on a project on a day, and what their lessors are still to bill or be paid. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { saveEquipment } from '@/books/projects/machines/machines'
import { machineKind } from '@/core/projects/machines/equipment'
import { isUnderWay, type Project } from '@/core/projects/project'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { NoRunningProject } from '@/features/projects/daybook/NoRunningProject'
import { OutOfService } from '@/features/projects/daybook/OutOfService'
import { PaidTwice } from '@/features/projects/daybook/PaidTwice'
import { ProjectAndDay } from '@/features/projects/daybook/ProjectAndDay'
import { EditMachine, NewMachine } from '@/features/projects/machines/form/MachineForms'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useMachinesFor, useMachinesOn } from '@/store/views/machines'
import { useProjects } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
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
import { MachineWeek, useSettlement } from './MachineWeek'
import { WorkingMachines } from './WorkingMachines'

const TITLE = 'المعدات'

type MachinesAddress = { projectId?: RecordId; shownDay?: IsoDay }

/** On the given project, or else on the first that is under way. */
export function MachinesPage(address: MachinesAddress) {
  // The module gate stands outermost, so with equipment switched off the projects are not even
  // asked for.
  return (
    <ModuleGate module="equipment" title={TITLE} off={SWITCHED_OFF}>
      <Machines {...address} />
    </ModuleGate>
  )
}

function Machines({ projectId, shownDay }: MachinesAddress) {
  const projects = useProjects()
  // The address gives the starting project only. A projectId that changes while the page stays
  // mounted does not move it.
  const [chosen, choose] = useState(projectId)
  if (!projects) return <StatePage title={TITLE} />

  // A project that was chosen is taken even if it is not under way. An id that matches none, or no
  // id at all, falls back to the first one under way.
  const project = byId(projects).get(chosen ?? '') ?? projects.find(isUnderWay)
  if (!project) {
    return <NoRunningProject title={TITLE} body="أيام المعدات تُسجَّل على مشروع جارٍ، فافتح مشروعًا أولًا." />
  }
  // Daybook has no key, so choosing another project keeps the picked day and the rest of its
  // state.
  return (
    <Gated can="closeAccounts" title={TITLE}>
      <Daybook {...{ project, projects, shownDay }} onProject={choose} />
    </Gated>
  )
}

/**
 * Declared below MachinesPage but read only when that renders, by which time the whole module has
 * been evaluated.
 */
const SWITCHED_OFF = {
  icon: 'cube',
  title: 'المعدات غير مفعّلة',
  body: 'فعّلها من «نوع النشاط» في الإعدادات لتسجّل أيام المعدات على كل مشروع.',
} as const

type DaybookProps = {
  project: Project
  projects: readonly Project[]
  /** The day to open on, where a link names one. */
  shownDay: IsoDay | undefined
  onProject: (id: RecordId) => void
}

function Daybook({ project, projects, shownDay, onProject }: DaybookProps) {
  const { bottom } = useSafeAreaInsets()
  const decimals = useSetting('decimals')
  const { sell, manageExpenses } = useCapabilities()
  const mayWrite = useViewAs() === null
  // Marking a day needs the right to sell; adding, editing or returning a machine needs the right
  // to manage expenses as well.
  const mayManage = mayWrite && sell && manageExpenses
  const today = useCurrentDay()
  // Undefined stands for today, and a link whose day is not a valid one opens there too.
  const [picked, pick] = useState(isIsoDay(shownDay) ? shownDay : undefined)
  // If today is 2024-05-07, picking the 6th stores it, and picking the 7th stores undefined again.
  // An unpicked page therefore moves on with useCurrentDay, while a picked day stays where it is.
  const day = picked ?? today
  // Asked for the day alone, while the machines below depend on the project too.
  const marks = useMachinesOn(day)
  const machines = useMachinesFor(project.id, day)
  // Keeps the id and not the machine, so the form is filled from the current list. If the machine
  // drops out of that list, `edited` becomes undefined and the form closes.
  const [editing, edit] = useState<RecordId>()
  const edited = editing && byId(machines).get(editing)
  // A hook has to run on every render, so it stands before the early return and gets NO_ROWS until
  // the machines are there.
  const settlement = useSettlement(project, machines ?? NO_ROWS)
  // The sheet needs both lists; with one missing it could show a machine without its mark.
  if (!marks || !machines) return <StatePage title={TITLE} />

  // The notice and the edit form stand outside FormScroll, so they do not scroll away with the
  // sheet. MachineWeek is keyed by project and starts afresh for another one, though the
  // settlement it is given carries on. The edit form is keyed by machine, so one machine's typed
  // values do not turn up under another.
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle={project.name} back />
      <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}>
        <ProjectAndDay
          tourId="equipment.pick"
          {...{ projects, project, onProject, day }}
          onDay={(chosen) => pick(chosen === today ? undefined : chosen)}
        />
        <TourAnchor id="equipment.sheet">
          <WorkingMachines
            {...{ project, day, machines, marks }}
            mayMark={mayWrite && sell}
            onEdit={mayManage ? edit : undefined}
          />
        </TourAnchor>
        {mayManage && (
          <>
            <OutOfService
              title="معدات خارج الخدمة"
              icon="archive"
              rows={machines.filter(({ active }) => !active)}
              priceOf={(machine) =>
                `${machineKind(machine)} · ${formatMoney(machine.dailyRate, decimals)} لليوم`
              }
              action="أعدها للخدمة"
              onReturn={(machine) => saveEquipment({ ...machine, active: true })}
              onEdit={edit}
            />
            <TourAnchor id="equipment.new">
              <Entering />
            </TourAnchor>
          </>
        )}
        <TourAnchor id="equipment.week">
          <MachineWeek key={project.id} {...{ project, day, settlement }} />
        </TourAnchor>
        {manageExpenses && <PaidTwice kind="rent" projectId={project.id} />}
        <Muted size={12}>
          المعدات المؤجرة تُسجَّل على المؤجر أو تُدفع مصروفًا من نوع «إيجار معدات». معدات الشركة تُحمَّل على المشروع
          بسعر اليوم فقط، ولا تخرج من الخزينة. كلها في صفحة المشروع.
        </Muted>
      </FormScroll>
      {settlement.notice}
      {edited && <EditMachine key={edited.id} machine={edited} onDone={() => edit(undefined)} />}
      <ModuleTour id="equipment" />
    </Screen>
  )
}

/**
 * Holds its own open state, so opening or closing the form does not render the whole page again.
 * The button returns when the form reports that it is done.
 */
function Entering() {
  const { c } = useTheme()
  const [isOpen, setOpen] = useState(false)
  if (isOpen) return <NewMachine onDone={() => setOpen(false)} />
  return (
    <Button
      variant="secondary"
      icon={<LineIcon name="plus" size={18} color={c.ink} />}
      onPress={() => setOpen(true)}
    >
      معدة جديدة
    </Button>
  )
}

const styles = StyleSheet.create({ page: { gap: 14, paddingHorizontal: 16 } })
