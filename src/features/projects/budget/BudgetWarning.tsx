import type { CostKind } from '@/core/projects/costKinds'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useBudgetWarning } from '@/store/views/projects'
import { useHasModule } from '@/store/views/settings'
import { Hint } from '@/ui/forms/Hint'
import { useTheme } from '@/ui/theme/ThemeProvider'

type BudgetWarningProps = {
  /** The empty text for none. */
  projectId: RecordId
  kind: CostKind | null
  /** What saving the form adds to the project's costs: of a changed document, the difference. */
  amount: MoneyAmount
}

/** Says in a form that the cost would overrun its project's budget. It stops nothing. */
export function BudgetWarning({ projectId, kind, amount }: BudgetWarningProps) {
  const { c } = useTheme()
  const { seeCost, manageExpenses } = useCapabilities()
  const hasProjects = useHasModule('projects')
  const warning = useBudgetWarning(projectId, kind, amount)
  if (!warning || !hasProjects || !(seeCost || manageExpenses)) return null
  return <Hint tone={c.warn}>{warning}</Hint>
}
