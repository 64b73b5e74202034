import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { StatementHero } from './StatementHero'

type SummaryFigure = { readonly label: string; readonly amount: MoneyAmount | undefined }

export type SummaryCardProps = {
  caption: string
  /** Absent while it loads, as are the lesser ones. */
  amount: MoneyAmount | undefined
  /** A state, in a word. */
  badge?: string
  /** Two or three lesser amounts, under a thin line. */
  figures?: readonly SummaryFigure[]
}

/** What a page's list comes to: one large amount, and what it is made of. */
export function SummaryCard({ caption, amount, badge, figures }: SummaryCardProps) {
  const decimals = useSetting('decimals')
  const unit = useSetting('currencySymbol')
  const write = (value: MoneyAmount | undefined) => (value === undefined ? '…' : formatMoney(value, decimals))
  return (
    <StatementHero
      caption={caption}
      value={write(amount)}
      symbol={unit}
      badge={badge}
      stats={figures?.map(({ label, amount: lesser }) => ({ label, value: write(lesser), unit }))}
    />
  )
}
