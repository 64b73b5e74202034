/*
 * Shows the sum of the accounts in the home currency, then one line for each foreign currency with
 * the rate behind it. The sum arrives already converted, so the lines explain it and add nothing
 * to it.
 */
import { StyleSheet, View } from 'react-native'

import { pfCurrency } from '@/core/personal/currencies'
import { pfIcon } from '@/core/personal/icons'
import { formatRate } from '@/core/personal/moneyText'
import type { CurrencyWorth, PfNetWorth } from '@/core/personal/netWorth'
import { formatDayShort } from '@/core/values/days'
import { FittedPfMoney } from '@/features/personal/pieces/PfMoney'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What the accounts hold together, and the rates at which the foreign ones were counted. */
export function TotalCard({ worth, home }: { worth: PfNetWorth; home: string }) {
  // The home currency is filtered out because it needs no rate. With only home accounts, no rate
  // lines appear.
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <PfTile icon={pfIcon('wallet')} size={44} />
        <View style={styles.rest}>
          <Muted size={12}>في حساباتك كلها</Muted>
          <FittedPfMoney value={worth.accounts} currency={home} size={24} />
        </View>
      </View>
      {worth.byCurrency
        .filter(({ currency }) => currency !== home)
        .map((line) => (
          <RateLine key={line.currency} line={line} />
        ))}
      <Muted size={11.5}>«صافي ما تملك» في الرئيسية يحسب معها ما لك عند الناس وما عليك.</Muted>
    </Card>
  )
}

/**
 * Without a rate the line says so in the warning colour, and the day is left out even if there is
 * one. A rate without a day is shown alone, since the day only adds to the text.
 */
function RateLine({ line: { currency, rate, rateOn } }: { line: CurrencyWorth }) {
  const { c } = useTheme()
  const day = rateOn ? `، ${formatDayShort(rateOn)}` : ''
  return (
    <View style={styles.line}>
      <Text size={13} grow>
        {pfCurrency(currency).name}
      </Text>
      <Text size={12.5} tone={rate ? c.muted : c.warn}>
        {rate ? `بسعر ${formatRate(rate)}${day}` : 'بلا سعر صرف'}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, borderRadius: 20 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  rest: { flex: 1 },
})
