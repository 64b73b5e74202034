/*
 * Shows what is owned, what is owed and what remains for the owner on the last day of a window.
 * Each of the three sheets is built from account lines followed by a total, and the equity sheet
 * puts the earnings between them. Amounts are written without a minus sign throughout, so a
 * negative one has to be told by a word, a hint, a label or a tone.
 */
import { type BalanceSheet, retainedName } from '@/core/accounting/statements/balanceSheet'
import type { TrialRow } from '@/core/accounting/statements/trialBalance'
import { formatDayShort } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { useBalanceSheet } from '@/store/views/statements'
import { StatementHero } from '@/ui/panels/StatementHero'
import type { StatementTone } from '@/ui/panels/statement'
import { type AmountLine, AmountSheet, gainTone } from './AmountSheet'
import type { StatementProps } from './statementProps'
import { useFigures } from './useFigures'

/**
 * Shared by the hero's figures, the hints of account lines and the totals, so that a negative
 * reads the same in all three.
 */
const BELOW_ZERO = 'بالسالب'

export function Position({ window }: StatementProps) {
  const { write, symbol } = useFigures()
  // The last day comes first here, unlike in the hooks of the other statements, because the
  // balance is struck on that day.
  const sheet = useBalanceSheet(window.to, window.from)
  if (!sheet) return null

  const { assets, liabilities, equity, totalAssets, totalLiabilities, totalEquity, balanced } = sheet
  // Writes -500 as 500 followed by the word, where the hero's own value relies on its caption
  // instead.
  const signed = (amount: MoneyAmount) =>
    amount < 0 ? `${write(Math.abs(amount))} ${BELOW_ZERO}` : write(amount)
  return (
    <>
      <StatementHero
        caption={totalEquity < 0 ? 'ما عليك أكثر مما تملك' : 'صافي ما تملكه'}
        value={write(Math.abs(totalEquity))}
        symbol={symbol}
        badge={balanced ? 'متوازن' : 'غير متوازن'}
        note="ما تملكه، بعد ما عليك للآخرين."
        stats={[
          { label: 'الأصول', value: signed(totalAssets) },
          { label: 'الخصوم', value: signed(totalLiabilities) },
        ]}
      />
      <AmountSheet
        title="الأصول"
        hint="ما تملكه، والشريط نصيب كل بند منها"
        empty={assets.length > 0 ? undefined : 'لا شيء.'}
        lines={[...accountLines(assets, 'neutral'), total('مجموع الأصول', totalAssets)]}
      />
      <AmountSheet
        title="الخصوم"
        hint="ما عليك للآخرين"
        empty={liabilities.length > 0 ? undefined : 'لا شيء.'}
        lines={[...accountLines(liabilities, 'out'), total('مجموع الخصوم', totalLiabilities)]}
      />
      <AmountSheet
        title="حقوق الملكية"
        hint="ما يبقى للمالك"
        lines={[
          ...accountLines(equity, 'neutral'),
          ...earnings(sheet),
          total('مجموع حقوق الملكية', totalEquity),
        ]}
      />
    </>
  )
}

/** A balance on the other side is written without its sign, and says so. */
function accountLines(rows: readonly TrialRow[], tone: StatementTone): AmountLine[] {
  // Balances of 600 and -200 make a whole of 800, with shares of 0.75 and 0.25, and the second
  // turns to the 'out' tone with a hint. The floor of 1 keeps the shares at 0 when all balances
  // are zero.
  const whole = Math.max(
    1,
    sumOf(rows, ({ balance }) => Math.abs(balance)),
  )
  return rows.map(({ accountId, accountName, balance }) => ({
    key: accountId,
    label: accountName,
    hint: balance < 0 ? `رصيد ${BELOW_ZERO}` : undefined,
    amount: Math.abs(balance),
    share: Math.abs(balance) / whole,
    tone: balance < 0 ? 'out' : tone,
  }))
}

/** What was earned and not taken out, as far as it is known apart from the period's own. */
function earnings({ period, retainedEarnings }: BalanceSheet): AmountLine[] {
  const line = (label: string, amount: MoneyAmount): AmountLine => ({
    label,
    amount: Math.abs(amount),
    tone: gainTone(amount),
  })
  // Without a period, all earnings stand in one line. With one, they split into what was earned up
  // to the day before which the period's own result is not counted, and that result.
  if (!period) return [line(retainedName(retainedEarnings), retainedEarnings)]
  return [
    line(
      `${retainedName(period.earningsBefore)} حتى ${formatDayShort(period.through)}`,
      period.earningsBefore,
    ),
    line(period.profit < 0 ? 'خسارة الفترة' : 'ربح الفترة', period.profit),
  ]
}

/**
 * The word goes in a field of its own because AmountSheet writes it after the amount, once the
 * column has been aligned on the bare figures. A total of -500 becomes 500, the word and the 'out'
 * tone.
 */
function total(label: string, amount: MoneyAmount): AmountLine {
  const isBelowZero = amount < 0
  return {
    label,
    amount: Math.abs(amount),
    word: isBelowZero ? BELOW_ZERO : undefined,
    tone: isBelowZero ? 'out' : 'neutral',
    total: true,
  }
}
