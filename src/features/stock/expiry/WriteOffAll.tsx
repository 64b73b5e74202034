import { StyleSheet } from 'react-native'

import { writeOffExpired } from '@/books/stock/writeOffs'
import type { RecordId } from '@/core/records/record'
import { type ExpiringBatch, expirySummary } from '@/core/stock/expiry'
import { counted, NOUNS } from '@/core/values/counted'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { TourAnchor } from '@/ui/page/tourSlots'
import { useTheme } from '@/ui/theme/ThemeProvider'

type WriteOffAllProps = { rows: readonly ExpiringBatch[]; onDone: (moveIds: readonly RecordId[]) => void }

/** Writes off everything that has expired, after asking once. */
export function WriteOffAll({ rows, onDone }: WriteOffAllProps) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const written = useMoneyText()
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
    const { expired, expiredValue } = expirySummary(rows)
    const worth = seeCost ? ` بقيمة ${written(expiredValue)}` : ''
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
