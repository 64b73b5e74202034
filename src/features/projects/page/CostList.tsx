/** What was spent on a project, record by record. */
import { router } from 'expo-router'

import type { Project } from '@/core/projects/project'
import { type ProjectCostRow, projectCostRows } from '@/core/projects/projectCosts'
import type { RecordId } from '@/core/records/record'
import { formatDayShort } from '@/core/values/days'
import { Folded } from '@/features/projects/Folded'
import { useCapabilities } from '@/store/team/capabilities'
import { useHasModule, useWords } from '@/store/views/settings'
import { viewHook } from '@/store/views/view'
import { useViewAs } from '@/store/writes/viewAs'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'

/**
 * Caps the list but not the count in the title. With 75 costs the title says 75, Folded gets the
 * first 60, and its label says that the latest 60 are shown. That label holds only if
 * projectCostRows puts the newest first.
 */
const MOST_COSTS = 60

const useCostRows = viewHook((books, projectId: string) => {
  // Waits for both lists. Rows made from one of them would look like the full cost, or like a
  // project without any.
  if (!books.expenses || !books.purchases) return undefined
  return projectCostRows(projectId, books)
})

/**
 * Costs is a component of its own, so the rows are not worked out at all for someone who may not
 * see costs.
 */
export function CostList({ project }: { project: Project }) {
  const { seeCost } = useCapabilities()
  return seeCost ? <Costs projectId={project.id} /> : null
}

function Costs({ projectId: id }: { projectId: RecordId }) {
  const { projectThe } = useWords()
  const { manageExpenses } = useCapabilities()
  // Adding is offered only outside view-as mode and to those who manage expenses.
  const mayAdd = useViewAs() === null && manageExpenses
  const hasLabour = useHasModule('dailyLabour')
  const rows = useCostRows(id)
  // Undefined means not loaded yet and gives the loading card; an empty list is a real answer and
  // gives the empty note.
  if (!rows) return <LoadingCard />
  const add = () => router.push({ pathname: '/expenses', params: { new: '1', project: id } })
  // A count of zero is passed as undefined, so no 0 stands by the title. Row keys join kind and
  // id, which keeps a purchase and an expense apart even if their ids are equal.
  return (
    <Panel title={`مصاريف ${projectThe}`} icon="wallet-money" count={rows.length || undefined}>
      {rows.length === 0 && (
        <PanelEmpty
          title="لا مصاريف بعد"
          body={`كل مصروف أو شراء${hasLabour ? ' أو يومية' : ''} تختار له ${projectThe} يُحسب هنا.`}
          action={mayAdd ? 'سجّل مصروفًا' : undefined}
          onAction={add}
        />
      )}
      <Folded
        rows={rows.slice(0, MOST_COSTS).map((row) => ({ ...row, key: `${row.kind}:${row.id}` }))}
        more={rows.length > MOST_COSTS ? `عرض أحدث ${MOST_COSTS}` : undefined}
      >
        {(row) => (
          <PanelRow
            title={row.label}
            subtitle={formatDayShort(row.date)}
            trailing={<Amount value={row.amount} />}
            onPress={openerOf(row)}
          />
        )}
      </Folded>
    </Panel>
  )
}

/**
 * A purchase opens on its own page, an expense in the editor of the expenses page. Any other kind
 * gets undefined and so has nothing to open.
 */
function openerOf({ kind, id }: ProjectCostRow): (() => void) | undefined {
  if (kind === 'purchase') return () => router.push({ pathname: '/purchase', params: { id } })
  if (kind === 'expense') return () => router.push({ pathname: '/expenses', params: { edit: id } })
  return undefined
}
