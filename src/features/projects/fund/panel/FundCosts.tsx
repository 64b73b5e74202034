/*
 * Lists the costs of a fund in a folded panel, each with its kind and day. The rows are a reversed
 * copy, so the order of the shared fund stays as it was. When there are too many to unfold here,
 * the fold gets a way to the statement to date instead.
 */
import { costKindLabel } from '@/core/projects/costKinds'
import type { FundFigures } from '@/core/projects/fund/fundFigures'
import type { RecordId } from '@/core/records/record'
import { formatDayShort } from '@/core/values/days'
import { Folded } from '@/features/projects/Folded'
import { openFundToDate } from '@/features/projects/fund/openStatement'
import { useMoneyText } from '@/store/views/moneyText'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type FundCostsProps = { projectId: RecordId; fund: FundFigures }

/** More take too long to draw on the project's page. The statement to date lists any number. */
const MOST_UNFOLDED = 60

/** What was spent of the client's money, the latest first. */
export function FundCosts({ projectId, fund: { lines } }: FundCostsProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  if (lines.length === 0) return null
  // At 60 lines onAll is left undefined; from 61 on it opens the statement. A negative amount is
  // written as a deduction without its sign: -200 reads as 200 deducted, in the warning colour.
  return (
    <Panel title="المصروفات من العهدة" icon="wallet-money" count={lines.length}>
      <Folded
        rows={[...lines].reverse()}
        onAll={lines.length > MOST_UNFOLDED ? () => openFundToDate(projectId) : undefined}
      >
        {({ label, kind, date, amount }) => (
          <PanelRow
            title={label}
            subtitle={`${costKindLabel(kind)} · ${formatDayShort(date)}`}
            trailing={
              amount < 0 ? (
                <Text bold size={14} tone={c.warn}>{`يُخصم ${written(-amount)}`}</Text>
              ) : (
                <Amount value={amount} />
              )
            }
          />
        )}
      </Folded>
    </Panel>
  )
}
