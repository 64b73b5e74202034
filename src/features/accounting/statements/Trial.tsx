/*
 * Shows the trial balance of a window: both sides' totals in a hero card, then one debit and
 * credit table for each kind of account. The hero's figures come from the statement as a whole,
 * while the tables split its rows by kind.
 */
import { ACCOUNT_KINDS } from '@/features/accounting/accountKinds'
import { openLedger } from '@/features/accounting/openLedger'
import { useTrialBalance } from '@/store/views/statements'
import { StatementHero } from '@/ui/panels/StatementHero'
import { Muted } from '@/ui/text/Muted'
import { SidesTable } from './SidesTable'
import type { StatementProps } from './statementProps'
import { useFigures } from './useFigures'

export function Trial({ window }: StatementProps) {
  const { write, symbol } = useFigures()
  const balance = useTrialBalance(window.from, window.to)
  if (!balance) return null

  const { rows, totalDebit, totalCredit, balanced } = balance
  return (
    <>
      <StatementHero
        caption="مجموع الطرفين"
        value={write(totalDebit)}
        symbol={symbol}
        badge={balanced ? 'متوازن' : 'غير متوازن'}
        note={balanced ? undefined : 'الطرفان مختلفان: في الدفاتر خلل، لا في قراءتك.'}
        stats={[
          { label: 'مدين', value: write(totalDebit) },
          { label: 'دائن', value: write(totalCredit) },
          { label: 'الحسابات', value: String(rows.length) },
        ]}
      />
      {ACCOUNT_KINDS.map(({ kind, title }) => {
        // The tables follow the order of ACCOUNT_KINDS, not that of the rows. A row of a kind
        // missing from that list would still count in the hero but stand in no table.
        const ofKind = rows.filter((row) => row.kind === kind)
        // A kind without accounts gets no heading either.
        if (ofKind.length === 0) return null
        return (
          <SidesTable
            key={kind}
            title={title}
            heading={
              <Muted bold size={12}>
                الحساب
              </Muted>
            }
            nothing="·"
            rows={ofKind.map(({ accountId, accountName, debit, credit }) => ({
              key: accountId,
              label: accountName,
              debit,
              credit,
              // Passes on the same window, so the ledger opens on the days that this row sums up.
              onPress: () => openLedger(accountId, window),
            }))}
          />
        )
      })}
    </>
  )
}
