/*
 * Offers to book the van's shortfall against the stock, or to take that booking back. Which of the
 * two appears depends on whether the load carries the time of a booking; with no load record it
 * offers to book. Booking goes through a question first, while undoing runs at the tap. Both share
 * one guard against running twice, and both turn a failure into an alert.
 */
import { StyleSheet, View } from 'react-native'

import { bookVanShortfall, undoVanShortfall } from '@/books/wholesale/vanLoads'
import { counted, formatCount, NOUNS } from '@/core/values/counted'
import type { SalesRep } from '@/core/wholesale/reps'
import type { VanLoad, VanSheet } from '@/core/wholesale/vanLoads'
import { showAlert } from '@/platform/device/alerts'
import { useCurrentDay } from '@/store/views/currentDay'
import { Button } from '@/ui/controls/Button'
import { Hint } from '@/ui/forms/Hint'
import { TextLink } from '@/ui/forms/TextLink'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

const BOOK = 'سجّل العجز في المخزون'

type ShortfallFootProps = { rep: SalesRep; sheet: VanSheet; load: VanLoad | undefined }

/** Takes what the van is short of out of the stock, or puts it back. */
export function ShortfallFoot({ rep, sheet, load }: ShortfallFootProps) {
  const { c } = useTheme()
  const date = useCurrentDay()
  const { isBusy, run } = useOneAtATime()
  if (load?.shortBookedAt) {
    // Works by the id of the load that was booked, whereas booking goes by rep and day.
    const undo = () =>
      run(() => undoVanShortfall(load.id).catch((failure) => alertRefusal(failure, 'تعذّر التراجع')))
    return (
      <View style={[styles.foot, { borderColor: c.ruleSoft }]}>
        <Text size={13}>سُجّل العجز في المخزون.</Text>
        <Hint>إن وصل بعده بيع للمندوب، فتراجع عنه، ثم سجّل ما بقي ناقصًا.</Hint>
        <TextLink label="تراجع عن تسجيل العجز" disabled={isBusy} onPress={undo} />
      </View>
    )
  }

  const { rows, shortItems, shortUnits } = sheet
  // Sends the rows of the sheet on show, the same sheet from which the question takes its totals.
  // The failure is caught inside the guarded task, so it ends in an alert and not in an unhandled
  // rejection.
  const book = () =>
    run(() =>
      bookVanShortfall({ repUid: rep.uid, repName: rep.name, date, rows }).catch((failure) =>
        alertRefusal(failure, 'تعذّر التسجيل', 'حاول مجددًا.'),
      ),
    )
  // Nothing is written until the second button is pressed. The message gives products and units
  // apart: 2 products that lack 5 units between them read as two products with a sum of 5.
  const ask = () =>
    showAlert({
      title: BOOK,
      message: `تُخصم من المخزون الكميات الناقصة من ${counted(shortItems, NOUNS.product)}، ومجموعها ${formatCount(shortUnits)}، وتظهر في الحسابات تحت «عجز ونقص المخزون».`,
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: 'سجّل', onPress: book },
      ],
    })
  return (
    <View style={[styles.foot, { borderColor: c.ruleSoft }]}>
      <Hint>سجّله بعد أن يرسل هاتف المندوب كل مبيعاته. البيع الذي يصل متأخرًا يُخصم من المخزون فوق العجز.</Hint>
      <Button variant="danger" busy={isBusy} onPress={ask}>
        {BOOK}
      </Button>
    </View>
  )
}

const styles = StyleSheet.create({ foot: { gap: 10, padding: 14, borderTopWidth: StyleSheet.hairlineWidth } })
