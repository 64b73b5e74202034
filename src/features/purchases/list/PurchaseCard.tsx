/*
 * Draws one purchase as a row that opens its page, with the attachments button beneath it.
 * Supplier, total, day and item count are worked out from the purchase, but the coloured band
 * comes from the open bill that the store view gives for the same id. A later payment can
 * therefore change or remove the band while the purchase stays as it was.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { inCurrency, isHome } from '@/core/money/currencies'
import { supplierNameNow } from '@/core/parties/nameNow'
import type { OpenBill } from '@/core/parties/openBills'
import type { Purchase } from '@/core/purchases/purchase'
import { docRef } from '@/core/records/attachment'
import { NOUNS } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { AttachmentsButton } from '@/features/attachments/AttachmentsButton'
import { useCapabilities } from '@/store/team/capabilities'
import { useSuppliers } from '@/store/views/lists'
import { useOpenBill } from '@/store/views/parties'
import { useSetting } from '@/store/views/settings'
import { RecordRow } from '@/ui/rows/RecordRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { Count } from '@/ui/text/Count'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { toneColors } from '@/ui/theme/tones'

export function PurchaseCard({ purchase, record }: { purchase: Purchase; record: RowRecord }) {
  const { id, supplierRef, date, items, total, currency, owedForeign } = purchase
  const { c } = useTheme()
  const can = useCapabilities()
  // With || an empty name gets the substitute too, and the same text goes into the accessibility
  // label, so a bill without a supplier is also read out as one.
  const supplierName = supplierNameNow(purchase, useSuppliers()) || 'بدون مورّد'
  const decimals = useSetting('decimals')
  // Without an open bill there is no band at all, rather than one with a zero in it.
  const open = useOpenBill(id, can)
  // Handed to the row only where can.manageCatalogue holds. For others onPress is undefined,
  // though the row shows the same figures.
  const openPage = () => router.push({ pathname: '/purchase', params: { id } })
  return (
    <View style={styles.place}>
      <View style={[styles.card, { backgroundColor: c.card }]}>
        <RecordRow
          id={id}
          record={record}
          background={c.card}
          onPress={can.manageCatalogue ? openPage : undefined}
          accessibilityLabel={`فاتورة شراء ${supplierName}، ${formatMoney(total, decimals)}`}
          style={styles.row}
          pressedStyle={{ backgroundColor: c.cardAlt }}
        >
          <View style={styles.line}>
            <Text bold grow numberOfLines={1}>
              {supplierName}
            </Text>
            <Num bold>{formatMoney(total, decimals)}</Num>
          </View>
          <View style={styles.line}>
            <Muted size={12} grow>
              <Num size={12} tone={c.muted}>
                {formatDay(date)}
              </Num>
              {' · '}
              <Count n={items.length} of={NOUNS.product} size={12} />
            </Muted>
            {!isHome(currency) && (
              <Num size={12} tone={c.inkSoft}>
                {inCurrency(owedForeign, currency)}
              </Num>
            )}
          </View>
          {supplierRef ? (
            <Muted size={12} numberOfLines={1}>
              {'فاتورة المورّد رقم '}
              <Num size={12} tone={c.muted}>
                {supplierRef}
              </Num>
            </Muted>
          ) : null}
          {open && <OpenBand open={open} currency={currency} decimals={decimals} />}
        </RecordRow>
        <View style={styles.papers}>
          <AttachmentsButton recordRef={docRef('purchase', id)} />
        </View>
      </View>
    </View>
  )
}

type OpenBandProps = { open: OpenBill; currency: string; decimals: number }

/**
 * The sign picks the wording and the tone, and the amounts are then printed without it. With home
 * at -20_000 and foreign at 0, balance is -20_000: the band takes the paid tone, speaks of an
 * advance and prints 20_000 through formatMoney, with no foreign amount beside it.
 */
function OpenBand({ open: { home, foreign, isEstimated }, currency, decimals }: OpenBandProps) {
  const { c } = useTheme()
  // The home amount decides wherever it is not 0. Only at 0 does the foreign one give the sign, so
  // a bill open in its own currency alone still gets the right wording.
  const balance = home || foreign
  const { bg, fg } = toneColors(c, balance > 0 ? 'debt' : 'paid')
  return (
    <View style={[styles.line, styles.band, { backgroundColor: bg }]}>
      <Text bold grow size={12.5} tone={fg}>
        {balance > 0 ? 'على الحساب' : 'دفعة مقدّمة'}
      </Text>
      {foreign !== 0 && (
        <Text size={12} tone={fg}>
          <Num size={12} tone={fg}>
            {inCurrency(Math.abs(foreign), currency)}
          </Num>
          {isEstimated && ' تقديري'}
        </Text>
      )}
      {home !== 0 && (
        <Num bold size={14} tone={fg}>
          {formatMoney(Math.abs(home), decimals)}
        </Num>
      )}
    </View>
  )
}

/**
 * The margin of -12 on papers takes back the bottom padding of 12 on row, which brings the
 * attachments button up to the text. The hidden overflow on card clips the pressed background to
 * the rounded corners.
 */
const styles = StyleSheet.create({
  place: { paddingBottom: 8 },
  card: { borderRadius: radius, overflow: 'hidden' },
  row: { gap: 4, paddingHorizontal: 14, paddingVertical: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  papers: { flexDirection: 'row', marginTop: -12, paddingHorizontal: 7 },
  band: { marginTop: 4, paddingHorizontal: 10, paddingVertical: 6, borderRadius: 10 },
})
