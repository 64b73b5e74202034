import { StyleSheet } from 'react-native'

import { writeOffExpired } from '@/books/stock/writeOffs'
import { moveValue } from '@/core/projects/site/siteMaterials'
import type { RecordId } from '@/core/records/record'
import { type ExpiringBatch, expirySummary } from '@/core/stock/expiry'
import { counted, NOUNS } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { TourAnchor } from '@/ui/page/tourSlots'
import { useTheme } from '@/ui/theme/ThemeProvider'

type WriteOffAllProps = { rows: readonly ExpiringBatch[]; onDone: (moveIds: readonly RecordId[]) => void }

/** As the books will have it: goods leave at what their product costs now, whatever their batch had cost. */
function lossOf(rows: readonly ExpiringBatch[], decimals: number): MoneyAmount {
  const worth = sumOf(rows, ({ left, product }) =>
    moveValue({ qty: -left, unitCost: product.costPrice }, decimals),
  )
  return Math.abs(worth)
}

/** Writes off everything that has expired, after asking once. */
export function WriteOffAll({ rows, onDone }: WriteOffAllProps) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const { isBusy, run } = useOneAtATime()

  const writeOff = () =>
    run(async () => {
      try {
        const { moveIds } = await writeOffExpired()
        // Another phone may have been there first.
        if (moveIds.length > 0) onDone(moveIds)
      } catch (error) {
        alertRefusal(error, 'تعذّر الإتلاف')
      }
    })

  const ask = () => {
    const { expired } = expirySummary(rows)
    const worth = seeCost ? ` بقيمة ${written(lossOf(rows, decimals))}` : ''
    showAlert({
      title: 'إتلاف كل المنتهي؟',
      message: `تُتلف كل كمية انتهى تاريخها من ${counted(expired, NOUNS.product)}${worth}، وتُسجَّل خسارةً في الحسابات.`,
      buttons: [
        { text: 'رجوع', style: 'cancel' },
        { text: 'إتلاف', style: 'destructive', onPress: writeOff },
      ],
    })
  }

  return (
    <TourAnchor id="expiry.writeoff" style={[styles.bar, { borderColor: c.ruleSoft }]}>
      <Button variant="danger" busy={isBusy} onPress={ask}>
        إتلاف كل المنتهي
      </Button>
    </TourAnchor>
  )
}

const styles = StyleSheet.create({ bar: { padding: 14, borderTopWidth: StyleSheet.hairlineWidth } })
