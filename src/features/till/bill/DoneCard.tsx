/*
 * Confirms a finished sale inside the shared confirmation card, which this code imports under
 * another name because its own component is called the same. The figures come from the last sale
 * and the customer's balance, and the bands for order number, change and debt appear only where
 * there is something to tell. It holds no state: printing, opening, voiding and starting anew are
 * left to the callbacks, and the outcome of a print returns through props.
 */
import { StyleSheet, View } from 'react-native'

import { WALK_IN } from '@/core/sales/invoice'
import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import type { LastSale } from '@/features/till/lastSale'
import { Button } from '@/ui/controls/Button'
import { TextLink } from '@/ui/forms/TextLink'
import { LineIcon } from '@/ui/icons/LineIcon'
import { DoneCard as ConfirmationCard } from '@/ui/notices/DoneCard'
import { Money } from '@/ui/text/Money'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type DoneCardProps = {
  /**
   * The number may be absent, and the title then says just that the sale was made.
   */
  last: LastSale & { readonly number?: string }
  /** By the customer, on his whole account. */
  owedInAll: MoneyAmount
  decimals: number
  symbol: string
  /** What became of the receipt. */
  status?: string
  /**
   * Disables the print button alone, so the sale can still be opened or dismissed in the meantime.
   */
  printing: boolean
  onPrint: () => void
  onOpen: () => void
  onDismiss: () => void
  /**
   * Left out where the sale may not be voided from here: the link is then not drawn.
   */
  onVoid?: () => void
}

/** The sale that was just made: what the customer gets back, and his receipt. */
export function DoneCard(props: DoneCardProps) {
  const { last, owedInAll, decimals, symbol, status, printing, onPrint, onOpen, onDismiss, onVoid } = props
  // `change` and `remaining` are tested separately below, each against 0, so an exact payment
  // shows neither band. `printed` changes the wording of the print button and doesn't stop a
  // second print.
  const { number, total, change, remaining, customerName, printed, orderNumber } = last
  const { c } = useTheme()
  // For amounts inside a sentence. The debt band writes the larger of the whole debt and what this
  // sale left, so it never names less than this sale's own part. With 30 owed in all and 8 from
  // this sale it says 30, then 8 of them from this sale. With 5 and 8 it says 8, and the second
  // sentence is left out.
  const written = (amount: MoneyAmount) => formatMoneyWithSymbol(amount, decimals, symbol)
  return (
    <ConfirmationCard
      title={number ? `تم البيع · ${number}` : 'تم البيع'}
      subtitle={customerName || WALK_IN}
      trailing={<Money value={total} decimals={decimals} symbol={symbol} size={18} />}
    >
      {orderNumber && (
        <View style={[styles.band, { backgroundColor: c.accentSoft }]}>
          <Text bold tone={c.accentFg}>
            طلب رقم
          </Text>
          <Num bold size={44} tone={c.accentFg}>
            {orderNumber}
          </Num>
        </View>
      )}
      {change > 0 && <ChangeBand change={change} decimals={decimals} symbol={symbol} />}
      {remaining > 0 && (
        <View style={[styles.band, styles.owed, { backgroundColor: c.warnSoft }]}>
          <Text bold tone={c.warn}>
            {`بقي على حسابه ${written(Math.max(owedInAll, remaining))}`}
          </Text>
          {owedInAll > remaining && <Text tone={c.warn}>{`منها ${written(remaining)} من هذا البيع`}</Text>}
        </View>
      )}
      <View style={styles.buttons}>
        <Button
          variant="soft"
          disabled={printing}
          icon={<LineIcon name="printer" color={c.accentFg} />}
          onPress={onPrint}
          style={styles.button}
        >
          {printed ? 'اطبع مرة أخرى' : 'اطبع الإيصال'}
        </Button>
        <Button variant="secondary" onPress={onOpen} style={styles.button}>
          افتح الفاتورة
        </Button>
      </View>
      {status && <Muted role="status">{status}</Muted>}
      <View style={styles.links}>
        <TextLink label="بيع جديد" onPress={onDismiss} />
        {onVoid && <TextLink label="إلغاء هذا البيع" tone="debt" onPress={onVoid} />}
      </View>
    </ConfirmationCard>
  )
}

type ChangeBandProps = { change: MoneyAmount; decimals: number; symbol: string }

/**
 * The label grows, which pushes the amount to the far end of the band. The caller draws this only
 * for a change above 0.
 */
function ChangeBand({ change, decimals, symbol }: ChangeBandProps) {
  const { c } = useTheme()
  return (
    <View style={[styles.band, { backgroundColor: c.paidSoft }]}>
      <Text bold grow tone={c.paid}>
        الباقي للزبون
      </Text>
      <Money value={change} decimals={decimals} symbol={symbol} size={30} tone={c.paid} unitTone={c.paid} />
    </View>
  )
}

/**
 * `band` is shared by the order number, the change and the debt. The debt adds `owed`, so that its
 * second sentence can wrap below the first on a narrow screen. Both buttons have the same flex and
 * so share the row equally.
 */
const styles = StyleSheet.create({
  band: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 10,
  },
  owed: { flexWrap: 'wrap' },
  buttons: { flexDirection: 'row', gap: 8 },
  button: { flex: 1, paddingHorizontal: 8 },
  links: { flexDirection: 'row', justifyContent: 'space-between' },
})
