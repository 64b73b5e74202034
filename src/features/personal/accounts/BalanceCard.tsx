/*
 * Draws the top card of an account's page from figures that its caller has worked out. The balance
 * is split into an amount without a sign and a flag for being overdrawn, and the caption and
 * colour follow from the flag. A foreign account with a rate gets a line with its worth at home,
 * and a custody account gets its own figures below, worded by whose money it is. Nothing is stored
 * or fetched here.
 */
import { StyleSheet, View } from 'react-native'

import type { PersonalAccount } from '@/core/personal/accounts'
import type { CustodyView } from '@/core/personal/custody'
import { accountIcon } from '@/core/personal/icons'
import { formatRate, pfMoneyText } from '@/core/personal/moneyText'
import { atRate, type PfRateAnswer } from '@/core/personal/rates'
import { formatDayShort } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { FittedPfMoney, PfMoney } from '@/features/personal/pieces/PfMoney'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type BalanceCardProps = {
  account: PersonalAccount
  balance: MoneyAmount
  /**
   * Code of the home currency. An account in this currency shows no conversion, even where a rate
   * is given.
   */
  home: string
  /** Null for a foreign currency without one. */
  rate: PfRateAnswer | null
  /**
   * Undefined for an account that is not custody, which hides the figures below.
   */
  custody: CustodyView | undefined
}

/** What the account holds now, and what that is worth at home. */
export function BalanceCard({ account, balance, home, rate, custody }: BalanceCardProps) {
  const { c } = useTheme()
  const { currency } = account
  // A balance of -75_500 gives true here and an amount of 75_500, shown under the overdrawn
  // caption in the debt colour. The worth at home is reckoned from that same unsigned amount.
  const isOverdrawn = balance < 0
  const amount = Math.abs(balance)
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <PfTile icon={accountIcon(account)} size={52} />
        <View style={styles.rest}>
          <Muted size={12}>{isOverdrawn ? 'مكشوف بمقدار' : 'فيه الآن'}</Muted>
          <FittedPfMoney value={amount} currency={currency} size={28} tone={isOverdrawn ? c.debt : c.ink} />
        </View>
      </View>
      {rate && currency !== home && (
        <Muted size={12}>
          {`يعادل ${pfMoneyText(atRate(amount, rate.rate), home)} بسعر ${formatRate(rate.rate)}${rate.on ? `، ${formatDayShort(rate.on)}` : ''}`}
        </Muted>
      )}
      {account.excluded && <Muted size={11}>خارج «صافي ما تملك».</Muted>}
      {custody && <CustodyFigures custody={custody} />}
    </Card>
  )
}

/**
 * Keyed by the side of the custody, since the same movement reads the other way round: what comes
 * in was received from the person when held, and handed to him when given. A new side needs its
 * own entry here.
 */
const CUSTODY_WORDS = {
  held: { inflow: 'استلمت منه', returned: 'أعدت له', rest: 'بقي عندك من ماله' },
  given: { inflow: 'أعطيته', returned: 'أعاد لك', rest: 'بقي عنده من مالك' },
} as const

/**
 * Takes each figure, the remainder included, from the custody view and not from the props of the
 * card.
 */
function CustodyFigures({ custody }: { custody: CustodyView }) {
  const { account, side, person, inflow, spent, returned, balance } = custody
  const { currency } = account
  const words = CUSTODY_WORDS[side]
  return (
    <>
      <Muted size={12}>
        {side === 'held'
          ? `مال ${person} عندك: ماله لا مالك، فلا يدخل في «صافي ما تملك» ولا في مصروفك.`
          : `مالك عند ${person}: في يده يصرف منه لك.`}
      </Muted>
      <View style={styles.line}>
        <Fig label={words.inflow} value={inflow} currency={currency} />
        <Fig label="صُرف منه" value={spent} currency={currency} />
        <Fig label={words.returned} value={returned} currency={currency} />
      </View>
      <Text bold size={14}>
        {`${words.rest} ${pfMoneyText(balance, currency)}`}
      </Text>
    </>
  )
}

/**
 * Stretches to an equal share of the row, so the three figures stay in even columns.
 */
function Fig({ label, value, currency }: { label: string; value: MoneyAmount; currency: string }) {
  return (
    <View style={styles.rest}>
      <Muted size={11}>{label}</Muted>
      <PfMoney value={value} currency={currency} size={14} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, borderRadius: 20 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  rest: { flex: 1 },
})
