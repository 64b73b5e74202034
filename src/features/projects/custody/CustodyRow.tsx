/*
 * Turns one custody and its standing into a list row: a title, a line of facts and a colour for
 * that line. Balance and last day are handed in by the caller; only the decimals and the theme are
 * read here. Facts that do not apply become falsy values and are filtered out before joining.
 */
import { custodyBalanceLine, type StaffCustody } from '@/core/projects/site/custody'
import { formatDay, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Avatar } from '@/ui/panels/Avatar'
import { PanelRow } from '@/ui/panels/PanelRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { useTheme } from '@/ui/theme/ThemeProvider'

type CustodyRowProps = {
  custody: StaffCustody
  balance: MoneyAmount
  lastOn?: IsoDay
  record: RowRecord
}

/** A custody in the list of them all. */
export function CustodyRow({ custody, balance, lastOn, record }: CustodyRowProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { id, holderName, title, closedAt, limit } = custody
  // Exactly at the limit is still within it: with a limit of 500, a balance of 500 is not over and
  // 501 is. A missing or zero limit never counts as exceeded.
  const isOver = Boolean(limit && balance > limit)
  const facts = [
    closedAt && 'مقفلة',
    // A movement of a closed one may have been deleted or corrected since.
    (!closedAt || balance !== 0) && custodyBalanceLine(balance, decimals),
    lastOn ? `آخر حركة ${formatDay(lastOn)}` : 'لا حركات',
    balance < 0 ? 'صرف أكثر مما استلم' : isOver && 'فوق حد العهدة',
  ]
  // Used only when the balance is not negative, since the debt colour is chosen first.
  const warning = isOver ? c.warn : undefined
  return (
    <PanelRow
      recordId={id}
      record={record}
      leading={<Avatar name={holderName} />}
      title={title ? `${holderName} · ${title}` : holderName}
      subtitle={facts.filter(Boolean).join(' · ')}
      subtitleColor={balance < 0 ? c.debt : warning}
      subtitleLines={2}
    />
  )
}
