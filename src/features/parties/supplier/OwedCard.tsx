/*
 * Shows the balance with a supplier as one figure in home money, and under it a line for each
 * currency in which something is still open. The main figure comes from owed alone; the currency
 * lines explain it and are not added to it. A currency at zero gets no line. Open cheques issued
 * to him close the card.
 */
import { StyleSheet, View } from 'react-native'

import { supplierBalanceReading } from '@/core/money/balanceReadings'
import { inCurrency } from '@/core/money/currencies'
import type { ForeignPayable } from '@/core/parties/foreignPayables'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { OpenCheques } from '@/features/parties/OpenCheques'
import { Chip } from '@/ui/controls/Chip'
import { BalanceCard } from '@/ui/panels/figures'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

type OwedCardProps = { supplierId: RecordId; owed: MoneyAmount; payables: readonly ForeignPayable[] }

/** What the business owes a supplier, and how much of that in other currencies. */
export function OwedCard({ supplierId, owed, payables }: OwedCardProps) {
  const { c } = useTheme()
  const { word, amount, tone, settled } = supplierBalanceReading(owed)
  return (
    <BalanceCard
      label={settled ? 'الحساب مسدَّد' : word}
      amount={amount}
      tone={tone === 'text-debt' ? c.debt : c.paid}
    >
      {payables.map((payable) => payable.owed !== 0 && <ForeignOwed key={payable.currency} {...payable} />)}
      <OpenCheques kind="issued" partyId={supplierId} />
    </BalanceCard>
  )
}

/**
 * The sign goes into the words and the figure is shown without it. An owed of 50 reads as part of
 * the debt, while -50 reads as an advance he holds, also with the figure 50. An estimated amount
 * is marked as such.
 */
function ForeignOwed({ currency, owed, estimated }: ForeignPayable) {
  return (
    <View style={styles.band}>
      <Muted>{owed > 0 ? 'منها' : 'دفعة مقدّمة لديه'}</Muted>
      <Num bold>{inCurrency(Math.abs(owed), currency)}</Num>
      {estimated && <Chip tone="warn">تقديري</Chip>}
    </View>
  )
}

const styles = StyleSheet.create({ band: { flexDirection: 'row', alignItems: 'center', gap: 8 } })
