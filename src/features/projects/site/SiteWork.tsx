/** The site engineer's own page: the custody in his hand, his projects, and what became of the money. */
import { router } from 'expo-router'
import { type ReactNode, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { isUnderWay, type Project } from '@/core/projects/project'
import type { CustodyLine } from '@/core/projects/site/custody'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { SiteLabourSheet } from '@/features/projects/labour/SiteLabourSheet'
import { useHasModule } from '@/store/views/settings'
import { useCustodyFigures, useMyCustody, useSiteProjects } from '@/store/views/sites'
import { useViewAs } from '@/store/writes/viewAs'
import type { PageAction } from '@/ui/controls/ProjectActions'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PanelEmpty } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'
import { CustodyCard } from './CustodyCard'
import { MoveRow } from './MoveRow'
import { SiteCard } from './SiteCard'
import { SpendSheet } from './SpendSheet'

type SiteWorkProps = {
  /** Stands above all, and scrolls away with it. */
  head?: ReactNode
  /** Opens with the form for a spend, where there is a custody to spend from. */
  spend?: boolean
  aboveTabs?: boolean
}

/**
 * With 9 moves the first 8 show beside an action for the rest; with exactly 8 there is no action.
 */
const SHOWN_AT_FIRST = 8

/**
 * Joins the source to the id, so that two moves with the same id from different sources still get
 * separate keys.
 */
const keyOf = ({ source, id }: CustodyLine) => `${source} ${id}`

/**
 * Puts the custody, the projects and the moves in one scrolling list: the cards are its head and
 * the moves are its rows. The two sheets open from state kept here, which the tiles of a project
 * set.
 */
export function SiteWork({ head, spend = false, aboveTabs }: SiteWorkProps) {
  const projects = useSiteProjects()
  const custody = useMyCustody()
  const figures = useCustodyFigures(custody)
  const hasLabour = useHasModule('dailyLabour')
  const mayWrite = useViewAs() === null
  // The custody is undefined while it loads and null when there is none. Both become undefined
  // here, as does a closed one, so open is a custody that can still be spent from.
  const open = custody?.closedAt ? undefined : (custody ?? undefined)
  // The empty text is a spend whose project is still to be chosen.
  const [spendOn, setSpendOn] = useState<RecordId | undefined>(spend ? '' : undefined)
  const [labourOn, setLabourOn] = useState<Project>()
  const [showsAll, setShowsAll] = useState(false)
  // Stays undefined until the projects arrive, which tells loading apart from an engineer who is
  // on no running project.
  const running = projects?.filter(isUnderWay)

  // Copied before it is turned round, because reverse works in place and would disturb the order
  // inside figures.
  const moves = useMemo(() => figures && [...figures.lines].reverse(), [figures])
  // Built from the unfiltered projects and not from running, so that a move on a project no longer
  // under way can still show its name.
  const names = byId(projects)

  // Spending needs an open custody and a reader who may write, labour needs its module, and the
  // diary has no condition.
  const tilesOf = (project: Project): readonly PageAction[] => {
    const spending: PageAction = {
      key: 'spend',
      label: 'صرف من العهدة',
      icon: 'wallet-money',
      onPress: () => setSpendOn(project.id),
    }
    const labour: PageAction = {
      key: 'labour',
      label: 'اليومية',
      icon: 'user-hand-up',
      onPress: () => setLabourOn(project),
    }
    const diary: PageAction = {
      key: 'diary',
      label: 'يومية الموقع',
      icon: 'notebook',
      onPress: () => router.push({ pathname: '/site-diary/[project]', params: { project: project.id } }),
    }
    return [...(open && mayWrite ? [spending] : []), ...(hasLabour ? [labour] : []), diary]
  }

  // A project with nothing spent on it gets 0, for which SiteCard leaves the line out. The head
  // shows a loading card for the custody and another for the projects, as they arrive separately.
  const page = (
    <View style={styles.head}>
      {head}
      {custody === undefined ? <LoadingCard /> : <CustodyCard custody={custody} figures={figures} />}
      {!running && <LoadingCard />}
      {running?.length === 0 && (
        <EmptyState
          title="لم تُضَف إلى أي مشروع بعد."
          body="يضيفك صاحب النشاط إلى فريق المشروع من صفحة المشروع أو من «الفريق»."
        />
      )}
      {running?.map((project) => (
        <SiteCard
          key={project.id}
          project={project}
          spent={figures?.byProject.get(project.id) ?? 0}
          tiles={tilesOf(project)}
        />
      ))}
    </View>
  )
  const hasMore = (moves?.length ?? 0) > SHOWN_AT_FIRST
  // The form for a spend can be asked for from the first render, before anything has loaded; it
  // appears once the custody and the projects are there. spendOn is compared with undefined
  // because its empty text is falsy and yet means open. While the moves load, rows is undefined,
  // whereas a reader without a custody gets an empty list.
  return (
    <>
      <PanelList
        aboveTabs={aboveTabs}
        head={page}
        panel={
          custody
            ? {
                title: 'حركات عهدتي',
                icon: 'history',
                count: moves?.length || undefined,
                action: hasMore
                  ? { kind: 'here', label: showsAll ? 'أقل' : 'الكل', onPress: () => setShowsAll(!showsAll) }
                  : undefined,
              }
            : undefined
        }
        rows={custody ? (showsAll ? moves : moves?.slice(0, SHOWN_AT_FIRST)) : NO_ROWS}
        keyOf={keyOf}
        empty={
          custody ? (
            <PanelEmpty title="لا حركات بعد" body="تظهر هنا كل تغذية لعهدتك وكل ما صرفته منها وما أرجعته." />
          ) : null
        }
      >
        {(line) => <MoveRow line={line} project={names.get(line.projectId ?? '')?.name} divided />}
      </PanelList>
      {spendOn !== undefined && open && running && mayWrite && (
        <SpendSheet
          custody={open}
          projects={running}
          projectId={spendOn || undefined}
          onClose={() => setSpendOn(undefined)}
        />
      )}
      {labourOn && (
        <SiteLabourSheet project={labourOn} custody={open} onClose={() => setLabourOn(undefined)} />
      )}
    </>
  )
}

const styles = StyleSheet.create({ head: { gap: 14, paddingHorizontal: 16, paddingBottom: 14 } })
