/** A party's account as on a bank statement: the newest line first, each with its movement and the balance after it. */
import { type ReactElement, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type BalanceReading, balanceReading, movement } from '@/core/money/balanceReadings'
import type { PartyStatementRow } from '@/core/parties/accountStatement'
import { toggled } from '@/core/records/lists'
import { type MoneyAmount, moneyColumn } from '@/core/values/money'
import { PanelSlice } from '@/ui/panels/Panel'
import { RecordList } from '@/ui/rows/RecordList'
import type { RowRecord } from '@/ui/rows/rowRecord'
import type { SelectionState } from '@/ui/rows/useSelection'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { LedgerLine } from './LedgerLine'

type AccountLedgerProps = {
  /** The oldest first. */
  lines: readonly PartyStatementRow[]
  decimals: number
  reading?: (balance: MoneyAmount) => BalanceReading
  /** What a line offers besides its page. */
  recordFor?: (line: PartyStatementRow) => RowRecord | undefined
  /** Of sales documents, by their ids. */
  selection?: SelectionState
  /** An account may hold years of lines, so the ledger is the page's scrolling list, and these ride in it. */
  head: ReactElement
  empty: ReactElement
}

const movedBy = ({ debit, credit }: PartyStatementRow) => movement(debit, credit).amount

export function AccountLedger({
  lines,
  decimals,
  reading = balanceReading,
  recordFor,
  selection,
  head,
  empty,
}: AccountLedgerProps) {
  const newestFirst = useMemo(() => [...lines].reverse(), [lines])
  const writeBalance = useMemo(
    () =>
      moneyColumn(
        lines.map(({ balance }) => reading(balance).amount),
        decimals,
      ),
    [lines, reading, decimals],
  )
  // By link, since a line's key changes with its place.
  const [unfolded, setUnfolded] = useState<ReadonlySet<string | undefined>>(new Set())

  const toggle = ({ href }: PartyStatementRow) => setUnfolded(toggled(unfolded, href))

  return (
    <RecordList
      rows={newestFirst}
      keyOf={({ key }) => key}
      amountOf={movedBy}
      selection={selection}
      head={
        <View style={styles.head}>
          {head}
          {lines.length > 0 && <Headings />}
        </View>
      }
      empty={empty}
    >
      {(line, place) => (
        <PanelSlice last={place === lines.length - 1}>
          <LedgerLine
            line={line}
            record={recordFor?.(line)}
            selection={selection}
            decimals={decimals}
            balance={reading(line.balance)}
            writeBalance={writeBalance}
            isFirst={place === 0}
            isLast={place === lines.length - 1}
            isUnfolded={unfolded.has(line.href)}
            onToggle={() => toggle(line)}
          />
        </PanelSlice>
      )}
    </RecordList>
  )
}

function Headings() {
  const { c } = useTheme()
  return (
    <PanelSlice first>
      <View style={[styles.headings, { borderColor: c.ruleSoft }]}>
        <Muted size={12} grow>
          البيان
        </Muted>
        <Muted size={12}>الحركة · الرصيد</Muted>
      </View>
    </PanelSlice>
  )
}

const styles = StyleSheet.create({
  head: { paddingHorizontal: 16 },
  headings: {
    flexDirection: 'row',
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
})
