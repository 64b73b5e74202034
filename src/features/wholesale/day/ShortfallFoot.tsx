import { StyleSheet, View } from 'react-native'

import { bookVanShortfall } from '@/books/wholesale/vanLoads'
import { counted, formatCount, NOUNS } from '@/core/values/counted'
import type { SalesRep } from '@/core/wholesale/reps'
import type { VanLoad, VanSheet } from '@/core/wholesale/vanLoads'
import { showAlert } from '@/platform/device/alerts'
import { useCurrentDay } from '@/store/views/currentDay'
import { Button } from '@/ui/controls/Button'
import { Hint } from '@/ui/forms/Hint'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { Quiet } from '@/ui/panels/Panel'
import { useTheme } from '@/ui/theme/ThemeProvider'

const BOOK = 'سجّل العجز في المخزون'

type ShortfallFootProps = { rep: SalesRep; sheet: VanSheet; load: VanLoad | undefined }

/** Takes what the van is short of out of the stock. */
export function ShortfallFoot({ rep, sheet, load }: ShortfallFootProps) {
  const { c } = useTheme()
  const date = useCurrentDay()
  const { isBusy, run } = useOneAtATime()
  if (load?.shortBookedAt) return <Quiet>سُجّل العجز في المخزون.</Quiet>

  const { rows, shortItems, shortUnits } = sheet
  const book = () =>
    run(() =>
      bookVanShortfall({ repUid: rep.uid, repName: rep.name, date, rows }).catch((failure) =>
        alertRefusal(failure, 'تعذّر التسجيل', 'حاول مجددًا.'),
      ),
    )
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
