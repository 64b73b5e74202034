/** Every project of the business: what the running ones are worth, and where each of them stands. */
import { router } from 'expo-router'
import { useDeferredValue, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { isClientFunded } from '@/core/projects/fund/fundTerms'
import { type Project, projectStatus } from '@/core/projects/project'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { StartHere } from '@/features/onboarding/checklist/StartHere'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { projectsTourFor } from '@/features/onboarding/tours/texts/servicesTours'
import { useCapabilities } from '@/store/team/capabilities'
import {
  useOverdueTranches,
  useProjectFigures,
  useProjects,
  useProjectsFigures,
} from '@/store/views/projects'
import { useHasModule, useSetting, useWords } from '@/store/views/settings'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { LineIcon } from '@/ui/icons/LineIcon'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Stat } from '@/ui/panels/Stat'
import { RecordList } from '@/ui/rows/RecordList'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ProjectCard } from './ProjectCard'

/**
 * Each value but 'all' is compared with what projectStatus returns, so it must be spelled as that
 * status is.
 */
const FILTERS = [
  { value: 'active', label: 'جارٍ' },
  { value: 'paused', label: 'متوقف' },
  { value: 'done', label: 'مكتمل' },
  { value: 'all', label: 'الكل' },
] as const

/**
 * Taken from the list itself, so an option added above widens the type of the filter state too.
 */
type Filter = (typeof FILTERS)[number]['value']

/**
 * The route has an id segment, which must be filled even though a new project has no id yet.
 */
const openForm = () => router.push({ pathname: '/project/new/[id]', params: { id: '_' } })

/**
 * The hooks that read projects and figures sit in ProjectBook, beneath the gate; out here only the
 * title is read.
 */
export function Projects() {
  const { projects } = useWords()
  return (
    <Gated can="closeAccounts" title={projects}>
      <ProjectBook />
    </Gated>
  )
}

function ProjectBook() {
  const { c } = useTheme()
  const words = useWords()
  const { sell } = useCapabilities()
  const hasProjects = useHasModule('projects')
  const tour = projectsTourFor(useSetting('businessType'))
  const projects = useProjects()
  // The first project's figures stand for the whole list: while they are undefined, a list with
  // rows waits on the state page below.
  const areFiguresThere = useProjectFigures(projects?.[0]) !== undefined
  const overdue = useOverdueTranches()
  const [filter, setFilter] = useState<Filter>('active')
  // Each card asks whether its project is late, hence a set. Two overdue tranches of one project
  // leave a single id in it.
  const late = useMemo(() => new Set(overdue.map(({ project }) => project.id)), [overdue])

  // With the module off, a business that already has projects still sees them; the notice shows
  // for an empty list alone. While the projects are undefined this test fails, and the next one
  // takes over.
  if (!hasProjects && projects?.length === 0) {
    return (
      <StatePage
        title={words.projects}
        empty={{ title: `${words.projects} غير مفعّلة`, body: 'فعّلها من «نوع النشاط» في الإعدادات.' }}
      />
    )
  }
  // An empty list has to get past this check, as it has no first project whose figures could
  // arrive.
  if (!projects || (projects.length > 0 && !areFiguresThere)) return <StatePage title={words.projects} />

  // Taken from all projects whatever the filter, so the subtitle and the totals stay the same when
  // another segment is chosen.
  const running = projects.filter((project) => projectStatus(project) === 'active')
  // 'all' is not a status, so it skips the comparison and would otherwise match nothing.
  const shown = filter === 'all' ? projects : projects.filter((project) => projectStatus(project) === filter)
  return (
    <Screen>
      <PageHeader
        title={words.projects}
        subtitle={running.length > 0 ? `قيد التنفيذ: ${running.length}` : undefined}
        back
        action={
          sell && (
            <TourAnchor id="projects.new">
              <IconButton label={words.projectNew} onPress={openForm}>
                <LineIcon name="plus" size={22} color={c.accentFg} />
              </IconButton>
            </TourAnchor>
          )
        }
      />
      {projects.length === 0 ? (
        <ColumnScroll underHeader>
          <StartHere tourId="projects.checklist" />
          <NoProjects onAdd={sell ? openForm : undefined} />
        </ColumnScroll>
      ) : (
        <RecordList
          rows={shown}
          keyOf={({ id }) => id}
          question={filter}
          tourId="projects.list"
          head={
            <View style={styles.head}>
              <StartHere tourId="projects.checklist" />
              <Totals running={running} />
              <Segmented options={FILTERS} value={filter} onChange={setFilter} />
            </View>
          }
          empty={<EmptyState title={`لا ${words.projectsBare} هنا.`} />}
        >
          {(project) => <ProjectCard project={project} isLate={late.has(project.id)} />}
        </RecordList>
      )}
      <ModuleTour id={tour} />
    </Screen>
  )
}

/**
 * Without onAdd the action's label is undefined as well, so somebody who may not sell gets the
 * text and no way to the form.
 */
function NoProjects({ onAdd }: { onAdd?: () => void }) {
  const words = useWords()
  const businessType = useSetting('businessType')
  // The freelance text comes first, whatever word the business uses for a project. For the others
  // that word decides between the text on contract and profit and the one on fees and payments.
  const body =
    businessType === 'freelance'
      ? 'مشروع لكل عمل، بسعره ودفعاته.'
      : words.project === 'مشروع'
        ? 'ملف لكل مشروع، بعقده وربحه.'
        : 'ملف لكل عمل، بأتعابه ودفعاته.'
  return (
    <EmptyState
      icon="folder"
      title={`لا ${words.projectsBare} بعد`}
      body={body}
      action={onAdd && words.projectNew}
      onAction={onAdd}
    />
  )
}

/** Over the running projects. They are added up once the page is on screen. */
function Totals({ running }: { running: readonly Project[] }) {
  const { c } = useTheme()
  const words = useWords()
  const { seeCost } = useCapabilities()
  const decimals = useSetting('decimals')
  // The deferred value is false on the first render and true in the one that React schedules after
  // it. Until the figures come, the money tiles show '…'.
  const figures = useProjectsFigures(useDeferredValue(true, false))
  // Counts tranches, not projects: two overdue ones on the same project make 2. It covers all that
  // the hook returns and is not narrowed to `running`.
  const late = useOverdueTranches().length
  // Undefined while the figures are missing, which keeps "not known yet" apart from a real 0. Once
  // they are there, a project without an entry adds 0.
  const total = (of: 'contract' | 'collected' | 'owed' | 'profit', projects = running) =>
    figures && sumOf(projects, ({ id }) => figures.get(id)?.[of] ?? 0)
  // Where the client funds the work, its contract value is only an estimate of the cost.
  const priced = running.filter((project) => !isClientFunded(project))
  // Compares with undefined rather than testing for truth, so that a total of 0 is written as
  // money and not as '…'.
  const money = (amount: MoneyAmount | undefined) =>
    amount === undefined ? '…' : formatMoney(amount, decimals)
  // These two run over all running projects, client-funded ones included, while the contract and
  // collected tiles use `priced`. With one project of 150_000 and a funded one of 70_000, the
  // contracts tile has 150_000, yet both projects count in what is owed.
  const [owed, profit] = [total('owed'), total('profit')]
  return (
    <TourAnchor id="projects.tiles" style={styles.tiles}>
      <Stat label="عقود جارية" value={money(total('contract', priced))} />
      <Stat label="حُصّل منها" value={money(total('collected', priced))} tone={c.paid} />
      <Stat label={`باقي على ${words.customers}`} value={money(owed)} tone={owed ? c.debt : undefined} />
      {seeCost ? (
        <Stat label="الربح حتى الآن" value={money(profit)} tone={(profit ?? 0) < 0 ? c.debt : c.paid} />
      ) : (
        <Stat label="دفعات متأخرة" value={String(late)} tone={late > 0 ? c.warn : c.muted} />
      )}
    </TourAnchor>
  )
}

const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
