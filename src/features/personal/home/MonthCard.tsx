/*
 * Sums up one month in a single large figure, with wording chosen to fit it, and adds income and
 * expense beneath once there is income.
 */
import { pfCurrency } from '@/core/personal/currencies'
import { monthShort, pfFigure } from '@/core/personal/moneyText'
import type { PfMonthTotals } from '@/core/personal/months'
import { counted, NOUNS } from '@/core/values/counted'
import type { IsoMonth } from '@/core/values/days'
import { useMonthTotals, usePersonalCurrencies } from '@/store/views/personal'
import { StatementHero } from '@/ui/panels/StatementHero'

/**
 * Stands in while the totals are not known, so the card keeps its place and reads as a month with
 * zero spent.
 */
const NOTHING_YET: PfMonthTotals = { income: 0, expense: 0, net: 0, missing: 0 }

/** What is left of the month's money. In a month without income yet, it is about what was spent. */
export function MonthCard({ month }: { month: IsoMonth }) {
  const { home } = usePersonalCurrencies()
  const { income, expense, net, missing } = useMonthTotals(month) ?? NOTHING_YET
  const unit = pfCurrency(home).symbol
  const name = monthShort(month)
  // The caption carries the sign that Math.abs takes off the figure: a net of -200 shows as 200
  // under the words for overspending, and a net of 0 as nothing left. It is used only when there
  // is income.
  const captionOfIncome = net < 0 ? `صرفت أكثر من دخلك في ${name}` : `بقي من دخل ${name}`
  return (
    <StatementHero
      caption={income > 0 ? captionOfIncome : `مصروفك في ${name}`}
      value={pfFigure(income > 0 ? Math.abs(net) : expense, home)}
      symbol={unit}
      note={missing > 0 ? `بلا سعر صرف: ${counted(missing, NOUNS.entry)} خارج هذه الأرقام.` : undefined}
      stats={
        income > 0
          ? [
              { label: 'دخل', value: pfFigure(income, home), unit },
              { label: 'مصروف', value: pfFigure(expense, home), unit },
            ]
          : undefined
      }
    />
  )
}
