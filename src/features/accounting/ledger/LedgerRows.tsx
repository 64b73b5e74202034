/** The lines of one account's ledger, and the balances between which they stand. */
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import type { LedgerPage, LedgerRow } from '@/core/accounting/statements/accountLedger'
import { accountBalanceReading } from '@/core/money/balanceReadings'
import { nativeTarget } from '@/core/records/nativeTarget'
import { hrefFor } from '@/core/team/routeGates'
import { formatDayShort } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { openRecordMenu } from '@/ui/rows/menu'
import { RecordRow } from '@/ui/rows/RecordRow'
import { useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useTransferActions } from './useTransferActions'

type LineProps = {
  page: LedgerPage
  decimals: number
  /** The running balances as one column. */
  writeBalance: (amount: MoneyAmount) => string
}

/**
 * With no openingDate this draws nothing, and ledgerTable leaves out its carried row on the same
 * test, so the screen and the export agree on whether an opening balance exists.
 */
export function OpeningLine({ page, writeBalance }: LineProps) {
  if (!page.openingDate) return null
  return (
    <BalanceLine
      title="رصيد ما قبل الفترة"
      note={formatDayShort(page.openingDate)}
      balance={<Balance of={page.opening} page={page} write={writeBalance} isBold isQuiet />}
    />
  )
}

/**
 * The movement sums in the note go through formatMoney with the shop's decimals, since they stand
 * inside a sentence. The balance goes through writeBalance instead, so that it lines up with the
 * running balances of the rows above.
 */
export function ClosingLine({ page, decimals, writeBalance }: LineProps) {
  const debit = formatMoney(page.totalDebit, decimals)
  const credit = formatMoney(page.totalCredit, decimals)
  return (
    <BalanceLine
      isBold
      title="الرصيد الختامي"
      note={`مدين ${debit} · دائن ${credit}`}
      balance={<Balance of={page.closing} page={page} write={writeBalance} isBold />}
    />
  )
}

type BalanceLineProps = { title: string; note: string; balance: ReactNode; isBold?: boolean }

/**
 * The shared frame of the opening and closing lines. It takes the balance as a finished node,
 * because each caller sets its own weight and tone for it, while isBold here reaches only the
 * title.
 */
function BalanceLine({ title, note, balance, isBold }: BalanceLineProps) {
  const { c } = useTheme()
  return (
    <View style={[styles.line, { backgroundColor: c.cardAlt }]}>
      <View style={styles.pair}>
        <Text grow bold={isBold} size={14}>
          {title}
        </Text>
        {balance}
      </View>
      <Muted size={12}>{note}</Muted>
    </View>
  )
}

/** A line whose record has a page that he may open leads there. That of a transfer shows what can be done with it. */
export function LedgerLine({ row, page, decimals, writeBalance }: LineProps & { row: LedgerRow }) {
  const { c } = useTheme()
  // The row's own amount gets its own writer, apart from writeBalance, so the two figures of a
  // line belong to different columns. The side word and the figure below both follow row.debit >
  // 0: a debit of 30 shows مدين with 30, and a row with debit 0 shows دائن with its credit.
  const write = useMoneyFigure(decimals)
  // The row's href passes first through the reader's capabilities and then through nativeTarget.
  // If nothing comes out, a press falls back to the menu of the record.
  const route = nativeTarget(hrefFor(row.href, useCapabilities()))
  // The hook hands back a function, which is applied to this row at once. The result is undefined
  // for a row that is not a transfer, and for a transfer that may not be undone here.
  const record = useTransferActions()(row)
  // Stays undefined without a record, so a row that has neither a route nor a record gets no
  // onPress at all.
  const showMenu = record && (() => openRecordMenu(record))
  return (
    <RecordRow
      id={row.key}
      record={record}
      onPress={route ? () => router.push(route) : showMenu}
      style={[styles.line, styles.divided, { borderColor: c.ruleSoft }]}
      pressedStyle={styles.pressed}
    >
      <View style={styles.pair}>
        <Text grow size={14} numberOfLines={2}>
          {row.label}
        </Text>
        <Muted size={12}>{row.debit > 0 ? 'مدين' : 'دائن'}</Muted>
        <Num bold>{write(row.debit > 0 ? row.debit : row.credit)}</Num>
      </View>
      <View style={styles.pair}>
        <Muted grow size={12} numberOfLines={1}>
          {[formatDayShort(row.date), row.contra].filter(Boolean).join(' · ')}
        </Muted>
        <Balance of={row.balance} page={page} write={writeBalance} isQuiet />
      </View>
    </RecordRow>
  )
}

type BalanceProps = {
  of: MoneyAmount
  page: LedgerPage
  write: LineProps['writeBalance']
  isBold?: boolean
  /** It stands back, unless it lies on the account's other side. */
  isQuiet?: boolean
}

function Balance({ of: balance, page, write, isBold, isQuiet }: BalanceProps) {
  const { c } = useTheme()
  const { amount, word, settled } = accountBalanceReading(balance, page.normal)
  // The side is named only when the balance is not settled and the reading has a word for it. A
  // balance on the account's usual side therefore stands as a bare figure.
  const isAgainst = !settled && word !== ''
  // Being on the other side outranks isQuiet, so a quiet running balance still turns to the debt
  // colour. The closing balance is not quiet and otherwise takes the full ink colour.
  const tone = isAgainst ? c.debt : isQuiet ? c.muted : c.ink
  return (
    <View style={styles.balance}>
      {isAgainst && (
        <Text size={12} tone={c.debt}>
          {word}
        </Text>
      )}
      <Num bold={isBold} size={isBold ? 15 : 12.5} tone={tone}>
        {write(amount)}
      </Num>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { gap: 2, paddingHorizontal: 14, paddingVertical: 10 },
  divided: { borderTopWidth: StyleSheet.hairlineWidth },
  pair: { flexDirection: 'row', alignItems: 'baseline', gap: 6 },
  balance: { flexDirection: 'row', alignItems: 'baseline', gap: 4 },
  pressed: { opacity: 0.6 },
})
