/** What can be done on the page of a project: its next invoice, what is filed under it, and in a menu the rest. */
import { router } from 'expo-router'

import type { Project } from '@/core/projects/project'
import { useProjectActions } from '@/features/projects/useProjectActions'
import { useCapabilities } from '@/store/team/capabilities'
import { useProjectFigures } from '@/store/views/projects'
import { useHasModule } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { type PageAction, ProjectActions } from '@/ui/controls/ProjectActions'
import { TourAnchor } from '@/ui/page/tourSlots'
import type { RowAction } from '@/ui/rows/rowRecord'

/**
 * Site work fills the tiles first, and it has up to three pages, so with all of them offered no
 * menu action becomes a tile.
 */
const MOST_TILES = 3

/**
 * The short label is preferred because a tile has little room; an action without one uses its full
 * label.
 */
const asTile = ({ key, label, short = label, icon, onPress }: RowAction): PageAction => ({
  key,
  label: short,
  icon,
  onPress,
})

export function PageActions({ project }: { project: Project }) {
  const hasProjects = useHasModule('projects')
  // Undefined until the figures are loaded, which the actions have to accept.
  const owed = useProjectFigures(project)?.owed
  const siteWork = useSiteWork(project)
  // The answer may come without a menu; the empty list then lets the filters and the search below
  // run as usual.
  const { menu = [] } = useProjectActions()(project, {
    owed,
    closable: owed !== 0,
    // Replaces the page and does not push, so going back does not lead to the deleted project.
    // Without the projects module the customer's page is the one to land on.
    onDeleted: () =>
      hasProjects
        ? router.replace('/projects')
        : router.replace({ pathname: '/customer/[id]', params: { id: project.customerId } }),
  })
  // The 'new' action is already the primary button, so it is kept out of both the tiles and the
  // menu.
  const lesser = menu.filter(({ key }) => key !== 'new')
  // Destructive actions are never made into tiles. They stay in the menu, where they are marked as
  // danger.
  const harmless = lesser.filter(({ destructive }) => !destructive)
  // With two site pages and four harmless actions, the first of the four takes the last tile and
  // the other three go to the menu with the destructive ones.
  const tiles = [...siteWork, ...harmless.map(asTile)].slice(0, MOST_TILES)
  // Works because asTile keeps the key of the action, so what already shows as a tile is not
  // repeated in the menu.
  const isTile = (key: string) => tiles.some((tile) => tile.key === key)
  return (
    <TourAnchor id="project.actions">
      <ProjectActions
        primary={menu.find(({ key }) => key === 'new')}
        tiles={tiles}
        more={lesser
          .filter(({ key }) => !isTile(key))
          .map((action) => ({ ...action, danger: action.destructive }))}
      />
    </TourAnchor>
  )
}

/** The pages on which costs and days are filed under the project. */
function useSiteWork({ id: project }: Project): PageAction[] {
  const { manageExpenses } = useCapabilities()
  const maySpend = useViewAs() === null && manageExpenses
  // The list is built in full on every render because its entries call hooks. In the first one
  // useHasModule must stay to the left of maySpend: the other way round, a false maySpend would
  // skip the hook and change the number of hooks between renders.
  const pages = [
    {
      isOffered: useHasModule('projects') && maySpend,
      label: 'مصروف',
      icon: 'wallet-money',
      href: { pathname: '/expenses', params: { new: '1', project } },
    },
    {
      isOffered: useHasModule('dailyLabour'),
      label: 'اليومية',
      icon: 'user-hand-up',
      href: { pathname: '/labour', params: { project } },
    },
    {
      isOffered: useHasModule('equipment'),
      label: 'المعدات',
      icon: 'toolbox',
      href: { pathname: '/equipment', params: { project } },
    },
  ] as const
  // An empty array adds nothing under flatMap, so pages that are not offered vanish and the rest
  // keep their order.
  return pages.flatMap(({ isOffered, href, label, icon }) =>
    isOffered ? { key: label, label, icon, onPress: () => router.push(href) } : [],
  )
}
