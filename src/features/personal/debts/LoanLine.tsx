/*
 * Shows one loan as a row that opens the loan's own page. Whether anything is left decides the
 * whole look: an open loan shows what is left, its status and when it is due, a settled one its
 * full principal in a muted tone.
 */
import { router } from 'expo-router'

import { LOAN_STATUS_LABEL, loanDueWords, loanTitle, type PersonalLoan } from '@/core/personal/loans'
import { pfMoneyText } from '@/core/personal/moneyText'
import { formatDayShort } from '@/core/values/days'
import { LOAN_WORDS } from '@/features/personal/loans/sideWords'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { useCurrentDay } from '@/store/views/currentDay'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** A loan among those of one person. */
export function LoanLine({ loan }: { loan: PersonalLoan }) {
  const { c } = useTheme()
  const today = useCurrentDay()
  const { id, side, currency, principal, left, status, overdue, settledOn } = loan
  const isSettled = left === 0
  // The trim removes the space left at the end when settledOn is missing. For an open loan, empty
  // parts are filtered out so that no stray separator appears.
  const subtitle = isSettled
    ? `${pfMoneyText(principal, currency)} · سُدّدت ${settledOn ? formatDayShort(settledOn) : ''}`.trim()
    : [LOAN_WORDS[side].opened, LOAN_STATUS_LABEL[status], loanDueWords(loan, today)]
        .filter(Boolean)
        .join(' · ')
  // Money lent is coming back to the user and takes the paid tone, money borrowed the debt tone. A
  // settled loan uses neither.
  const owed = side === 'lent' ? c.paid : c.debt
  return (
    <PanelRow
      title={loanTitle(loan)}
      subtitle={subtitle}
      subtitleLines={2}
      subtitleColor={overdue ? c.debt : undefined}
      trailing={
        <PfMoney value={isSettled ? principal : left} currency={currency} tone={isSettled ? c.muted : owed} />
      }
      onPress={() => router.push({ pathname: '/personal/loan', params: { id } })}
    />
  )
}
