/*
 * Offers to write off all expired goods at once: it asks with the count and worth, writes on
 * consent and reports the result upwards for the undo bar. The rows passed in serve the button,
 * the note and the question only, as the write itself finds what has expired.
 */
import { StyleSheet } from 'react-native'

import { writeOffExpired } from '@/books/stock/writeOffs'
import { type ExpiringBatch, expirySummary } from '@/core/stock/expiry'
import { counted, NOUNS } from '@/core/values/counted'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { WrittenOff } from './WriteOffUndo'

type WriteOffAllProps = { rows: readonly ExpiringBatch[]; onDone: (writtenOff: WrittenOff) => void }

/** Writes off everything that has expired, after asking once. Numbered devices have to be named, each product's by itself. */
export function WriteOffAll({ rows, onDone }: WriteOffAllProps) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const written = useMoneyText()
  const { isBusy, run } = useOneAtATime()
  // Whatever is left out here is only told of in the note, and its worth is not part of the
  // question.
  const together = rows.filter(({ product }) => !product.serialized)

  // Passing through `run` ties the write to the busy state that the button shows.
  const writeOff = () =>
    run(async () => {
      try {
        const { moveIds, products } = await writeOffExpired()
        // Another phone may have been there first.
        if (moveIds.length === 0) return
        // The count comes from what was really written, which may differ from the rows that the
        // question was built on.
        onDone({ message: `أُتلف المنتهي من ${counted(products, NOUNS.product)}`, moveIds })
      } catch (error) {
        alertRefusal(error, 'تعذّر الإتلاف')
      }
    })

  const ask = () => {
    const { expired, expiredValue } = expirySummary(together)
    // The space in front belongs to the amount, so the sentence reads well without it too.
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

  // Button and note are independent: mixed rows show both, numbered devices alone only the note.
  return (
    <TourAnchor id="expiry.writeoff" style={[styles.bar, { borderColor: c.ruleSoft }]}>
      {together.length > 0 && (
        <Button variant="danger" busy={isBusy} onPress={ask}>
          إتلاف كل المنتهي
        </Button>
      )}
      {together.length < rows.length && (
        <Muted>ما له أرقام تسلسلية لا يُتلف مع غيره. أتلفه وحده لتختار أرقامه.</Muted>
      )}
    </TourAnchor>
  )
}

const styles = StyleSheet.create({ bar: { gap: 10, padding: 14, borderTopWidth: StyleSheet.hairlineWidth } })
