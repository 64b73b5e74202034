/*
 * Lists the money that passed between client and contractor in one panel, with the batches above
 * the returns and the returns in a softer colour. The returns keep the order in which the fund
 * gives them.
 */
import type { FundFigures } from '@/core/projects/fund/fundFigures'
import { formatDayShort } from '@/core/values/days'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What the client handed over, the latest first, and what went back to him. */
export function FundBatches({ fund: { batches, returns } }: { fund: FundFigures }) {
  const { c } = useTheme()
  // Batches alone decide whether the panel shows, and they alone make up its count; returns are
  // not counted.
  if (batches.length === 0) return null
  // The batches are copied before reversing, since reverse works in place and would reorder the
  // fund that the other panels read too.
  return (
    <Panel title="العُهد المستلمة" icon="hand-money" tone="paid" count={batches.length}>
      {[...batches].reverse().map(({ id, number, date, amount }) => (
        <PanelRow
          key={id}
          title={`عهدة رقم ${number}`}
          subtitle={formatDayShort(date)}
          trailing={<Amount value={amount} tone={c.paid} />}
        />
      ))}
      {returns.map(({ id, date, amount }) => (
        <PanelRow
          key={id}
          title="أُعيد إلى العميل"
          subtitle={formatDayShort(date)}
          trailing={<Amount value={amount} tone={c.inkSoft} />}
        />
      ))}
    </Panel>
  )
}
