/*
 * Draws one expiring batch with its quantity, its day and what can be done with it. Writing off is
 * left to the owner, which opens the sheet, while a return goes straight to its own page with the
 * details of the batch filled in. The worth shows only to those who may see costs, and the return
 * button only where returns are open to the user.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { withoutAbsent } from '@/core/records/record'
import type { ExpiringBatch } from '@/core/stock/expiry'
import { batchRow, expiryWords } from '@/core/stock/expiryWords'
import { useSeesReturns } from '@/features/purchases/returns/sendBack'
import { storedRow } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ExpiryRowProps = { row: ExpiringBatch; onWriteOff: () => void }

/** One batch that has expired or soon will, and the two ways to be rid of it. */
export function ExpiryRow({ row, onWriteOff }: ExpiryRowProps) {
  // Quantity, days left and worth come ready with the row, so nothing is worked out again here.
  const { batch, product, left, daysLeft, value } = row
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const returnsGoods = useSeesReturns()
  const today = useCurrentDay()
  const dateFormat = useSetting('dateFormat')
  return (
    <View role="group" aria-label={product.name} style={[styles.row, { borderColor: c.ruleSoft }]}>
      <View style={styles.facts}>
        <View style={styles.words}>
          <Text bold>{product.name}</Text>
          {product.scientificName ? <Muted size={12}>{product.scientificName}</Muted> : null}
          <Text size={13} tone={c.inkSoft}>
            {batchRow(batch, left, product, dateFormat, today)}
          </Text>
          <Text bold size={13} tone={daysLeft < 0 ? c.debt : c.warn}>
            {expiryWords(daysLeft)}
          </Text>
        </View>
        {seeCost && <Amount value={value} />}
      </View>
      <View style={styles.actions}>
        <Button variant="danger" onPress={onWriteOff} style={styles.action}>
          إتلاف
        </Button>
        {returnsGoods && (
          <Button variant="soft" onPress={() => returnToSupplier(row)} style={styles.action}>
            إرجاع للمورّد
          </Button>
        )}
      </View>
    </View>
  )
}

/**
 * Not a hook: the purchase is looked up in the store at the moment of the press, so drawing the
 * row does not depend on it.
 */
function returnToSupplier({ batch, left, daysLeft }: ExpiringBatch): void {
  // Route parameters are text, hence the quantity as a string. The supplier is absent when the
  // batch came from no purchase or the purchase is not found. Absent values are dropped before the
  // page opens. A batch with 0 days left is sent back as near its end, and one with -1 as expired.
  const params = withoutAbsent({
    productId: batch.productId,
    batchId: batch.id,
    qty: String(left),
    reason: daysLeft < 0 ? 'منتهي الصلاحية' : 'قريب الانتهاء',
    supplierId: batch.purchaseId && storedRow('purchases', batch.purchaseId)?.supplierId,
  })
  router.push({ pathname: '/purchase-return', params })
}

const styles = StyleSheet.create({
  row: { gap: 10, padding: 14, borderTopWidth: StyleSheet.hairlineWidth },
  facts: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  words: { flex: 1 },
  actions: { flexDirection: 'row', gap: 10 },
  // One alone does not grow into a bar.
  action: { flex: 1, maxWidth: '50%' },
})
