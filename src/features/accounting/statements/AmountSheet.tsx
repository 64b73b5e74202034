import { useMemo } from 'react'

import { type MoneyAmount, moneyColumn } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Quiet } from '@/ui/panels/Panel'
import { Sheet, StatementRow, type StatementRowProps, type StatementTone } from '@/ui/panels/statement'

export type AmountLine = Omit<StatementRowProps, 'value' | 'divided' | 'amongLinks'> & {
  readonly amount: MoneyAmount
  /** Where two lines may bear the same label. */
  readonly key?: string
  /** Follows the amount. */
  readonly word?: string
}

type AmountSheetProps = {
  title?: string
  hint?: string
  lines: readonly AmountLine[]
  /** Stands in place of the lines, or above the total of none. */
  empty?: string
}

export const gainTone = (amount: MoneyAmount): StatementTone => (amount < 0 ? 'out' : 'in')

/** A sheet whose amounts stand unit under unit. */
export function AmountSheet({ title, hint, lines, empty }: AmountSheetProps) {
  const decimals = useSetting('decimals')
  const write = useMemo(
    () =>
      moneyColumn(
        lines.map(({ amount }) => amount),
        decimals,
      ),
    [lines, decimals],
  )
  const amongLinks = lines.some(({ onPress }) => onPress)
  return (
    <Sheet title={title} hint={hint}>
      {empty ? <Quiet>{empty}</Quiet> : null}
      {lines.map(({ key, amount, word, ...line }, place) => (
        <StatementRow
          key={key ?? line.label}
          {...line}
          value={word ? `${write(amount)} ${word}` : write(amount)}
          amongLinks={amongLinks}
          divided={place > 0 || Boolean(empty)}
        />
      ))}
    </Sheet>
  )
}
