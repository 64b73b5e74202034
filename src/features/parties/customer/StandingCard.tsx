/*
 * Turns a customer's ledger into one card: the balance with its label, then the age of the debt,
 * the note on his limit and his received cheques. The age and the note come as undefined when
 * there is nothing to say, and their lines are then left out.
 */
import { balanceReading } from '@/core/money/balanceReadings'
import { oldestDebtDays } from '@/core/wholesale/collections'
import { OpenCheques } from '@/features/parties/OpenCheques'
import { useCurrentDay } from '@/store/views/currentDay'
import { useMoneyText } from '@/store/views/moneyText'
import { useDebtor } from '@/store/views/parties'
import { Chip } from '@/ui/controls/Chip'
import { BalanceCard } from '@/ui/panels/figures'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { balanceLabel, debtAge, limitNote } from './accountStanding'
import type { CustomerLedger } from './CustomerPage'

/** The answer to the man at the counter: what he owes, since when, and whether he may take more. */
export function StandingCard({ ledger: { customer, rows, entries, owed } }: { ledger: CustomerLedger }) {
  const { c } = useTheme()
  const written = useMoneyText()
  const today = useCurrentDay()
  const debtor = useDebtor(customer.id)
  // A customer who is settled or in credit gets no date of an oldest debt, even if his rows hold
  // earlier debts.
  const since = owed > 0 ? oldestDebtDays(rows, entries).get(customer.id) : undefined
  const age = debtAge(since, debtor, today)
  // Takes the signed balance: limitNote counts a credit as zero debt, so it doesn't add to the
  // limit.
  const limit = limitNote(customer, owed, written)
  const { amount, tone } = balanceReading(owed)
  return (
    <BalanceCard label={balanceLabel(owed)} amount={amount} tone={tone === 'text-debt' ? c.debt : c.paid}>
      {age && (
        <Text size={13} align="center" tone={debtor?.overdue ? c.debt : c.muted}>
          {age}
        </Text>
      )}
      {limit && <Chip tone={limit.tone}>{limit.text}</Chip>}
      <OpenCheques kind="received" partyId={customer.id} />
    </BalanceCard>
  )
}
