/*
 * Stacks three panels about projects: overdue tranches, funds that run low and projects under way.
 * The outer component checks the module and the permission once for all three, and each panel then
 * reads its own list and vanishes when that is empty. Their rows meet in ProjectRow, which adds
 * the project's actions, so a row offers the same menu wherever it appears.
 */
import { router } from 'expo-router'
import type { ComponentProps } from 'react'

import { TRANCHE_STATE_LABEL } from '@/core/projects/contract/tranches'
import { type Project, projectStatus } from '@/core/projects/project'
import { OVERSPENT } from '@/features/projects/fund/fundReading'
import { useProjectActions } from '@/features/projects/useProjectActions'
import { useCapabilities } from '@/store/team/capabilities'
import { useLowFunds } from '@/store/views/funds'
import { useOverdueTranches, useProjectFigures, useProjects } from '@/store/views/projects'
import { useHasModule, useWords } from '@/store/views/settings'
import { Avatar } from '@/ui/panels/Avatar'
import { DateBadge } from '@/ui/panels/DateBadge'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * These cap the rows and not the badges: with 8 overdue tranches the panel counts 8 and draws the
 * first 5.
 */
const MOST_OVERDUE = 5
const MOST_LOW = 5
const MOST_RUNNING = 4

/** What is late on projects and which are under way, for a business that keeps them and whoever may open them. */
export function ProjectsPanel() {
  const { closeAccounts } = useCapabilities()
  const hasProjects = useHasModule('projects')
  // The panels are mounted only past this point, so their hooks do not read the projects for a
  // business or a user without access.
  if (!hasProjects || !closeAccounts) return null
  return (
    <>
      <OverdueTranches />
      <LowFunds />
      <RunningProjects />
    </>
  )
}

/**
 * The record is left out of the props because the row builds it from the project, and a caller
 * could otherwise pass one that does not match.
 */
type ProjectRowProps = { project: Project } & Omit<ComponentProps<typeof PanelRow>, 'record'>

/** Works out the figures of its own project: those of all of them are for the list. */
function ProjectRow({ project, ...row }: ProjectRowProps) {
  const owed = useProjectFigures(project)?.owed
  // Figures that are not there yet, and a debt of 0, both make closable false.
  return <PanelRow {...row} record={useProjectActions()(project, { owed, closable: Boolean(owed) })} />
}

function OverdueTranches() {
  const { c } = useTheme()
  const { projects } = useWords()
  const overdue = useOverdueTranches()
  if (overdue.length === 0) return null
  return (
    <Panel
      title="دفعات متأخرة"
      icon="calendar-date"
      tone="debt"
      hint="فات موعدها ولم تُقبض"
      count={overdue.length}
      action={{ label: projects, onPress: () => router.push('/projects') }}
    >
      {overdue.slice(0, MOST_OVERDUE).map(({ tranche, project }) => {
        // The id is the tranche's and not the project's, since one project may have several that
        // are late. The amount prefers what the invoice leaves uncovered: a tranche of 500 with
        // 200 uncovered shows 200, and one without an invoice shows 500.
        const { id, label, dueOn, state, invoice, value } = tranche
        return (
          <ProjectRow
            key={id}
            project={project}
            recordId={id}
            leading={dueOn && <DateBadge iso={dueOn} late />}
            title={`${label} · ${project.name}`}
            subtitle={`${project.customerName} · ${TRANCHE_STATE_LABEL[state]}`}
            subtitleColor={c.debt}
            trailing={<Amount value={invoice?.uncovered || value} tone={c.debt} />}
          />
        )
      })}
    </Panel>
  )
}

function LowFunds() {
  const { c } = useTheme()
  const { customer } = useWords()
  const funds = useLowFunds()
  if (funds.length === 0) return null
  return (
    <Panel
      title="العهدة قليلة"
      icon="wallet"
      tone="warn"
      hint={`اطلب من ال${customer} عهدة جديدة`}
      count={funds.length}
    >
      {funds.slice(0, MOST_LOW).map(({ project, left, overspent }) => {
        const { id, name } = project
        // One word serves the avatar and, as a key of the theme, the colour of the amount. The
        // amount is drawn without its sign, so a left of -30 reads 30 and the subtitle and colour
        // tell that it is overspent.
        const tone = overspent ? 'debt' : 'warn'
        return (
          <ProjectRow
            key={id}
            project={project}
            recordId={id}
            leading={<Avatar name={name} tone={tone} />}
            title={`العهدة قليلة: ${name}`}
            subtitle={overspent ? OVERSPENT : 'باقي'}
            subtitleColor={overspent ? c.debt : undefined}
            trailing={<Amount value={Math.abs(left)} tone={c[tone]} />}
          />
        )
      })}
    </Panel>
  )
}

function RunningProjects() {
  const { projects: title } = useWords()
  // Undefined until the projects are there, which the check below treats like an empty list.
  const running = useProjects()?.filter((project) => projectStatus(project) === 'active')
  // The first project stands for all: while its figures are missing the panel stays away, so that
  // rows are not drawn without their debts. The hook has to run even when there is no project,
  // hence the possibly undefined argument.
  const areFiguresThere = useProjectFigures(running?.[0]) !== undefined
  if (!running?.length || !areFiguresThere) return null
  return (
    <Panel
      title={`${title} الجارية`}
      icon="folder"
      count={running.length}
      action={{ label: 'الكل', onPress: () => router.push('/projects') }}
    >
      {running.slice(0, MOST_RUNNING).map((project) => (
        <RunningProject key={project.id} project={project} />
      ))}
    </Panel>
  )
}

function RunningProject({ project }: { project: Project }) {
  const { c } = useTheme()
  const { id, name, customerName } = project
  // Unknown figures count as no debt. Above 0 the subtitle ends in a word that leads to the amount
  // beside it, so the two must appear and disappear together.
  const owed = useProjectFigures(project)?.owed ?? 0
  return (
    <ProjectRow
      project={project}
      recordId={id}
      leading={<Avatar name={name} />}
      title={name}
      subtitle={owed > 0 ? `${customerName} · باقي` : customerName}
      trailing={owed > 0 && <Amount value={owed} tone={c.debt} />}
    />
  )
}
