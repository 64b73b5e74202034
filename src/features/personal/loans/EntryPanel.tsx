/*
 * Lists records of one loan as rows, each of which opens its record when pressed. A row shows the
 * transaction's amount in the transaction's own currency, and its subtitle adds in words what
 * counts on the loan where the two differ. The same panel serves the money that opened a loan and
 * the money that came back.
 */
import { router } from 'expo-router'

import { legRate } from '@/core/personal/loanInput'
import type { LoanEntry, PersonalLoan } from '@/core/personal/loans'
import { formatRate, pfMoneyText } from '@/core/personal/moneyText'
import { byId } from '@/core/records/lists'
import { formatDayShort } from '@/core/values/days'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { txnIcon } from '@/features/personal/pieces/txnLook'
import { recordHref } from '@/features/personal/rowActions/openRecord'
import { type PersonalBooks, usePersonalCurrencies } from '@/store/views/personal'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Tone } from '@/ui/theme/tones'

type EntriesProps = { loan: PersonalLoan; books: PersonalBooks }
type EntryPanelProps = EntriesProps & { title: string; tone?: Tone; entries: readonly LoanEntry[] }

/**
 * A count of 0 is passed as undefined, and a quiet line stands in for the rows.
 */
export function EntryPanel({ title, tone, entries, ...rest }: EntryPanelProps) {
  return (
    <Panel title={title} tone={tone} count={entries.length || undefined}>
      {entries.length === 0 && <Quiet>لم يُردّ منها شيء بعد</Quiet>}
      {entries.map((entry) => (
        <EntryRow key={entry.txn.id} entry={entry} {...rest} />
      ))}
    </Panel>
  )
}

function EntryRow({ entry, loan, books }: EntriesProps & { entry: LoanEntry }) {
  const { c } = useTheme()
  const { home } = usePersonalCurrencies()
  const { txn, role } = entry
  // Three outcomes: the account's name, a text for an id that the books no longer hold, or
  // undefined for a record without an account, which the title then words in its own way.
  const account = txn.accountId
    ? (byId(books.pfAccounts).get(txn.accountId)?.name ?? 'حساب محذوف')
    : undefined
  const isRepayment = role === 'repayment'
  return (
    <PanelRow
      leading={<PfTile icon={txnIcon(txn, books.pfCategories)} size={40} />}
      title={account ?? 'لم يمر بحساب'}
      subtitle={[formatDayShort(txn.on), countedWords(entry, loan, home), isRepayment && txn.note]
        .filter(Boolean)
        .join(' · ')}
      subtitleLines={2}
      trailing={<PfMoney value={txn.amount} currency={txn.currency} tone={isRepayment ? c.paid : c.ink} />}
      onPress={() => router.push(recordHref({ id: txn.id }))}
    />
  )
}

/** How much of a record counts on the loan, where that is not all of it. */
function countedWords({ txn, amount }: LoanEntry, { currency }: PersonalLoan, home: string): string {
  // The entry's amount is in the loan's currency and txn.amount in the transaction's, so the two
  // are compared only once the currencies are known to match.
  const counted = pfMoneyText(amount, currency)
  // With 300 of a 500 record counted, the words name the 300; with all 500 counted the text is
  // empty and the row's filter drops it.
  if (txn.currency === currency) return amount < txn.amount ? `منها ${counted} على هذه السلفة` : ''
  // Without a rate, the words give the counted amount alone.
  const rate = legRate(txn, home)
  return `يُحسب ${counted}${rate ? ` بسعر ${formatRate(rate)}` : ''}`
}
