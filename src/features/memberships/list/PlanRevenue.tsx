/*
 * Lists what each plan brought in from the first of the month to the current day, with the number
 * of terms sold beside the total.
 */
import { counted, NOUNS } from '@/core/values/counted'
import { startOfMonth } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { usePlanRevenue } from '@/store/views/memberships'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What each plan was sold for since the month began. */
export function PlanRevenue() {
  const { c } = useTheme()
  const today = useCurrentDay()
  // Both ends come from the same day: on the 17th the range runs from the 1st to the 17th, and a
  // new month starts it over.
  const plans = usePlanRevenue(startOfMonth(today), today)
  // Undefined means there is no answer yet and draws nothing. An empty list is an answer, and gets
  // the panel with its quiet line.
  if (!plans) return null
  return (
    <Panel title="الإيرادات حسب الخطة" icon="chart-2" hint="هذا الشهر">
      {plans.length === 0 && <Quiet>لم يُبع أي اشتراك هذا الشهر بعد.</Quiet>}
      <MoneyColumn amounts={plans.map(({ total }) => total)}>
        {plans.map(({ plan, terms, total }) => (
          <PanelRow
            key={plan}
            title={plan}
            subtitle={counted(terms, NOUNS.subscription)}
            trailing={<Amount value={total} tone={c.paid} />}
          />
        ))}
      </MoneyColumn>
    </Panel>
  )
}
