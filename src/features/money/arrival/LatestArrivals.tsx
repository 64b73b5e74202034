/*
 * Lists the settlements already recorded on one rail and lets each be deleted after a confirming
 * alert. The rows are worked out from the books on each render and no copy is kept here, so taking
 * one back only has to delete it there.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { deleteCardSettlement } from '@/books/money/cardSettlements'
import { type PaymentRail, railOf } from '@/core/money/rails'
import type { CardSettlement } from '@/core/money/settlement'
import { newestFirst } from '@/core/records/record'
import { counted } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { showAlert } from '@/platform/device/alerts'
import { useData } from '@/store/state/snapshot'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { TextLink } from '@/ui/forms/TextLink'
import { alertRefusal } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

const SHOWN_AT_FIRST = 5

const MORE_AT_A_TIME = 20

type LatestArrivalsProps = {
  rail: PaymentRail
  /** The one that the page has just told of. */
  exceptId?: string
}

/** What has arrived on a rail before, the newest first. Until an arrival is taken back, its sales can't be corrected. */
export function LatestArrivals({ rail, exceptId }: LatestArrivalsProps) {
  // Grows from 5 to 25, then 45, as more are asked for. It lives as long as the component, so
  // another rail begins at 5 only because the parent is remounted for it.
  const [most, setMost] = useState(SHOWN_AT_FIRST)
  const settlements = useData((books) => books.settlements)
  // `filter` makes a new array, which matters because the sort below works in place and would
  // otherwise reorder the books' own list. `settlements` may be undefined, which counts as none.
  const arrivals = (settlements ?? []).filter((each) => railOf(each) === rail.id && each.id !== exceptId)
  if (arrivals.length === 0) return null
  return (
    <Card>
      <SectionTitle>آخر ما سُجّل استلامه</SectionTitle>
      {arrivals
        .sort(newestFirst)
        .slice(0, most)
        .map((arrival) => (
          <Arrival key={arrival.id} arrival={arrival} rail={rail} />
        ))}
      {arrivals.length > most && <TextLink label="المزيد" onPress={() => setMost(most + MORE_AT_A_TIME)} />}
    </Card>
  )
}

/**
 * Shows what landed, gross less fee: 10,000 with a fee of 100 reads as 9.9. A settlement without
 * `paymentIds` counts as zero operations.
 */
function Arrival({ arrival, rail }: { arrival: CardSettlement; rail: PaymentRail }) {
  const { id, date, gross, fee, paymentIds = [] } = arrival
  const landed = useMoneyText()(gross - fee)
  const day = formatDay(date, useSetting('dateFormat'))
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <Text bold>{landed}</Text>
        <Muted>{`${day} · ${counted(paymentIds.length, rail.unit)}`}</Muted>
      </View>
      <TextLink
        label="تراجع"
        accessibilityLabel={`تراجع عن استلام ${landed} يوم ${day}`}
        onPress={() => askToTakeBack(id, `استلام ${landed} يوم ${day}`)}
      />
    </View>
  )
}

/**
 * The alert comes first because deleting puts the covered payments back among the pending ones. A
 * failed delete is caught here, since nobody awaits the button's promise.
 */
function askToTakeBack(id: string, arrival: string): void {
  const takeBack = () => deleteCardSettlement(id).catch((error) => alertRefusal(error, 'تعذّر التراجع'))
  showAlert({
    title: 'التراجع عن هذا الاستلام؟',
    message: `يُلغى ${arrival}، وتعود عملياته قيد التحصيل حتى تسجّل استلامها من جديد.`,
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'تراجع عن الاستلام', style: 'destructive', onPress: takeBack },
    ],
  })
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 52 },
  words: { flex: 1 },
})
